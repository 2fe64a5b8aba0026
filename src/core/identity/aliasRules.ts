import { exact, oneOf, text } from '#core/data/exact.ts';

export const aliasTakenMessage = 'Alias già in uso';
export const aliasCheckFailedMessage = 'Controllo alias non riuscito';

/** The one reply with an `error` that is data, in just this form. */
export const takenAlias = exact({
  alias: text(),
  available: oneOf(false),
  valid: oneOf(true),
  errorType: oneOf('taken'),
  error: oneOf(aliasTakenMessage),
});

/** Asks the backend whether an alias is free. What it answers is for `takenAlias`. */
export interface AliasChecks {
  checkAvailability(command: {
    alias: string;
    /** Whose own alias does not count as taken. */
    exclude?: { workerProfileId?: string; companyId?: string };
    expected_account_id?: string;
  }): Promise<unknown>;
}

/** What a field for an alias lets through while somebody types. */
export function sanitizeAliasInput(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^a-z0-9._-]/g, '')
    .slice(0, 20);
}

/** The alias form of any text, such as a name; it can still be too short. */
export function normalizeAlias(text: string): string {
  return text
    .toLowerCase()
    .trim()
    .replace(/[^a-z0-9._\-\s]/g, '')
    .replace(/[\s-]+/g, '-')
    .replace(/^[._-]+/, '')
    .slice(0, 20)
    .replace(/[._-]+$/, '');
}

/** The first rule that the text breaks, as a sentence for the person; null for a valid alias. */
export function validateAlias(text: string): string | null {
  const alias = text.trim();
  if (alias.length < 3) return 'Minimo 3 caratteri';
  if (alias.length > 20) return 'Massimo 20 caratteri';
  if (/[^a-z0-9._-]/.test(alias)) return 'Usa solo lettere, numeri, punto, trattino o underscore';
  if (/^[._-]|[._-]$/.test(alias)) return 'Non iniziare o finire con . _ o -';
  return /\.\.|__|--/.test(alias) ? 'Evita sequenze doppie' : null;
}

type AliasErrorKind = 'valid' | 'taken' | 'system' | 'format';

export function aliasErrorKind(message: string | null | undefined): AliasErrorKind {
  if (!message) return 'valid';
  if (message === aliasTakenMessage) return 'taken';
  return message === aliasCheckFailedMessage ? 'system' : 'format';
}

/** The alias that a name suggests. */
export function aliasBase(name: string): string {
  const alias = normalizeAlias(name);
  return alias.length >= 3 ? alias : 'user';
}

/** A fresh alias for a name. Whether it is free, the backend says at the save. */
export const suggestAlias = (name: string): string =>
  normalizeAlias(`${aliasBase(name)}-${Math.random().toString(36).slice(2, 7)}`);
