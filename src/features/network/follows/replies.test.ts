/*
 * Checks how the network calls read replies, without sending anything. The first test runs over a
 * table and pins down exactly which members each reading demands; the other two cover the end of
 * paging, concealed names and the forms a confirmed change may take. The fixtures at the top are
 * shared and get spread into each reply, so changing one alters several cases.
 */
import { expect, it, vi } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { networkListCalls } from '../connections/networkList.records.ts';
import { followCalls, nextCursorOf } from './follows.records.ts';

/**
 * Merged so that the table can pick a call from either group by its name.
 */
const calls = { ...networkListCalls, ...followCalls };
const company = { context_type: 'company', context_id: 'c1' } as const;
/**
 * Names the context in nested form only; context_type and context_id are absent, which the
 * readings accept.
 */
const answer = { success: true, context: { type: 'company', id: 'c1' } };
const sara = { context_type: 'worker', id: 'w1', name: 'Sara Conti', is_private: false };
const pagination = { has_more: true, next_cursor: 'next' };
const row = { radar_id: 'r1', target: sara };
const request = { radar_id: 'r2', role: 'responder', status: 'pending' };

// The last column lists the demanded members as paths split by spaces. What the reply holds beyond
// it must not be demanded: counts is in the first reply but not in its list. The Radar cases name
// context.type and context.id but not context, since isAbout passes a reply without any context.
it.each<[keyof typeof calls, object, object, string]>([
  [
    'getContextNetwork',
    { view: 'received' },
    {
      ...{ ...answer, view: 'received', counts: { pending_incoming: 2, accepted: 3 } },
      ...{ counts_exact: { pending_incoming: true, accepted: true }, items: [row], pagination },
    },
    'success context context.type context.id view',
  ],
  [
    'getRadarNetwork',
    { view: 'talents' },
    { ...answer, view: 'talents', talent_radar: [row], pagination },
    'success context.type context.id view talent_radar pagination.next_cursor',
  ],
  [
    'manageRadarVisibility',
    { action: 'list', view: 'inbound' },
    {
      ...{ ...answer, view: 'inbound', pagination, requests: [request] },
      private_entries: [{ radar_id: 'r3', request_status: 'pending' }],
    },
    'success context.type context.id view pagination.next_cursor requests private_entries',
  ],
])('%s: demands no more than it needs', (name, command, reply, members) => {
  // The table's rows have different call types, so the name no longer tells which one this is.
  const call = calls[name] as Call<object, unknown>;
  const demanded = demandedOf(call, { ...company, ...command }, reply);
  // Sorted on both sides because order is irrelevant. Equality makes the test fail for a new
  // demand as well as for a dropped one.
  expect(demanded.toSorted()).toEqual(members.split(' ').toSorted());
});

it('ends the Radar where no cursor is given, and conceals whom an odd mark may conceal', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Members of change override the good reply, so an empty object reads it as it is, without
  // pagination.
  const read = (change: object) =>
    followCalls.getRadarNetwork.read(
      { ...answer, view: 'talents', talent_radar: [row], ...change },
      { ...company, view: 'talents' },
    );
  expect(read({})).toMatchObject({ rows: [{ identity: sara }], next_cursor: null });
  // Neither true nor false. The row has to survive while its name goes, and the sound row beside
  // it must keep its own.
  const odd = { ...row, target: { ...sara, is_private: 'yes' } };
  expect(read({ talent_radar: [odd, row] }).rows.map(({ identity }) => identity.name)).toEqual([
    undefined,
    'Sara Conti',
  ]);
  // A leftover cursor does not count once has_more is false.
  expect(nextCursorOf({ pagination: { has_more: false, next_cursor: 'old' } })).toBeNull();
});

it('takes any yes to a change of the Radar, and no contradiction', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const target = { target_context_type: 'worker', target_context_id: 'w1' } as const;
  // A refused reply makes read throw; turning that into false gives one comparable value per
  // reply.
  const isDone = (reply: object) => {
    try {
      return Boolean(followCalls.manageFollowRadar.read(reply, { action: 'remove', ...target }));
    } catch {
      return false;
    }
  };
  const yes = [{ success: true }, { ok: true }, { is_in_radar: false }];
  // In order: says nothing, says no, and says done while the profile is still in the Radar after a
  // remove.
  const no = [{}, { success: false }, { success: true, is_in_radar: true }];
  expect([...yes, ...no].map(isDone)).toEqual([true, true, true, false, false, false]);
});
