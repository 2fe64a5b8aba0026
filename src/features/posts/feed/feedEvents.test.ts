/*
 * Checks on a fresh `createFeedEvents` for each test that repeated events are dropped by scope and
 * id, and that listeners do not depend on one another. `heard` collects what gets through.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createFeedEvents, type FeedEvent, isFeedPatchEvent } from './feedEvents.controller.ts';

const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
const company = { ...scope, contextType: 'company', contextId: 'c1' } as const;
let events: ReturnType<typeof createFeedEvents>;
const heard = vi.fn<(event: FeedEvent) => void>();
const ids = () => heard.mock.calls.map(([{ id }]) => id);

beforeEach(() => {
  heard.mockReset();
  events = createFeedEvents();
  events.subscribe(heard);
});

it('tells an event once for each scope, for as long as fifty others have not followed', () => {
  const publish = (id: string, of: typeof scope | typeof company | null = scope) =>
    events.emit({ type: 'CREATE', id, scope: of });
  publish('a');
  publish('a');
  publish('a', company);
  publish('a', null);
  publish('a', null);
  expect(ids()).toEqual(['a', 'a', 'a']);
  // Three keys are remembered already, so 49 more make 52 and the two oldest fall out of the
  // fifty, among them 'a' of the first scope. It is told again: 3 + 49 + 1 = 53.
  for (let n = 0; n < 49; n += 1) publish(String(n));
  publish('a');
  expect(ids()).toHaveLength(53);
  publish('a');
  expect(ids()).toHaveLength(53);
});

it('names the post and tells everybody, even when one listener fails', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const late = vi.fn<(event: FeedEvent) => void>();
  const leave = events.subscribe(() => {
    throw new Error('broken');
  });
  // Subscribed after the failing listener, so it hears nothing if an error ends the round.
  events.subscribe(late);
  events.emit({ type: 'DELETE', post: { id: 'p1' }, scope });
  events.emit({ type: 'COMPOSER_CLOSE' });
  expect(log).toHaveBeenCalledWith('feedEvents listener error:', expect.any(Error));
  expect(late.mock.calls.map(([event]) => [event.postId, isFeedPatchEvent(event)])).toEqual([
    ['p1', true],
    [null, false],
  ]);
  leave();
  events.emit({ type: 'POST_ADD' });
  // Two events reached the failing listener; the third came after it had left.
  expect(log).toHaveBeenCalledTimes(2);
});
