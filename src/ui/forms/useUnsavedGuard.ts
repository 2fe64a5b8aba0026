import { useEffect } from 'react';
import { useHeldNavigation } from '#core/routing/heldNavigation.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import type { Question } from '#ui/overlays/overlay.ts';

const usual: Question = {
  title: 'Vuoi scartare le modifiche non salvate?',
  confirm: 'Scarta',
  cancel: 'Continua a modificare',
  tone: 'red',
};

/**
 * The browser asks before it closes or reloads a page on which something is unsaved, and so does signing
 * out. Returns how to let go.
 */
export function holdWindow(isUnsaved = () => true): () => void {
  const hold = (event: BeforeUnloadEvent) => isUnsaved() && event.preventDefault();
  window.addEventListener('beforeunload', hold);
  return () => window.removeEventListener('beforeunload', hold);
}

export function useHeldWindow(unsaved: boolean): void {
  useEffect(() => (unsaved ? holdWindow() : undefined), [unsaved]);
}

/**
 * Gives the one way out of a form: `leave(onClose)` runs at once when nothing is unsaved, and
 * otherwise only after the person agreed. Closing the window asks too.
 */
export function useUnsavedGuard(unsaved: boolean, question?: Partial<Question>) {
  useHeldWindow(unsaved);
  return (leave: () => void): void => {
    if (!unsaved) leave();
    else void confirm({ ...usual, ...question }).then((yes) => yes && leave());
  };
}

/** The same for what fills a page: links and the browser's back are ways out too. */
export function useUnsavedPage(unsaved: boolean, question?: Partial<Question>) {
  const leave = useUnsavedGuard(unsaved, question);
  useHeldNavigation(unsaved, (proceed) => {
    leave(proceed);
    return true;
  });
  return leave;
}
