/*
 * Runs the editing service on an adapter held in memory and checks what is uploaded and sent after
 * failures, refusals, audience changes and comments. `open` gives each test its own adapter, whose
 * upload and status calls share one set of request ids: an image is ready only once its upload was
 * stored. Tests queue single failures in front of this behaviour to play lost replies and
 * refusals.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { createPostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { createPostEditing } from './postEditing.adapter.ts';

const scope = { context_type: 'worker', context_id: 'w1', expected_account_id: 'me' } as const;
/**
 * A function, since each image needs a draft with its own `request_id`; a shared one would give
 * equal ids, which are refused as duplicates.
 */
const photo = () => createPostMediaDraft(new Blob(['x'], { type: 'image/jpeg' }));
const post = { ...scope, request_id: idOf(1), content: 'Ciao', privacy: 'public' } as const;
const edit = { ...scope, post_id: idOf(2), expected_revision: 3, privacy: 'private' } as const;

/** A server that keeps an upload under its request id. */
function open() {
  const stored = new Set<string>();
  const store = async ({ request_id }: { request_id: string }) => {
    stored.add(request_id);
    return { item: { id: request_id } };
  };
  const posts = {
    savePostMedia: vi.fn(store),
    getPostMediaStatus: vi.fn(async ({ request_id }: { request_id: string }) => {
      // 404 is the one failure the uploader reads as "not there yet"; another status would end the
      // upload before it began.
      if (!stored.has(request_id)) throw createBackendError(404);
      return { file_state: 'ready', item: { id: request_id } };
    }),
    createPostWithMedia: vi.fn(),
    updatePostWithMedia: vi.fn(),
    createPostComment: vi.fn(),
    getPostMentionCapabilities: vi.fn().mockRejectedValue(createBackendError(404)),
    getPostMediaDraftUrl: vi.fn(),
    deletePostMedia: vi.fn(),
    deletePost: vi.fn(),
  };
  return { posts, store, workflow: createPostEditing(posts as never) };
}

it('a retry uploads only the images that did not arrive', async () => {
  const { posts, store, workflow } = open();
  const images = [photo(), photo(), photo()];
  // The first image is stored, the second is lost on the way without a status, and the third is
  // not tried. The status call then finds no second image, hence the uncertain outcome.
  posts.savePostMedia.mockImplementationOnce(store).mockRejectedValueOnce(new TypeError('lost'));
  const beforeSend = vi.fn(async () => {});
  await expect(workflow.create({ ...post, images }, { beforeSend })).rejects.toMatchObject({
    code: 'POST_MEDIA_UPLOAD_UNCERTAIN',
  });
  expect(beforeSend).not.toHaveBeenCalled();
  await workflow.create({ ...post, images }, { beforeSend });
  expect(beforeSend).toHaveBeenCalledOnce();
  // Two uploads in the first round, stored and lost, and two in the second for the second and
  // third image. The first image is found by its status.
  expect(posts.savePostMedia).toHaveBeenCalledTimes(4);
  expect(posts.createPostWithMedia.mock.calls.map(([sent]) => sent)).toEqual([
    { ...post, media_ids: images.map(({ request_id }) => request_id) },
  ]);
});

it('an upload whose reply was lost is found, and a refused one is not looked for', async () => {
  const { posts, store, workflow } = open();
  // Stores the image and then fails, as when the server did its work but the reply was lost.
  posts.savePostMedia.mockImplementationOnce(async (command) => {
    await store(command);
    throw createBackendError(500);
  });
  await workflow.create({ ...post, images: [photo()] });
  // Drops the two questions of the first post, one before its upload and one after, so that the
  // count below belongs to the second post alone.
  posts.getPostMediaStatus.mockClear();
  posts.savePostMedia.mockRejectedValueOnce(createBackendError(413));
  await expect(workflow.create({ ...post, images: [photo()] })).rejects.toMatchObject({
    status: 413,
  });
  // The one question comes before the upload. After a 413 the outcome is known, so there is no
  // second.
  expect(posts.getPostMediaStatus).toHaveBeenCalledOnce();
});

// The equal ids belong to stored images and need no upload, and nine photos are one above the
// limit. The mention case carries a photo to show that the refused mention, from a lookup that
// answers 404, comes first.
it.each([
  ['POST_REQUEST_ID_REQUIRED', { request_id: 'x' }],
  ['INVALID_POST_MEDIA', { images: [{ id: idOf(5) }, { id: idOf(5) }] }],
  ['INVALID_POST_MEDIA', { images: Array.from({ length: 9 }, photo) }],
  ['POST_MEDIA_DRAFT_INVALID', { images: [{}] }],
  [
    'POST_MENTIONS_NOT_AVAILABLE',
    {
      content: '@sara',
      images: [photo()],
      mentions: [{ context_type: 'worker' as const, context_id: 's', alias: 'sara' }],
    },
  ],
])('%s costs no upload and creates nothing', async (code, change) => {
  const { posts, workflow } = open();
  await expect(workflow.create({ ...post, ...change })).rejects.toMatchObject({ code });
  expect(posts.savePostMedia).not.toHaveBeenCalled();
  expect(posts.createPostWithMedia).not.toHaveBeenCalled();
});

it('a change of audience leaves the images alone, and a full edit names them all', async () => {
  const { posts, workflow } = open();
  await workflow.update({ ...edit, images: [] }, { audienceOnly: true });
  await workflow.update({ ...edit, images: [] });
  const sent = posts.updatePostWithMedia.mock.calls.map(([command]) => command);
  // The first command goes out without `media_ids`, the second with an empty list: absent leaves
  // the images alone, empty names none.
  expect(sent).toEqual([edit, { ...edit, media_ids: [] }]);
  // An empty text is still a named field, so it does not pass as a mere change of audience.
  await expect(
    workflow.update({ ...edit, content: '' }, { audienceOnly: true }),
  ).rejects.toMatchObject({
    code: 'POST_AUDIENCE_PATCH_REQUIRED',
  });
});

// Each of these emoji takes two UTF-16 units, so 4000 of them have a `length` of 8000. They pass
// because characters are counted, and one more is too many.
it.each([
  [' ', photo(), true],
  [' ', null, false],
  ['🙂'.repeat(4000), null, true],
  ['🙂'.repeat(4001), null, false],
])('comment %#', async (content, image, isSent) => {
  const { posts, workflow } = open();
  const comment = { ...scope, client_id: idOf(1), post_id: idOf(2), content, image };
  // A refusal is swallowed here, because the number of comments sent decides the case.
  await workflow.createComment(comment).catch(() => {});
  expect(posts.createPostComment).toHaveBeenCalledTimes(isSent ? 1 : 0);
});
