import { createListeners } from './listeners.ts';

/** What was typed into one field, and what the backend had there when the typing began. */
export interface Edit {
  readonly typed: unknown;
  readonly over: unknown;
}

type Edits = Readonly<Record<string, Edit>>;

const forms = new Map<string, Edits>();
const changes = createListeners<void>('form');

/**
 * The open forms, by key. They live outside React, so that no loading view, error view or remount
 * can take typed text with it. In memory only: nothing here reaches the device's storage.
 */
export const keptForms = Object.freeze({
  subscribe: changes.subscribe,
  /** Undefined while the form is closed. */
  get: (key: string) => forms.get(key),
  set(key: string, edits: Edits) {
    forms.set(key, edits);
    changes.tell();
  },
  close(key: string) {
    if (forms.delete(key)) changes.tell();
  },
});

/** Called at sign-out. */
export function forgetKeptForms(): void {
  forms.clear();
  changes.tell();
}

let typist: string | undefined;

/**
 * A session can also end from elsewhere. Whoever comes back finds what they typed; somebody else,
 * who may act for the same company, must not.
 */
export function keepFormsOf(accountId: string): void {
  if (typist !== undefined && typist !== accountId) forgetKeptForms();
  typist = accountId;
}
