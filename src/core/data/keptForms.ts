import { createListeners } from './listeners.ts';
import { unsettledCommands } from './unsettledCommands.ts';

/** What was typed into one field, and what the backend had there when the typing began. */
export interface Edit {
  readonly typed: unknown;
  readonly over: unknown;
}

export type Edits = Readonly<Record<string, Edit>>;

/** Whose text it is. Another object after each sign-in that found no text of the same account. */
export interface Typist {
  readonly accountId: string;
}

const forms = new Map<string, Edits>();
/** Forms whose every edit equals what is stored by now, as after a save from another tab. */
const saved = new Set<string>();
/** Forms that came back from the device, and that nobody has opened since. */
const resting = new Set<string>();
const changes = createListeners<void>('form');

let typist: Typist | null = null;
let isSignedIn = false;

/** Lays older edits under newer ones. A `text` that was begun anew meanwhile goes on below the old one. */
function layUnder(older: Edits, newer: Edits = {}): Edits {
  const begun = (edits: Edits) =>
    typeof edits.text?.typed === 'string' && !edits.text.over ? edits.text.typed : '';
  const texts = [begun(older), begun(newer)];
  const areTwo = texts.every(Boolean) && texts[0] !== texts[1];
  const edits = { ...older, ...newer };
  return areTwo ? { ...edits, text: { typed: texts.join('\n'), over: '' } } : edits;
}

/**
 * The open forms, by key. They live outside React, so that no loading view, error view or remount
 * can take typed text with it. `storage/drafts/typedTexts.ts` keeps a copy on the device.
 */
export const keptForms = Object.freeze({
  subscribe: changes.subscribe,
  /** Undefined while the form is closed. */
  get: (key: string) => forms.get(key),
  isDirty: (key: string) => Object.keys(forms.get(key) ?? {}).length > 0 && !saved.has(key),
  isOpen: (key: string) => forms.has(key) && !resting.has(key),
  /** The last changed one comes last. */
  entries: () => [...forms],
  /** Null while nobody is signed in: nothing of theirs may be written to the device then. */
  typist: () => (isSignedIn ? typist : null),
  markSaved(key: string, isSaved: boolean) {
    if (saved.has(key) === isSaved) return;
    if (isSaved) saved.add(key);
    else saved.delete(key);
    changes.tell();
  },
  /** A form that is on screen counts as open, however its text came back. */
  markOpen(key: string) {
    if (resting.delete(key)) changes.tell();
  },
  set(key: string, edits: Edits) {
    resting.delete(key);
    forms.delete(key);
    forms.set(key, edits);
    changes.tell();
  },
  close(key: string) {
    saved.delete(key);
    resting.delete(key);
    if (forms.delete(key)) changes.tell();
  },
  /** Lays what the device kept under what has been typed since. */
  restore(kept: readonly (readonly [string, Edits])[]) {
    for (const [key, edits] of kept) {
      if (!forms.has(key)) resting.add(key);
      forms.set(key, layUnder(edits, forms.get(key)));
    }
    if (kept.length > 0) changes.tell();
  },
});

/** Called at sign-out. */
export function forgetKeptForms(): void {
  forms.clear();
  saved.clear();
  resting.clear();
  typist = null;
  unsettledCommands.forget();
  changes.tell();
}

/**
 * A session can also end from elsewhere. Whoever comes back finds what they typed; somebody else,
 * who may act for the same company, must not.
 */
export function keepFormsOf(accountId: string): void {
  if (typist && typist.accountId !== accountId) forgetKeptForms();
  typist ??= { accountId };
  isSignedIn = true;
  changes.tell();
}

/** The session has ended, which says nothing yet about the text. */
export function leaveForms(): void {
  isSignedIn = false;
  changes.tell();
}
