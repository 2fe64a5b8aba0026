import { Suspense, useEffect, useSyncExternalStore } from 'react';
import { createSnapshot } from '#core/data/snapshot.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import type { Question } from './overlay.ts';

/** Asks before it acts. Where one answer is all that is needed, `await confirm({…})` is shorter. */
export const Confirm = lazyOverlay(() => import('./ConfirmDialog.tsx'));

interface Asked {
  question: Question;
  /** False once answered; the question stays on screen while it leaves. */
  open: boolean;
  answer(yes: boolean): void;
}

const store = createSnapshot<{ asked: Asked | null }>({ asked: null });
let hosts = 0;

/** Asks and waits for the answer: `if (await confirm({ title: 'Eliminare il post?' })) …` */
export function confirm(question: Question): Promise<boolean> {
  if (hosts === 0) throw new Error('Nobody can answer: ConfirmHost is not mounted.');
  store.getSnapshot().asked?.answer(false);
  return new Promise((resolve) => {
    const asked: Asked = {
      question,
      open: true,
      answer(yes) {
        if (store.getSnapshot().asked === asked) {
          store.publish({ asked: { ...asked, open: false } });
        }
        resolve(yes);
      },
    };
    store.publish({ asked });
  });
}

function subscribe(listener: () => void): () => void {
  const leave = store.subscribe(listener);
  hosts += 1;
  return () => {
    hosts -= 1;
    leave();
  };
}

/** Where `confirm` asks. Mounted once, beside the application; another key for whoever comes next. */
export function ConfirmHost() {
  const { asked } = useSyncExternalStore(subscribe, store.getSnapshot);
  // Nobody is left who was asked: as if they had said no.
  useEffect(() => () => store.getSnapshot().asked?.answer(false), []);
  if (!asked) return null;
  return (
    <Suspense>
      <Confirm
        {...asked.question}
        open={asked.open}
        onConfirm={() => asked.answer(true)}
        onClose={() => asked.answer(false)}
      />
    </Suspense>
  );
}
