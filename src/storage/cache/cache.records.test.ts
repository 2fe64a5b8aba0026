/*
 * Checks the rules that decide what may rest in the presentation cache: which texts count as
 * credentials, which values and names may be stored, what a start-up index looks like and which
 * image type the bytes show. The tables pair accepted inputs with refused ones that differ by
 * little, so a pattern made looser or stricter fails on a named row.
 */
import { expect, it } from 'vitest';
import {
  assertPresentationValue,
  assertStartupIndex,
  detectImageType,
  isCredentialText,
  isPresentationText,
  presentationForbiddenKeys,
} from './cache.records.ts';

// The parameter name must follow directly after ? or &, so TOKEN is caught and mytoken is not. A
// web token needs three filled parts joined by dots; with two it passes.
it.each([
  ['Data: 12 maggio, ore 21 in piazza', false],
  ['Data:12/05, ore 9; portare i guanti', false],
  ['DATA: sabato/domenica, si vedrà', false],
  ['Blob: stasera su Rai 3', false],
  ['guarda data:image/png;base64,AAAA', false],
  ['data:image/png;base64,iVBORw0KGgo=', true],
  ['DATA:text/html;charset="utf-8",<b>', true],
  ['data:,ciao', true],
  ['data:;base64,Y2lhbw==', true],
  ['blob:https://quillorant.test/0b6f1f0e', true],
  ['blob:null/0b6f1f0e', true],
  ['https://x.it/storage/v1/object/sign/cv.pdf', true],
  ['https://x.it/Storage/v1/render/image/sign/a.png', true],
  ['https://x.it/storage/v1/object/public/a.png', false],
  ['https://x.it/?a=1&TOKEN=abc', true],
  ['https://x.it/?mytoken=abc', false],
  ['chiave eyJhbGci.eyJzdWIi.c2ln, tienila', true],
  ['x-eyJhbGci.eyJzdWIi.c2ln', true],
  ['a.eyJhbGci.eyJzdWIi.c2ln', true],
  ['HeyJude.it.com', false],
  ['eyJhbGci.eyJzdWIi', false],
])('%s: a secret or an address of this page only: %s', (text, isSecret) => {
  expect(isCredentialText(text)).toBe(isSecret);
});

// The 240,000 characters hold no dot and form a single word, so a pattern that retries from each
// eyJ would take far longer than the limit.
it('is not slowed down by a text made for it', () => {
  const startedAt = performance.now();
  expect(isCredentialText('eyJ-'.repeat(60_000))).toBe(false);
  expect(performance.now() - startedAt).toBeLessThan(3000);
});

const nested = (levels: number): unknown => (levels === 0 ? 'x' : [nested(levels - 1)]);

// With nested(32) the inner text sits at depth 32, the last one allowed; one more level is
// refused. JSON.parse makes __proto__ an own member, whereas an object literal would set the
// prototype and leave nothing to find.
it.each<[string, unknown, boolean]>([
  ['a feed', { items: [{ id: 1, text: '', emailVerified: true, at: null }] }, true],
  ['a signed address', { items: [{ 'Signed-Url': 'x' }] }, false],
  ['an e-mail', { author: { 'E-Mail': 'x' } }, false],
  ['a secret in a text', ['https://x.it/?token=abc'], false],
  ['32 levels', nested(32), true],
  ['33 levels', nested(33), false],
  ['a date', { at: new Date() }, false],
  ['no number', Number.NaN, false],
  ['a prototype', JSON.parse('{"__proto__":1}'), false],
])('%s may be stored: %s', (_what, value, mayBe) => {
  const store = () => assertPresentationValue(value);
  if (mayBe) expect(store).not.toThrow();
  else expect(store).toThrow('INVALID_PRESENTATION_CACHE_INPUT');
});

// Names are compared in folded form, so write_access is held as writeaccess.
it('knows 47 members that never rest on a device', () => {
  expect(presentationForbiddenKeys.size).toBe(47);
  expect(presentationForbiddenKeys).toContain('writeaccess');
});

it('takes short plain names only', () => {
  expect(isPresentationText('x'.repeat(120))).toBe(true);
  for (const value of ['', 'x'.repeat(121), 'a\nb', 'data:,a', 7]) {
    expect(isPresentationText(value)).toBe(false);
  }
});

it('takes a start-up index without anything more', () => {
  const index = { version: 1, lastContext: { type: 'company', id: 'c1' }, displayName: '' };
  expect(() => assertStartupIndex(index)).not.toThrow();
  for (const change of [{ version: 2 }, { more: 1 }, { lastContext: null }, { displayName: 7 }]) {
    expect(() => assertStartupIndex({ ...index, ...change })).toThrow('INVALID');
  }
});

// At least 12 bytes are needed, so the 11-byte JPEG gives null. Brands are read up to byte 72:
// sixteen times miaf fills bytes 8 to 71, and the avif after them is not seen.
it.each([
  ['\xff\xd8\xff\xe0\0\0\0\0\0\0\0\0', 'image/jpeg'],
  ['\xff\xd8\xff\xe0\0\0\0\0\0\0\0', null],
  ['\x89PNG\r\n\x1a\n\0\0\0\0', 'image/png'],
  ['GIF89a\0\0\0\0\0\0', 'image/gif'],
  ['RIFF\0\0\0\0WEBP', 'image/webp'],
  ['\0\0\0 ftypavif', 'image/avif'],
  ['\0\0\0 ftypmif1\0\0\0\0miafavif', 'image/avif'],
  ['\0\0\0 ftypmif1\0\0\0\0miaf av', null],
  [`\0\0\0 ftyp${'miaf'.repeat(16)}avif`, null],
  ['<svg xmlns="">', null],
])('tells %j as %s', (content, type) => {
  expect(detectImageType(Uint8Array.from(content, (c) => c.charCodeAt(0)))).toBe(type);
});
