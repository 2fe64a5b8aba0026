import { describe, expect, it, vi } from 'vitest';
import { errorCode, errorStatus } from './errors.ts';
import {
  type Checked,
  checkReply,
  count,
  exact,
  faultOf,
  list,
  optional,
  text,
  uuid,
} from './exact.ts';

const post = exact({ id: uuid, title: text(1, 20), likes: count, note: optional(text()) });
const page = exact({ posts: list(post, 2) });
const good: Checked<typeof post> = {
  id: '4b9a1a52-6f0e-4a55-9b0a-0f1f5f6c7d8e',
  title: 'Ciao',
  likes: 3,
};

describe('exact', () => {
  it.each([
    ['fits', { posts: [good] }, ''],
    ['fits with the optional member', { posts: [{ ...good, note: '' }] }, ''],
    ['one member more', { posts: [{ ...good, extra: 1 }] }, 'posts.0.extra (unexpected)'],
    ['one member less', { posts: [{ id: good.id, likes: 1 }] }, 'posts.0.title (missing)'],
    ['wrong type', { posts: [good, { ...good, likes: '3' }] }, 'posts.1.likes'],
    ['an optional member of the wrong type', { posts: [{ ...good, note: null }] }, 'posts.0.note'],
    ['too many', { posts: [good, good, good] }, 'posts'],
    ['not a record', [], '(the value itself)'],
    ['an inherited member', { posts: [Object.create(good)] }, 'posts.0.id (missing)'],
  ])('%s', (_name, value, fault) => {
    expect(page(value)).toBe(fault === '');
    expect(faultOf(page, value)).toBe(fault);
  });

  it('turns a reply that does not fit into the one error of its kind', () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    let error: unknown;
    try {
      checkReply(page, { posts: null }, 'INVALID_PAGE');
    } catch (thrown) {
      error = thrown;
    }
    expect([errorStatus(error), errorCode(error)]).toEqual([503, 'INVALID_PAGE']);
  });
});
