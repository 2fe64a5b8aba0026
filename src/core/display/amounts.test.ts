/*
 * Checks Italian amounts in both directions: typed text to a string that `Number` can take, and
 * such a string back to text. The last table checks range messages on values as a form holds them,
 * where a leading "?" marks text that could not be read. The tables share no state.
 */
import { expect, it } from 'vitest';
import { amountFault, plainNumber, writtenNumber } from './amounts.ts';

it.each([
  ['1.500', 1500],
  ['28.000,00', 28_000],
  ['28 000', 28_000],
  ["28'000", 28_000],
  ['1500,50', 1500.5],
  ['1.500,50 €', 1500.5],
  ['€ 1.500', 1500],
  ['1.500 euro', 1500],
  ['12.345.678', 12_345_678],
  ['12,5', 12.5],
  ['12.5', 12.5],
  ['1500', 1500],
  ['8,23456', 8.234_56],
  ['0.500', 0.5],
  [',5', 0.5],
  // While it is typed.
  ['1.500,', 1500],
  ['1.500.', 1500],
  ['1.500.50', 1500.5],
])('reads %s as %s', (text, number) => {
  // `Number` turns null into 0, so a refused text fails here only because no row expects 0.
  expect(Number(plainNumber(text))).toBe(number);
});

it.each([
  '-3',
  '€ 30k',
  '30mila',
  '1.50.0',
  '28,000',
  '1,500.50',
  '28.0000',
  '1500.500',
  '12 5',
  '1e3',
])('guesses no number in %s', (text) => expect(plainNumber(text)).toBeNull());

it('takes a lone sign of the currency for no figure yet', () => {
  expect(['', ' ', '€'].map(plainNumber)).toEqual(['', '', '']);
});

// 1.125 gains a fourth decimal because `plainNumber` refuses 1,125 as doubtful, while 1,1250 can
// only be a decimal.
it.each([
  ['28000', '28.000'],
  ['1500.50', '1500,50'],
  ['12.5', '12,5'],
  ['1.125', '1,1250'],
  ['.5', '0,5'],
  ['0', '0'],
  ['007', '7'],
  ['12.', '12'],
])('writes %s as %s, and reads it back', (number, text) => {
  expect(writtenNumber(number)).toBe(text);
  expect(Number(plainNumber(text))).toBe(Number(number));
});

it.each([
  ['', {}, undefined],
  ['0', {}, undefined],
  ['?30k', {}, 'Scrivi un numero, per esempio 1.500 o 12,50'],
  ['1.5', { whole: true }, 'Inserisci un numero intero'],
  ['0', { min: 1 }, 'Inserisci almeno 1'],
  ['4', { min: 5, max: 1440 }, 'Inserisci un numero da 5 a 1.440'],
  ['1000000000', {}, 'Inserisci al massimo 999.999.999'],
])('of the amount %j within %j says %j', (value, range, fault) => {
  expect(amountFault(value, range)).toBe(fault);
});
