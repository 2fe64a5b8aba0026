/*
 * Checks the pure rules behind the composer: cropping and output size, file names, poll
 * validation, the token for a changed poll, and link completion. Table rows feed plain values
 * straight to the functions, so no canvas, network or rendered component takes part. Error
 * sentences are compared literally, so rewording one means changing its row too.
 */
import { expect, it } from 'vitest';
import { completeLink } from '../editor/composer.records.ts';
import { centredCrop, computeCropRect, outputSize, preparedName } from './photo.records.ts';
import { pollVotesResetToken, validatePollDraft } from './poll.records.ts';

// In the fourth row y is clamped from -3 to 0 and the width of 1001 falls to 1000, a multiple of
// 4. The last row reaches the minimum output width of 4.
it.each([
  [4000, 3000, {}, { x: 0, y: 0, width: 4000 }, 2048],
  [4000, 3000, { zoom: 2 }, { x: 1000, y: 750, width: 2000 }, 2000],
  [3000, 4000, { y: 1 }, { y: 1750, height: 2250 }, 2048],
  [1001, 4000, { y: -3 }, { y: 0 }, 1000],
  [3, 3, {}, { width: 3 }, 4],
])('a photo of %i × %i framed with %o', (width, height, change, rectangle, outputWidth) => {
  const crop = computeCropRect(width, height, { ...centredCrop, ...change });
  expect(crop).toMatchObject(rectangle);
  expect(outputSize(crop.width)).toEqual({ width: outputWidth, height: outputWidth * 0.75 });
});

it('a prepared photo loses only its last extension', () => {
  expect(preparedName('scala.v2.png')).toBe('scala.v2-post.jpg');
});

// An emoji takes two UTF-16 units, so accepting 180 of them shows that the limit does not count
// units.
it.each([
  ['', ['', ''], 'Inserisci una domanda da 1 a 180 caratteri.'],
  ['🙂'.repeat(181), ['a', 'b'], 'Inserisci una domanda da 1 a 180 caratteri.'],
  ['🙂'.repeat(180), [' a ', 'b'], null],
  ['?', ['a'], 'Inserisci da 2 a 6 opzioni.'],
  ['?', ['a', ' '], 'Ogni opzione deve contenere da 1 a 300 caratteri.'],
  ['?', ['Rovere', 'rovere '], 'Opzioni duplicate non consentite.'],
])('poll %#', (question, options, error) => {
  expect(validatePollDraft(question, options).error).toBe(error);
});

it('each change of a published poll needs a consent of its own', () => {
  const poll = { question: '?', options: ['a', 'b'] };
  const tokenOf = (next: typeof poll | null) =>
    pollVotesResetToken({ id: 'p', revision: 1, poll }, next);
  expect(tokenOf({ ...poll })).toBeNull();
  // Size 3 proves that removing the poll and reordering its options give two different tokens,
  // neither of them null.
  expect(new Set([null, tokenOf(null), tokenOf({ ...poll, options: ['b', 'a'] })]).size).toBe(3);
});

it.each([
  [' ', null],
  ['http://Esempio.it/a', 'http://Esempio.it/a'],
  ['esempio.it/scale?x=1', 'https://esempio.it/scale?x=1'],
  ['esempio.it:8080', 'https://esempio.it:8080'],
])('the link "%s" is sent as %s', (typed, sent) => expect(completeLink(typed)).toBe(sent));

it.each([
  'javascript:alert(1)',
  'mailto:a@esempio.it',
  'il mio sito.it',
  'sito',
  'ftp://esempio.it',
])('"%s" is no link', (typed) =>
  expect(() => completeLink(typed)).toThrow('non è un indirizzo web'),
);
