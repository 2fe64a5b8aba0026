/*
 * Checks how failures are sorted: whether a command was surely refused, and whether a failure must
 * clear what is on screen. The same status can fall on either side, because the code of the error
 * and a client that gave up count as well.
 */
import { expect, it } from 'vitest';
import { assertWhile } from './currency.ts';
import { createBackendError, errorStatus } from './errors.ts';
import { isConflict, isDefinitiveError, isRefusedWrite, refusedWrite } from './refusals.ts';

it('takes only a sure no for a refused write', () => {
  const refusedOf = (test: typeof isRefusedWrite) =>
    [400, 408, 409, 422, 429, 501, 503].filter((status) => test(createBackendError(status)));
  expect(refusedOf(isRefusedWrite)).toEqual([400, 409, 501]);
  expect(refusedOf(refusedWrite({ also: [422], except: [409] }))).toEqual([400, 422, 501]);
  expect(isRefusedWrite(createBackendError(409, 'ACCOUNT_CHANGED'))).toBe(false);
  expect(isRefusedWrite(new TypeError('Failed to fetch'))).toBe(false);
  // Whoever leaves while a command is on its way does not learn what became of it.
  try {
    assertWhile(() => false, 'PAGE_LEFT')();
  } catch (left) {
    // It has the status of a conflict, yet is neither a conflict nor a refusal.
    expect([errorStatus(left), isRefusedWrite(left), isConflict(left)]).toEqual([
      409,
      false,
      false,
    ]);
  }
  // Four checks stand above and one in the `catch`; without this count the test would pass even if
  // nothing were thrown.
  expect.assertions(5);
});

// An error that matches no known passing failure counts as final, even `undefined`.
it.each<[unknown, boolean]>([
  [createBackendError(403), true],
  [createBackendError(409, 'ACCOUNT_CHANGED'), true],
  [createBackendError(503, 'INVALID_NEWS_LIST'), true],
  [new Error('INVALID_WORKER_ANALYTICS'), true],
  [new Error('qualcosa'), true],
  [undefined, true],
  [createBackendError(503), false],
  [createBackendError(429), false],
  [new TypeError('Failed to fetch'), false],
  [new Error('Risposta non arrivata. Riprova.'), false],
])('knows whether %s ends what is on screen: %s', (failure, isDefinitive) => {
  expect(isDefinitiveError(failure)).toBe(isDefinitive);
});
