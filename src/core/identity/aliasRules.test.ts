/*
 * Pins the alias rules with tables: cleaning free text, naming the first broken rule, and what is
 * typed or suggested.
 */
import { expect, it } from 'vitest';
import { aliasBase, normalizeAlias, sanitizeAliasInput, validateAlias } from './aliasRules.ts';

// Nineteen letters and a dash fill the 20 places; the dash then goes too, leaving 19.
it.each([
  ['  Tecnico  Impianti 3 ', 'tecnico-impianti-3'],
  ['Caffè & Co.', 'caff-co'],
  ['__a--b__', 'a-b'],
  [`${'a'.repeat(19)}-${'b'.repeat(10)}`, 'a'.repeat(19)],
  ['', ''],
])('makes an alias of "%s"', (text, alias) => {
  expect(normalizeAlias(text)).toBe(alias);
});

// The text with `!` is 21 long and breaks two rules: length is checked before characters.
it.each([
  ['ab', 'Minimo 3 caratteri'],
  ['   ', 'Minimo 3 caratteri'],
  [`!${'a'.repeat(20)}`, 'Massimo 20 caratteri'],
  ['Tecnico', 'Usa solo lettere, numeri, punto, trattino o underscore'],
  ['abc.', 'Non iniziare o finire con . _ o -'],
  ['a__b', 'Evita sequenze doppie'],
  ['a._b', null],
  [' abc ', null],
])('says of "%s": %s', (text, fault) => {
  expect(validateAlias(text)).toBe(fault);
});

it('lets only what fits into the field, and always suggests something', () => {
  expect(sanitizeAliasInput('Ab C@.d-')).toBe('abc.d-');
  expect([aliasBase('Al'), aliasBase('Giulia Ferrero')]).toEqual(['user', 'giulia-ferrero']);
});
