/*
 * Tries the outcomes of a discard by the status that the backend answers with, and checks that an
 * upload with an unusable `request_id` is stopped before it is sent.
 */
import { expect, it } from 'vitest';
import { fakeClient } from '#backend/caller.fixtures.ts';
import type { WorkerEditorProjection } from './editorProfile.records.ts';
import { createWorkerProfileAssetsClient } from './workerAssets.adapter.ts';

const worker = { context_type: 'worker', context_id: 'w1' } as const;
const profile = { cover_image_asset_id: 'cover' };

/**
 * Each request gets the same status, and the saved profile uses one asset, `cover`; so the id in
 * the command decides how a 409 ends.
 */
function open(status: number) {
  const { client, sent } = fakeClient(() => ({ status, error: { message: 'no' } }));
  const getEditorData = async () => ({ profile }) as WorkerEditorProjection;
  return { sent, ...createWorkerProfileAssetsClient(client, { getEditorData }) };
}

it.each([
  [409, { id: 'cover' }, { referenced: true }],
  [409, { id: 'other' }, { code: 'MEDIA_RECONCILIATION_REQUIRED' }],
  [404, { request_id: crypto.randomUUID() }, { discarded: true }],
  [500, { id: 'other' }, { status: 500 }],
])('a discard answered with %i, of %j', async (status, named, outcome) => {
  const ended = open(status).discardProfileMedia({ ...worker, ...named });
  // A rejection is turned into a value, so that one matcher serves results and errors alike.
  expect(await ended.catch((error: unknown) => error)).toMatchObject(outcome);
});

it('sends no upload that could not be recognised when sent again', async () => {
  const { sent, uploadProfileMedia } = open(200);
  const upload = uploadProfileMedia({ ...worker, file: new Blob(['x']), request_id: '7' });
  await expect(upload).rejects.toMatchObject({ code: 'ASSET_REQUEST_ID_REQUIRED' });
  // The error alone would not prove that no request had gone out.
  expect(sent).toEqual([]);
});
