import {
  type ComponentType,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useEffect,
  useState,
} from 'react';
import type { Action, ExternalToast } from 'sonner';
import { signInAgainText } from '#core/data/errors.ts';
import { firstPage } from '#core/page/firstPage.ts';

const arrived = Promise.withResolvers<{ Toaster: ComponentType }>();
let code: Promise<typeof import('./Toaster.tsx')> | null = null;

/** Comes with the first toast, or ahead of all that follows the first page: it may say that one is offline. */
async function load() {
  try {
    code ??= import('./Toaster.tsx');
    const loaded = await code;
    arrived.resolve(loaded);
    return loaded;
  } catch (error) {
    code = null;
    console.warn('toasts not loaded:', error);
    return null;
  }
}

interface Shown {
  own: string;
  stopWaiting?: (() => void) | undefined;
}

/**
 * Which toast shows under a caller's `id`. It leaves as soon as it begins to fade: one that took the
 * place of a fading toast would go with it.
 */
const shown = new Map<string | number, Shown>();

/** What closes it is told here alone. */
interface Options extends Omit<ExternalToast, 'id' | 'action' | 'onAutoClose' | 'onDismiss'> {
  id?: string;
  action?: Action | ReactElement;
  /** Waits for the end of what the message speaks of, which takes it away. Returns how to stop. */
  until?(settle: () => void): () => void;
}

function keepId({ until, ...options }: Options): ExternalToast {
  const { id, action } = options;
  if (id === undefined) return options;
  const { own, stopWaiting } = shown.get(id) ?? { own: crypto.randomUUID() };
  stopWaiting?.();
  const entry: Shown = { own };
  shown.set(id, entry);
  entry.stopWaiting = until?.(() => toast.dismiss(id));
  const leave = () => {
    entry.stopWaiting?.();
    if (shown.get(id) === entry) shown.delete(id);
  };
  const kept = { ...options, id: own, onAutoClose: leave, onDismiss: leave };
  if (!action || isValidElement(action)) return kept;
  // Its own button closes a toast too, unless it prevents that, and the library tells nobody.
  const onClick: Action['onClick'] = (event) => {
    action.onClick(event);
    if (!event.defaultPrevented) leave();
  };
  return { ...kept, action: { ...action, onClick } };
}

/** One toast for all of them, which a sign-in takes away. */
export const signInToast = 'sign-in';

const show =
  (kind?: 'success' | 'error') =>
  (message: ReactNode, options: Options = {}): void => {
    const own = keepId(message === signInAgainText ? { id: signInToast, ...options } : options);
    void load().then((loaded) => {
      const { toast } = loaded ?? {};
      (kind ? toast?.[kind] : toast)?.(message, own);
    });
  };

/** A short message over the page. Another one with the same `id` takes its place. */
export const toast = Object.assign(show(), {
  success: show('success'),
  error: show('error'),
  /** Draws nothing anew where there is no such toast: every tap on a heart takes its last failure away. */
  dismiss(id?: string): void {
    const going = id === undefined ? [...shown.values()] : [shown.get(id)];
    for (const one of going) one?.stopWaiting?.();
    const own = id === undefined ? id : shown.get(id)?.own;
    if (id === undefined) shown.clear();
    else if (!shown.delete(id)) return;
    void code?.then((loaded) => loaded.toast.dismiss(own));
  },
});

/** Where toasts appear. Mounted once, beside the application. */
export function ToastHost() {
  const [Toaster, setToaster] = useState<ComponentType | null>(null);
  useEffect(() => {
    void firstPage.then(load);
    void arrived.promise.then((loaded) => setToaster(() => loaded.Toaster));
  }, []);
  return Toaster && <Toaster />;
}
