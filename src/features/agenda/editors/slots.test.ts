/*
 * Checks how a typed list of slots is laid over a newer stored one. The cases share one older
 * list, Monday and Tuesday, and differ in what was typed and what was stored meanwhile.
 */
import { expect, it } from 'vitest';
import type { AvailabilitySlot } from '../adapter/agenda.records.ts';
import { layOverSlots, rowsOf } from './slots.records.ts';

const slot = (day_of_week: number, end_time = '17:00'): AvailabilitySlot => ({
  ...{ day_of_week, end_time, enabled: true, start_time: '09:00' },
  work_mode: 'hybrid',
});
const [monday, tuesday, friday] = [slot(1), slot(2), slot(5)];
const over = rowsOf([monday, tuesday]);
const [first, second] = over as [(typeof over)[0], (typeof over)[0]];
/**
 * Key 2 follows the stored keys 0 and 1, which marks this row as added.
 */
const added = { key: 2, slot: friday };
const remote = { ...monday, work_mode: 'remote' } as const;

// Each case gives its name, the typed rows, the newer slots and the expected result. In "changed
// here" the typed work mode joins the newer end time of 12:00.
it.each([
  ['removed elsewhere', [first, second, added], [tuesday], [tuesday, friday]],
  [
    'changed elsewhere',
    [first, second, added],
    [slot(1, '12:00'), tuesday],
    [slot(1, '12:00'), tuesday, friday],
  ],
  [
    'added in both places',
    [first, second, added],
    [monday, tuesday, friday],
    [monday, tuesday, friday],
  ],
  ['removed here', [second], [monday, tuesday, friday], [tuesday, friday]],
  [
    'changed here',
    [{ key: 0, slot: remote }, second],
    [slot(1, '12:00')],
    [{ ...remote, end_time: '12:00' }],
  ],
  [
    'changed here, removed elsewhere',
    [{ key: 0, slot: remote }, second],
    [tuesday],
    [tuesday, remote],
  ],
  ['removed in both places', [second], [monday], [monday]],
])('lays only what was typed over newer slots: one %s', (_case, typed, fresh, expected) => {
  const rows = layOverSlots(typed, over, rowsOf(fresh));
  expect(rows.map((row) => row.slot)).toEqual(expected);
  // Keys must stay unique, since the editor uses them to tell rows apart.
  expect(new Set(rows.map(({ key }) => key)).size).toBe(rows.length);
});
