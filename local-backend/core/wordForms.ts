import { plain } from '#core/data/plain.ts';

/** What a plain word keeps in all its forms: that of "cuoco", "cuoca" and "cuochi". */
export const stemOf = (word: string) => word.replace(/(?<=\p{L}{4})(?:h[ei]|i?[aeio])$/u, '');

/** One mark for all forms of a word. Not part of any text, it is found only as a whole. */
export const formOf = (word: string) => (stemOf(word) === word ? word : `=${stemOf(word)}=`);

type Words = readonly (string | null | undefined)[];

/** What `holds` looks into. Names have no forms: who looks for Marco does not mean the Marche. */
export function searchable(names: Words, texts: Words): string {
  const said = plain(texts.join(' '));
  const forms = new Set(said.match(/\p{L}+/gu)?.map(formOf));
  const marks = [...forms].filter((form) => form.startsWith('='));
  return `${plain(names.join(' '))} ${said} ${marks.join('')}`;
}

/** Whether a plain text holds a part of a word, or the word in any form. */
export const holds = (text: string, word: string) =>
  text.includes(word) || text.includes(formOf(word));
