import { createListeners } from './listeners.ts';
import { unsettledCommands } from './unsettledCommands.ts';

/** What was typed into one field, and what the backend had there when the typing began. */
export interface Edit {
  readonly typed: unknown;
  readonly over: unknown;
}

type Edits = Readonly<Record<string, Edit>>;

const forms = new Map<string, Edits>();
/** Forms whose every edit equals what is stored by now, as after a save from another tab. */
const saved = new Set<string>();
const changes = createListeners<void>('form');

/**
 * The open forms, by key. They live outside React, so that no loading view, error view or remount
 * can take typed text with it. In memory only: nothing here reaches the device's storage.
 */
export const keptForms = Object.freeze({
  subscribe: changes.subscribe,
  /** Undefined while the form is closed. */
  get: (key: string) => forms.get(key),
  isDirty: (key: string) => Object.keys(forms.get(key) ?? {}).length > 0 && !saved.has(key),
  markSaved(key: string, isSaved: boolean) {
    if (saved.has(key) === isSaved) return;
    if (isSaved) saved.add(key);
    else saved.delete(key);
    changes.tell();
  },
  set(key: string, edits: Edits) {
    forms.set(key, edits);
    changes.tell();
  },
  close(key: string) {
    saved.delete(key);
    if (forms.delete(key)) changes.tell();
  },
});

/** Called at sign-out. */
export function forgetKeptForms(): void {
  forms.clear();
  saved.clear();
  unsettledCommands.forget();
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
