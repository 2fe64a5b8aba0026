/*
 * Follows one uploaded document through the adapters of two workers: repeated, refused to the
 * other worker, referenced by a profile, released and deleted. The steps share one backend and
 * build on each other, so their order matters.
 */
import { expect, it } from 'vitest';
import { createWorkerProfileAdapter } from '#features/worker-editor/adapter/workerProfile.adapter.ts';
import { openPeople } from '../domain/posts/people.fixtures.ts';

it('keeps an upload once, by its bytes, and deletes only the owner’s unused ones', async () => {
  const { person } = await openPeople();
  const [sara, marco] = await Promise.all([person('sara'), person('marco')]);
  const hers = createWorkerProfileAdapter(sara.client);
  const his = createWorkerProfileAdapter(marco.client);
  const named = { ...sara.acting, request_id: crypto.randomUUID() };
  const upload = { ...named, file: new Blob(['%PDF-1.4\n']), purpose: 'education_document' };

  // With nothing uploaded yet, a discard is still answered as done.
  expect(await hers.discardProfileMedia(named)).toEqual({ discarded: true });
  await expect(hers.uploadProfileMedia({ ...upload, purpose: 'avatar' })).rejects.toMatchObject({
    status: 400,
  });
  // The command still names Sara's context, which Marco's session may not use.
  await expect(his.uploadProfileMedia(upload)).rejects.toMatchObject({ status: 403 });
  const { id } = await hers.uploadProfileMedia(upload);
  expect(await hers.uploadProfileMedia(upload)).toEqual({ id });

  // His discard is not checked by its answer; the save below proves it by accepting the id.
  await his.discardProfileMedia({ ...marco.acting, id });
  const save = (file_asset_ids: string[]) =>
    sara.act('update_worker_profile_core', { patch: { education: [{ file_asset_ids }] } });
  expect(await save([id])).toMatchObject({ ok: true });
  expect(await hers.discardProfileMedia(named)).toEqual({ referenced: true });
  await save([]);
  expect(await hers.discardProfileMedia(named)).toEqual({ discarded: true });
  // After the deletion the same id can no longer be attached.
  expect(await save([id])).toBe(400);
});
