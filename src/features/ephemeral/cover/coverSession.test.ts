/*
 * Runs a cover session against a small fake backend, with timers that the tests move themselves.
 * `preview` brings a new session to the preview phase, and each test then changes one answer or
 * lets time pass. Reads and replacements share `backend.reel`, so a replacement is visible to the
 * reading that follows it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { acting, idOf, reelRow } from '../adapter/content.fixtures.ts';
import { coverTexts } from './cover.records.ts';
import { createReelCoverSession } from './coverSession.controller.ts';
import type { CoverBackend } from './coverSteps.controller.ts';

beforeEach(() => {
  vi.useFakeTimers();
  // The preview needs only some address, since nothing here displays the picture.
  Object.assign(URL, { createObjectURL: () => 'blob:cover', revokeObjectURL() {} });
});
afterEach(() => void vi.useRealTimers());

const id = idOf(1);

async function preview() {
  // Kept in an object so that a test can exchange the Reel after the preview was made.
  const backend = { reel: reelRow(1) };
  const read = vi.fn(async () => ({ item: backend.reel }));
  const stageThumbnail = vi.fn(async () => ({ assetId: idOf(300), requestId: idOf(301) }));
  const discardThumbnail = vi.fn(async () => {});
  const replaceThumbnail = vi.fn<CoverBackend['replaceThumbnail']>(async (_change, validate) => {
    // Changes the stored Reel before the receipt is validated, as a backend that has applied the
    // command would.
    backend.reel = reelRow(1, { revision: 2, media_ids: [idOf(101), idOf(300)] });
    // Fits the row it started from: revision 1 becomes 2, the video stays 101, and the cover goes
    // from 201 to the staged 300.
    return validate({
      success: true,
      action: 'replace_thumbnail',
      id,
      state: 'published',
      revision: 2,
      primary_asset_id: idOf(101),
      previous_thumbnail_asset_id: idOf(201),
      thumbnail_asset_id: idOf(300),
      already_applied: false,
    });
  });
  const steps = { stageThumbnail, discardThumbnail, replaceThumbnail };
  const session = createReelCoverSession({
    ...steps,
    acting,
    assertCurrent() {},
    // Stands in for the capture, so no video has to be decoded.
    extract: async () => new File(['x'], 'cover', { type: 'image/jpeg' }),
    service: {
      getFlashReelDetail: read,
      getMediaUrl: async () => ({
        success: true,
        signed_url: 'https://a.example',
        expires_in: 60,
        mime_type: 'video/mp4',
      }),
    },
  });
  expect(await session.prepare(id)).toBe(true);
  return { ...steps, backend, read, session, shown: session.getSnapshot };
}

it('keeps an uncertain attempt through closing and hiding, and repeats only what is open', async () => {
  const { session, shown, stageThumbnail, replaceThumbnail } = await preview();
  const committed = vi.fn();
  session.subscribeCommitted(committed);
  // An error without a status leaves open whether the command was applied, so the attempt must be
  // kept.
  replaceThumbnail.mockRejectedValueOnce(createBackendError());
  expect(await session.confirm()).toBe(false);
  await session.cancel();
  session.suspend();
  // The dialog looks closed while the session still knows of the open outcome.
  expect([shown().phase, session.getResumeStatus().uncertain]).toEqual(['idle', true]);
  expect([await session.prepare(idOf(2)), shown().error]).toEqual([false, coverTexts.verifyOther]);
  expect(await session.prepare(id)).toBe(true);
  expect(shown()).toMatchObject({ phase: 'uncertain', error: coverTexts.verifyFirst });

  expect(await session.retry()).toBe(true);
  expect(stageThumbnail).toHaveBeenCalledOnce();
  // The second command has to equal the first, or the backend could take it for another change.
  expect(replaceThumbnail.mock.calls[1]![0]).toEqual(replaceThumbnail.mock.calls[0]![0]);
  expect(committed.mock.lastCall).toMatchObject([
    { previous: { revision: 1 }, row: { revision: 2 } },
  ]);
  expect(session.getResumeStatus().idle).toBe(true);
});

it('leaves a Reel alone that changed since the preview', async () => {
  const { session, shown, backend, replaceThumbnail, discardThumbnail } = await preview();
  // Jumps from revision 1 to 5 between preview and confirmation; the commit must notice before it
  // sends the replacement.
  backend.reel = reelRow(1, { revision: 5 });
  await session.confirm();
  expect(shown().error).toBe('Il Reel è cambiato. Chiudi e riaprilo per verificarlo.');
  expect(replaceThumbnail).not.toHaveBeenCalled();
  expect(discardThumbnail).toHaveBeenCalledOnce();
});

it('says so when the Reel is gone after its receipt', async () => {
  const { session, shown, backend, read } = await preview();
  // The first reading in the commit still finds the Reel; the one after the receipt gets the 404.
  // With the receipt known this is an ending, not an uncertain result.
  read.mockResolvedValueOnce({ item: backend.reel }).mockRejectedValueOnce(createBackendError(404));
  await session.confirm();
  expect(shown()).toMatchObject({ phase: 'error', error: coverTexts.gone });
});

it('ends a preview with its address, and sends no second command beside a slow one', async () => {
  const late = await preview();
  // The fake address is valid for 60 seconds, so the preview has ended by now and `confirm` finds
  // no attempt.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await late.session.confirm(), late.shown().error]).toEqual([
    false,
    coverTexts.previewExpired,
  ]);

  const { session, shown, replaceThumbnail } = await preview();
  // Never settles, so the attempt stays pending for the rest of the test.
  replaceThumbnail.mockReturnValueOnce(new Promise(() => {}));
  void session.confirm();
  await vi.advanceTimersByTimeAsync(15_000);
  // After 15 seconds the dialog stops waiting, but the request is still open, which is why the
  // retry is refused.
  expect(shown()).toMatchObject({ phase: 'uncertain', error: coverTexts.slow, running: false });
  expect([await session.retry(), shown().error]).toEqual([false, coverTexts.stillSending]);
});
