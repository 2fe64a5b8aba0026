/*
 * Tests the profile reader, the check on a worker's public reply and the parts of the page each
 * viewer gets. The reader tests share a helper that opens an active reader with hand-driven
 * channels, then trigger a hint, a join or a close and look at the snapshot after pending work has
 * run. The other tests vary one valid projection, one change at a time.
 */
import { describe, expect, it, vi } from 'vitest';
import { codeError, createBackendError } from '#core/data/errors.ts';
import type { ContextRole } from '#core/identity/scope.ts';
import { createProfileReader } from '#features/profile/page/profileReader.controller.ts';
import {
  checkWorkerPublicProjection,
  type WorkerPublicProjection,
} from '#features/profile/page/projection.records.ts';
import { allowedParts, type WorkerProfileRuntime } from '#features/profile/page/runtime.records.ts';

/**
 * A timer fires only after the promise callbacks already queued, and those they queue in turn, so
 * awaiting this lets the mocked reads finish.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

describe('the reader', () => {
  // Returns after the first read has settled. The first channel joins only when a test calls join,
  // while the second is ready at once, so the read that follows the joins waits for the test.
  async function openReader() {
    const read = vi.fn(async () => 'first');
    const joining = Promise.withResolvers<void>();
    // These empty functions are replaced in place once the reader subscribes. Tests hold this same
    // object, so their later calls reach the reader's own callbacks.
    const channel = { hint() {}, close(_reason?: unknown) {} };
    const reader = createProfileReader({
      read,
      channels: [
        (hint, { onClose }) => {
          Object.assign(channel, { hint, close: onClose });
          return Object.assign(() => {}, { ready: joining.promise });
        },
        () => Object.assign(() => {}, { ready: Promise.resolve() }),
      ],
    });
    reader.setActive(true);
    await settle();
    return { read, reader, channel, join: joining.resolve, shown: reader.getSnapshot };
  }

  it('reads at once, and once more after the joins without turning commands off', async () => {
    const { read, reader, join, shown } = await openReader();
    expect(shown()).toMatchObject({ data: 'first', isConfirmed: true });
    // Collects each value seen during notifications. A single true proves both that the reader
    // notified and that confirmation never dropped during the second read.
    const confirmed = new Set<boolean>();
    reader.subscribe(() => confirmed.add(shown().isConfirmed));
    join();
    await settle();
    expect(read).toHaveBeenCalledTimes(2);
    expect([...confirmed]).toEqual([true]);
  });

  it('notes hints while parked, and is unconfirmed until it has read them', async () => {
    const { read, reader, channel, shown } = await openReader();
    // Set after the first read, so 'second' can only come from a read made later.
    read.mockResolvedValue('second');
    reader.setActive(false);
    channel.hint();
    channel.hint();
    await settle();
    reader.setActive(true);
    expect(shown()).toMatchObject({ phase: 'ready', data: 'first', isConfirmed: false });
    await settle();
    expect(shown()).toMatchObject({ data: 'second', isConfirmed: true });
    // Two reads in all: the one on opening and one for both hints together.
    expect(read).toHaveBeenCalledTimes(2);
  });

  it.each([
    ['an outage', createBackendError(), 'first'],
    ['a refusal', createBackendError(404), null],
    ['a broken reply', codeError('INVALID_WORKER_PUBLIC_PROJECTION'), null],
  ])('looks again when its channel is ended, and after %s shows %s', async (_what, error, data) => {
    // The join is settled first, so the error set below meets the read caused by the close, not
    // the one caused by joining.
    const { read, channel, join, shown } = await openReader();
    join();
    await settle();
    read.mockRejectedValue(error);
    channel.close(createBackendError());
    await settle();
    expect(shown()).toMatchObject({ data, error, isConfirmed: false });
  });

  it('looks again when its channel is refused: the profile may be gone since the first read', async () => {
    // Unlike the cases above, join is never called here: the channel closes before it was ready.
    const { read, channel, shown } = await openReader();
    read.mockRejectedValue(createBackendError(404));
    channel.close(createBackendError());
    await settle();
    expect(shown().data).toBe(null);
  });
});

const projection: WorkerPublicProjection = {
  ok: true,
  publicView: true,
  isOwner: false,
  viewMode: 'authenticated_visitor',
  profile: { id: 'sara' },
  sections: {},
  sectionAccess: { technical_skills: true, posts: true, spotify: true },
  availability: {},
  viewerRelationship: { available: true, is_self: false, connection_status: 'accepted' },
};

it.each([
  ['another worker', { profile: { id: 'luca' } }],
  ['another kind of reader', { viewMode: 'anonymous_visitor' }],
  ['the owner’s own view', { isOwner: true }],
  ['no grants', { sectionAccess: null }],
])('refuses a reply with %s', (_what, change) => {
  // The reply must be for 'sara' and for a signed-in reader. The unchanged projection meets both,
  // so each row fails through its own change alone.
  expect(() => checkWorkerPublicProjection({ ...projection, ...change }, 'sara', false)).toThrow(
    'INVALID_WORKER_PUBLIC_PROJECTION',
  );
});

it('gives each viewer their parts of the page', () => {
  // The parts are never rendered here, so one stub can stand for them all.
  const part = () => null;
  const parts = { posts: part, stories: part, endorsementsDialog: part, practicalTest: part };
  function partsOf(role: ContextRole, change: Partial<WorkerPublicProjection> = {}) {
    const context_type = role === 'owner' ? 'worker' : 'company';
    const scope = { isReady: true, context_type, context_id: 'me', role };
    const runtime = { scope, parts } as unknown as WorkerProfileRuntime;
    const allowed = Object.entries(allowedParts(runtime, { ...projection, ...change }));
    // Joins the allowed names in the order of the object's entries, so the toBe checks below fix
    // that order as well as the names.
    return allowed.flatMap(([name, isAllowed]) => (isAllowed ? name : [])).join(' ');
  }
  expect(partsOf('recruiter')).toBe(
    'visitorActions posts stories music proposals confirmSkills practicalTest',
  );
  expect(partsOf('viewer')).not.toMatch(/proposals|practicalTest/);
  expect(partsOf('owner', { previewAsVisitor: true })).toBe('posts music');
  expect(partsOf('owner', { viewMode: 'anonymous_visitor' })).toBe('');
});
