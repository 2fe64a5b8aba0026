/** Looks like a comma, but cuts nothing. */
const innerComma = '‚';

/** A list as one text, its entries separated by commas. */
export const joinWords = (
  entries: readonly (string | null | undefined)[] | null | undefined,
): string =>
  (entries ?? []).flatMap((entry) => entry?.replaceAll(',', innerComma) || []).join(', ');

/** An entry that `joinWords` wrote comes back whole, also with a comma of its own. */
export const splitWords = (text: string): string[] =>
  text.split(',').flatMap((entry) => entry.replaceAll(innerComma, ',').trim() || []);

/** A list as one text, with an entry in each line. */
export const joinLines = (entries: readonly string[]): string =>
  entries.map((entry) => entry.replace(/\s*\n\s*/g, ' ')).join('\n');

/** Before the entries of a list that comes from a document. */
const bullet = /^\s*[•·▪◦●○‣\uf0b7*–—-]\s+/;

export const splitLines = (text: string): string[] =>
  text.split('\n').flatMap((entry) => entry.replace(bullet, '').trim() || []);

export interface ListLimits {
  /** Entries. */
  most?: number | undefined;
  /** Characters of each entry. */
  longest: number;
}

/** Why a list cannot be sent. Cut to its limits it would lose entries without a word. */
export function listFault(
  entries: readonly string[],
  { most = Infinity, longest }: ListLimits,
): string | undefined {
  if (entries.length > most) return `Sono ${entries.length} voci: tienine al massimo ${most}.`;
  const isLong = entries.some((entry) => entry.length > longest);
  return isLong ? `Una voce supera i ${longest} caratteri.` : undefined;
}
