/** What searches compare: "Niccolò" is found by "niccolo". SQL has it too, as `plain(text)`. */
export const plain = (words: string) => words.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
