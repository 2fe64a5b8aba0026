/*
 * Covers the two picture functions without a backend: how a draft gets its id, and which values
 * are refused as a comment's image.
 */
import { expect, it } from 'vitest';
import { checkCommentImage, createPostMediaDraft } from './postCommands.records.ts';
import { idOf } from './replies.fixtures.ts';

const picture = new Blob(['x'], { type: 'image/jpeg' });

it('a chosen picture keeps the id under which it is stored', () => {
  expect(createPostMediaDraft(picture, idOf(1))).toEqual({ file: picture, request_id: idOf(1) });
  const ids = [createPostMediaDraft(picture), createPostMediaDraft(picture)];
  // The default id is made anew on each call, so choosing the same blob twice gives two separate
  // drafts.
  expect(ids[0]!.request_id).not.toBe(ids[1]!.request_id);
  const invalid = expect.objectContaining({ code: 'POST_MEDIA_DRAFT_INVALID' });
  expect(() => createPostMediaDraft(picture, 'first')).toThrow(invalid);
});

it('a comment takes no empty picture and no other file', () => {
  expect(checkCommentImage(picture)).toBe(picture);
  const invalid = expect.objectContaining({ code: 'INVALID_COMMENT_IMAGE' });
  // Each value fails a different check: no bytes, no accepted type, not a Blob.
  for (const file of [new Blob([], { type: 'image/png' }), new Blob(['x']), 'x']) {
    expect(() => checkCommentImage(file)).toThrow(invalid);
  }
});
