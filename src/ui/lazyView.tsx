import {
  type ComponentType,
  createContext,
  lazy,
  type ReactNode,
  startTransition,
  Suspense,
  type SuspenseProps,
  use,
  useEffect,
  useEffectEvent,
  useReducer,
  useState,
} from 'react';
import { createListeners } from '#core/data/listeners.ts';
import { offlineText } from '#core/data/refusals.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { tellIfStaying } from '#core/page/leaving.ts';
import { onNetworkBack } from '#core/page/windowEvents.ts';
import { Button } from './commands/Button.tsx';
import { Empty } from './states/Empty.tsx';
import { OfflineIcon, RetryIcon } from './icons.ts';
import { toast } from './overlays/toast.tsx';

interface Overlay {
  open: boolean;
  onClose(): void;
}
type Load<P> = () => Promise<{ default: ComponentType<P> }>;

const arrivals = createListeners<void>('lazy view');

/**
 * Where a page opens. React alone would leave the fallback there for 300 ms, however soon the code
 * comes: it is in no hurry with what it finds out by itself, only with what it is told.
 */
export function OpeningSuspense(props: SuspenseProps) {
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);
  useEffect(() => arrivals.subscribe(() => startTransition(drawAgain)), []);
  return <Suspense {...props} />;
}

/** What stands for a missing view calls it to try again. */
const FetchAgain = createContext(() => {});

/**
 * React's own `lazy` ends the whole application when code does not arrive, and never asks for it
 * again. Here `Instead` is shown, and whoever takes the `latest` view next makes a new attempt.
 */
function fetched<P extends object>(load: Load<P>, Instead: ComponentType<P>) {
  async function arrive() {
    const module = await load().catch(tellIfStaying);
    // From now on it is drawn at once.
    view.latest = module.default;
    arrivals.tell();
    return module;
  }
  const attempt = () =>
    lazy(() =>
      arrive().catch((error: unknown) => {
        console.warn('view not loaded:', error);
        window.addEventListener('online', renew, { once: true });
        return { default: Failure };
      }),
    );
  const view = {
    latest: attempt() as ComponentType<P>,
    /** Fetches the code before it is needed; never rejects. */
    preload: (): Promise<unknown> => arrive().catch(() => {}),
  };
  function renew() {
    view.latest = attempt();
  }
  function Failure(props: P) {
    // Not sooner: until something is on screen, React begins anew with whatever is the latest.
    useEffect(renew, []);
    return <Instead {...props} />;
  }
  return view;
}

/**
 * A page whose code is fetched when it is first shown. While that fails, a message stands in its
 * place, and the page comes with the network. What is too small for that message gives its own.
 */
export function lazyView<P extends object>(load: Load<P>, Instead: ComponentType<P> = NotArrived) {
  const view = fetched(load, Instead);

  function LazyView(props: P): ReactNode {
    const [View, setView] = useState(() => view.latest);
    return (
      <FetchAgain value={() => setView(() => view.latest)}>
        <View {...props} />
      </FetchAgain>
    );
  }
  return Object.assign(LazyView, { preload: view.preload });
}

/**
 * The same for what opens over a page: a toast tells why it does not, and the page stays usable. The
 * code is fetched after the first page, so that it is there when somebody presses.
 */
export function lazyOverlay<P extends Overlay>(load: Load<P>) {
  const view = fetched<P>(load, Refusal);
  void afterFirstPage.then(view.preload);

  return function LazyOverlay(props: P): ReactNode {
    const [View, setView] = useState<ComponentType<P> | null>(null);
    if (props.open && !View) setView(() => view.latest);
    return (
      View && (
        <FetchAgain value={() => setView(null)}>
          {/* Without its own, the page below would vanish until the code is there, and its focus too. */}
          <Suspense>
            <View {...props} />
          </Suspense>
        </FetchAgain>
      )
    );
  };
}

const advice = () => (navigator.onLine ? 'Controlla la connessione e riprova.' : offlineText);

/** What did not come is fetched with the network, or at the returned call. */
function useNextAttempt() {
  const fetchAgain = use(FetchAgain);
  const whenOnline = useEffectEvent(fetchAgain);
  useEffect(() => onNetworkBack(() => whenOnline()), []);
  return fetchAgain;
}

/** In the place of what is not seen itself. Other code that arrives shows that the line is back. */
export function ComesLater() {
  const fetchAgain = useNextAttempt();
  const whenOtherArrives = useEffectEvent(fetchAgain);
  useEffect(() => arrivals.subscribe(() => whenOtherArrives()), []);
  return null;
}

/** A page whose code did not come, with another try. */
export function NotArrived() {
  const fetchAgain = useNextAttempt();
  // After a release the old code is gone for good: only a fresh page knows the new one. The start's own
  // button loads it, and first fetches anew what the browser has kept in the place of a file.
  const startAgain = () => document.querySelector<HTMLElement>('.ql-start-retry')!.click();
  const retry = () => (navigator.onLine ? startAgain() : fetchAgain());
  return (
    <section role="alert" data-application-startup-terminal="">
      <Empty
        isPage
        icon={OfflineIcon}
        title="Pagina non caricata"
        text={advice()}
        action={
          <Button icon={RetryIcon} onClick={retry}>
            Riprova
          </Button>
        }
      />
    </section>
  );
}

function Refusal({ onClose }: Overlay) {
  const fetchAgain = use(FetchAgain);
  const tell = useEffectEvent(() => {
    toast.error(advice());
    fetchAgain();
    onClose();
  });
  useEffect(() => tell(), []);
  return null;
}
