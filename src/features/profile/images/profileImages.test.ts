/*
 * Checks what the image adapter sends and what it refuses, for a company. The fake client records
 * each request and gives the same reply to all, so the tests look at `sent` as much as at the
 * results.
 */
import { expect, it } from 'vitest';
import { fakeClient } from '#backend/caller.fixtures.ts';
import { createProfileImagesAdapter } from './profileImages.adapter.ts';

/**
 * The blanks around `c1` are deliberate: the body expected below holds the trimmed id.
 */
const logo = { context_type: 'company', context_id: ' c1 ', id: 'asset' } as const;
const open = () => {
  const page = fakeClient(() => ({
    data: { success: true, signed_url: 'https://x/1', mime_type: 'image/png' },
  }));
  return { ...page, images: createProfileImagesAdapter(page.client, 'company') };
};

it('asks for a visitor with who looks on, and without a session for anybody', async () => {
  const { images, sent } = open();
  const viewer = { viewer_context_type: 'worker', viewer_context_id: 'w' } as const;
  await images.getProfileImageUrl({ ...logo, ...viewer, expected_account_id: 'me' });
  await images.getAnonymousProfileImageUrl(logo);
  const body = {
    context_type: 'company',
    context_id: 'c1',
    action: 'get_profile_url',
    id: 'asset',
  };
  // The order matters, signed-in request first. The public one must carry no authorization, even
  // though the client has a session.
  expect(sent).toMatchObject([
    { name: 'company-profile-assets', body: { ...body, ...viewer }, authorization: 'Bearer token' },
    { name: 'company-profile-assets/public', body, authorization: undefined },
  ]);
});

it('gives owners the address of an asset, or the plain web address of old records', async () => {
  const { images, sent } = open();
  const media = { url: 'https://x/1', mimeType: 'image/png' };
  expect(await images.resolveProfileMedia(logo)).toEqual(media);
  expect(sent[0]?.body).toMatchObject({ action: 'get_url', id: 'asset' });
  // The scheme in capitals is accepted, and the address comes back unchanged, without a
  // `mimeType`.
  const old = { ...logo, id: null, url: 'HTTPS://old.example/a.png' };
  expect(await images.resolveProfileMedia(old)).toEqual({ url: old.url });
  const local = { ...old, url: 'blob:https://here/1' };
  await expect(images.resolveProfileMedia(local)).rejects.toMatchObject({ status: 400 });
  // Only the asset needed the backend; the old address and the refused local one were settled
  // without it.
  expect(sent).toHaveLength(1);
});

it('sends nothing for another account, another kind of profile or none', async () => {
  const { images, sent } = open();
  // Each change spoils one thing in a valid request. The last id has 121 characters, one above the
  // limit.
  for (const [change, code] of [
    [{ expected_account_id: 'another' }, 'ACCOUNT_CHANGED'],
    [{ context_type: 'worker' }, 'INVALID_COMPANY_CONTEXT'],
    [{ context_id: ' ' }, 'INVALID_COMPANY_CONTEXT'],
    [{ context_id: 'c'.repeat(121) }, 'INVALID_COMPANY_CONTEXT'],
  ] as const) {
    await expect(images.getProfileImageUrl({ ...logo, ...change })).rejects.toMatchObject({ code });
  }
  // Checked after the loop, so that it covers all four refusals: they must come before the
  // request, not from its reply.
  expect(sent).toEqual([]);
});
