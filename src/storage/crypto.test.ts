/*
 * Checks that base64 conversion gives the same results with the engine's own methods masked.
 */
import { expect, it, vi } from 'vitest';
import { fromBase64, randomBytes, toBase64 } from './crypto.ts';

it('base64 is the same in engines that do not know it', () => {
  const bytes = randomBytes(50_000);
  const text = toBase64(bytes);
  expect(text).toBe(Buffer.from(bytes).toString('base64'));
  // With 50,000 bytes the fallback must join four slices of at most 16,384.
  vi.stubGlobal('Uint8Array', class extends Uint8Array {});
  Object.assign(Uint8Array, { fromBase64: undefined });
  const older = Object.assign(new Uint8Array(bytes), { toBase64: undefined });
  expect(toBase64(older)).toBe(text);
  expect(Buffer.from(fromBase64(text))).toEqual(Buffer.from(bytes));
});
