import { beforeEach, describe, expect, it, vi } from 'vitest';
import { errorCode, errorStatus } from './errors.ts';
import {
  also,
  type Checked,
  checkReply,
  count,
  decimal,
  distinct,
  either,
  exact,
  faultOf,
  having,
  ifGiven,
  list,
  mapOf,
  maybe,
  nullable,
  oneOf,
  optional,
  readReply,
  text,
  timestamp,
  uuid,
  whole,
  wholeList,
} from './exact.ts';
import { readingReplyOf } from './refusedReply.ts';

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

describe('a reply', () => {
  const row = having({
    id: text(1),
    note: maybe(text()),
    pay: maybe(decimal),
    at: maybe(timestamp),
  });
  const draft = either(exact({ id: text(), at: timestamp }), having({ id: text(), to: text() }));
  beforeEach(() => {
    vi.spyOn(console, 'warn').mockReturnValue();
  });

  it.each([
    ['odd optional members', row, { id: 'a', note: 7, pay: {}, at: 'ieri' }, { id: 'a' }],
    ['exact numbers', row, { id: 'a', pay: '-12.50' }, { id: 'a', pay: -12.5 }],
    ['a count', having({ likes: maybe(count) }), { likes: '3' }, { likes: 3 }],
    ['text that looks like a number', row, { id: 'a', note: '12' }, { id: 'a', note: '12' }],
    [
      'odd rows',
      list(row),
      [{ id: 'a' }, { id: 7 }, null, { id: 'b' }],
      [{ id: 'a' }, { id: 'b' }],
    ],
    ['odd entries', mapOf(count), { a: 1, b: 'x' }, { a: 1 }],
    ['a row twice', distinct(list(row), ({ id }) => id), [{ id: 'a' }, { id: 'a' }], [{ id: 'a' }]],
    ['the other form', draft, { id: 'a', at: 7, to: 'b' }, { id: 'a', at: 7, to: 'b' }],
    [
      'the first form',
      draft,
      { id: 'a', at: '2026-03-05' },
      { id: 'a', at: '2026-03-05T00:00:00Z' },
    ],
  ])('is read without what does not fit: %s', (_name, rule, reply, value) => {
    const sent = structuredClone(reply);
    expect(readReply<unknown>(rule, reply)).toEqual(value);
    expect(reply).toEqual(sent);
    expect(rule(value)).toBe(true);
  });

  it.each([
    ['a needed member', row, { id: null }, 'id'],
    ['one that must fit if it is there', having({ a: ifGiven(oneOf(1)) }), { a: 2 }, 'a'],
    ['a whole list', wholeList(row), [{ id: 'a', note: 7 }, {}], '1.id (missing)'],
    [
      'a whole list with a row twice',
      distinct(wholeList(text())),
      ['a', 'a'],
      '(the value itself)',
    ],
    ['what is whole', whole(list(row)), [{ id: 'a', note: 7 }], '0.note'],
    ['too few rows', list(text(), 6, 2), ['a', 7], '(the value itself)'],
    [
      'a condition on what is left',
      also(row, (one) => one.note !== undefined),
      { id: 'a', note: 7 },
      '(the value itself)',
    ],
    [
      'a member beside a mended one',
      exact({ a: optional(text()), b: nullable(text()) }),
      { a: 7, b: 7 },
      'b',
    ],
  ])('is refused for %s', (_name, rule, reply, place) => {
    expect(readReply<unknown>(rule, reply)).toBeUndefined();
    expect(faultOf(rule, reply, true)).toBe(place);
  });

  it.each([
    ['2026-03-05T10:00:00.123456+02:00', '2026-03-05T10:00:00.123456+02:00'],
    ['2026-03-05T10:00:00.123456', '2026-03-05T10:00:00.123456Z'],
    ['2026-03-05 10:00:00+00', '2026-03-05T10:00:00+00:00'],
    ['2026-03-05 10:00', '2026-03-05T10:00:00Z'],
    ['2026-02-30T10:00:00', undefined],
    ['5 marzo', undefined],
  ])('has the time %s read as %s', (sent, value) => {
    expect(readReply(timestamp, sent)).toBe(value);
    expect(timestamp(sent)).toBe(sent === value);
  });

  it('that is refused is reported once, by its operation and the place, never by its value', () => {
    const refuse = (read: () => unknown) =>
      expect(() => readingReplyOf('get_thing', read)).toThrow(Error);
    refuse(() => checkReply(having({ rows: wholeList(uuid) }), { rows: ['segreto'] }, 'BAD'));
    refuse(() => {
      throw Object.assign(new Error('segreto'), { code: 'OTHER_THING' });
    });
    refuse(() => {
      throw Object.assign(new Error('no'), { status: 403 });
    });
    expect(vi.mocked(console.warn).mock.calls).toEqual([
      ['Refused reply of get_thing: BAD at rows.0'],
      ['Refused reply of get_thing: OTHER_THING'],
    ]);
  });
});
