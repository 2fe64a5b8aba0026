/*
 * Fixes which spellings `plain` treats as one text, and how `finderOf` and `splitAtFound` build on
 * it. The search is reduced before it is compared, but `splitAtFound` has to return the text as it
 * was written, accents and apostrophes included.
 */
import { expect, it } from 'vitest';
import { finderOf, plain, splitAtFound } from './plain.ts';

it.each([
  ['Niccolò', ['niccolo', 'NICCOLÒ', "Niccolo'", 'Niccolo’', 'Niccolo\u0300', ' niccolò\u00a0']],
  ["D'Amico", ['D’Amico', 'd`amico', 'D´AMICO', "D' Amico", 'd’ amico']],
  ["L'Aquila", ['L’Aquila', 'l‘aquila', "L' AQUILA"]],
  ['perché no', ["perche' no", 'PERCHE’  NO', 'perchè\u202fno', 'perche\nno']],
  ['È vero', ["E' vero", 'e vero']],
  ['Diyarbakır İstanbul', ['diyarbakır istanbul']],
])('%s is also written %j', (text, spellings) => {
  expect(spellings.map(plain)).toEqual(spellings.map(() => plain(text)));
});

it.each([
  ["D'Amico", 'Damico'],
  ["un'altra", 'un altra'],
  ["po' di", "po'di"],
  ['C++', 'C#'],
])('%s is not %s', (one, other) => expect(plain(one)).not.toBe(plain(other)));

it('finds words in any order, and everybody while nothing is typed', () => {
  const finds = finderOf(' rossi  NICCOLO ');
  expect(finds('Niccolò Rossi', null)).toBe(true);
  expect(finds('Niccolò', undefined, '@rossi')).toBe(true);
  expect(finds('Niccolò Bianchi')).toBe(false);
  // A search of blanks is reduced to one empty word, which is part of any text.
  expect(finderOf('\u00a0')('Sara')).toBe(true);
});

it('marks what was found in the spelling in which it was written', () => {
  // `plain` drops the apostrophe that ends the search, so the ’ behind PERCHE stays in the piece
  // after the match.
  expect(splitAtFound('Perché? PERCHE’ no', "perche'")).toEqual([
    '',
    'Perché',
    '? ',
    'PERCHE',
    '’ no',
  ]);
  expect(splitAtFound('Da D’Amico, a L’Aquila', "d'amico")).toEqual([
    'Da ',
    'D’Amico',
    ', a L’Aquila',
  ]);
  // The match reaches the end of the text, which leaves an empty last piece.
  expect(splitAtFound('sì,  perche’ no', 'perché no')).toEqual(['sì,  ', 'perche’ no', '']);
  expect(splitAtFound('a-(b.) abx', ' -(b.')).toEqual(['a', '-(b.', ') abx']);
  expect(splitAtFound('Abcab', ' ab')).toEqual(['', 'Ab', 'c', 'ab', '']);
  expect(splitAtFound('Abcab', ' ')).toEqual(['Abcab']);
});
