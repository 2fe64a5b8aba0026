/*
 * Checks the rules a draft's value must obey: when two values count as the same, how one is
 * frozen, when a draft is worth keeping, who may write posts and to whom a draft belongs. The
 * cases are tables of plain inputs fed straight to the record functions, so no component or store
 * takes part. They share only one Blob, whose identity matters in the comparisons.
 */
import { describe, expect, it } from 'vitest';
import type { ContextRole, ContextType } from '#core/identity/scope.ts';
import { freezeDraftValue, sameDraftValue } from './draftValues.records.ts';
import {
  canAuthorPosts,
  draftOwnerKey,
  draftHasContent,
  emptyDraftMetadata,
  emptyDraftSnapshot,
} from './postDraft.records.ts';

/**
 * Files are compared by identity: this Blob equals itself, while a second one with the same
 * content counts as another value.
 */
const file = new Blob(['x']);

describe('values of a draft', () => {
  // Key order is ignored and NaN equals NaN, but array order counts, and a key holding undefined
  // differs from a key that is absent.
  it.each<[unknown, unknown, boolean]>([
    [{ a: [1, { b: file }], c: NaN }, { c: NaN, a: [1, { b: file }] }, true],
    [{ a: 1 }, { a: 1, b: undefined }, false],
    [{ a: undefined }, { b: undefined }, false],
    [[1, 2], [2, 1], false],
    [file, new Blob(['x']), false],
    [[], {}, false],
    [null, {}, false],
  ])('%# are the same: %s', (one, other, same) => {
    expect(sameDraftValue(one, other)).toBe(same);
  });

  it('are frozen as copies, with their files as they are', () => {
    const given = { images: [{ file }], at: new Date(0) };
    const kept = freezeDraftValue(given);
    // Emptying the caller's array after the freeze shows that the kept array is a copy; with a
    // shared array, images[0] would be gone.
    given.images.pop();
    expect(kept.images[0]!.file).toBe(file);
    expect(Object.isFrozen(kept.images) && Object.isFrozen(kept.images[0])).toBe(true);
    expect([Object.isFrozen(file), Object.isFrozen(kept.at)]).toEqual([false, false]);
  });
});

// White space alone is no content in the text, yet a single space in a poll option is enough to
// keep the draft.
it.each([
  ['nothing', {}, false],
  ['white space', { content: ' \n' }, false],
  ['a picture', { images: [{ file }] }, true],
  ['an option of one space', { metadata: { pollOptions: ['', ' '] } }, true],
  ['a confirmed poll', { metadata: { pollConfirmed: true } }, true],
  ['a draft found on the device', { durableSummary: {} }, true],
])('a draft of %s is worth keeping: %s', (_what, change, worth) => {
  const { content, images } = emptyDraftSnapshot;
  const metadata = emptyDraftMetadata();
  const empty = { content, images, metadata, command: null, durableSummary: null };
  expect(draftHasContent({ ...empty, ...change })).toBe(worth);
});

it.each<[ContextType, ContextRole, boolean]>([
  ['worker', 'owner', true],
  ['worker', 'admin', false],
  ['company', 'recruiter', true],
  ['company', 'viewer', false],
])('in a %s context, its %s writes posts: %s', (context_type, role, may) => {
  expect(canAuthorPosts({ context_type, role })).toBe(may);
});

it('a draft belongs to the context in which it was begun, in whatever role', () => {
  // The version has 64 characters; slice(1) leaves 63, and the key becomes null, just as it does
  // when the scope is not ready.
  const version = 'A'.repeat(64);
  const scope = { isReady: true, context_id: 'w1', authority_version: version } as const;
  const owner = { ...scope, context_type: 'worker', role: 'owner' } as const;
  expect(draftOwnerKey(owner)).toBe(JSON.stringify(['worker', 'w1']));
  expect(draftOwnerKey({ ...owner, authority_version: version.slice(1) })).toBeNull();
  expect(draftOwnerKey({ ...owner, isReady: false })).toBeNull();
});
