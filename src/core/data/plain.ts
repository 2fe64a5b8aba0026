const odd = /[^ -~]|['`]| {2}|^ | $/;
const apostrophe = "['’‘‛`´ʼ′＇]";
const apostrophes = new RegExp(apostrophe, 'g');
/** "NICCOLO'" and "perche'", as people write who have no accented keys. */
const accentBehind = /(?<=[aeiou])'(?![\p{L}\p{N}])/gu;
/** "D' Amico" */
const gapBehindElision = /(?<=[b-df-hj-np-tv-z]') (?=[aeiouh])/g;

/**
 * What is left of a text when words are compared: no accents, capitals, kinds of apostrophe and needless
 * blanks. Every search compares its words so, and names that differ in nothing else are the same. In the
 * local backend SQL has it too, as `plain(text)`. What it gives is never shown.
 */
export function plain(text: string): string {
  const lower = text.toLowerCase();
  if (!odd.test(lower)) return lower;
  return lower
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(apostrophes, "'")
    .replace(accentBehind, '')
    .replace(/\s+/g, ' ')
    .replace(gapBehindElision, '')
    .trim();
}

type Texts = readonly (string | null | undefined)[];

/** Tells of texts whether they hold all words of a search, in any order. A search without words finds all. */
export function finderOf(search: string): (...texts: Texts) => boolean {
  const words = plain(search).split(' ');
  return (...texts) => {
    const written = plain(texts.join(' '));
    return words.every((word) => written.includes(word));
  };
}

const patternOf = (sign: string) => {
  if (sign === ' ') return String.raw`${apostrophe}?\s+`;
  if (sign === "'") return String.raw`${apostrophe}\s*`;
  return String.raw`${sign.replace(/[\\^$.*+?()[\]{}|/]/, String.raw`\$&`)}\p{M}*`;
};

/** Cuts a text before and after each place that a search means: every second piece is one. */
export function splitAtFound(text: string, search: string): string[] {
  const wanted = Array.from(plain(search), patternOf).join('');
  if (!wanted) return [text];
  const pieces = text.normalize('NFD').split(new RegExp(`(${wanted})`, 'giu'));
  return pieces.map((piece) => piece.normalize('NFC'));
}
