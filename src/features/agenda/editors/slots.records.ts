import { reflects } from '#core/data/reflects.ts';
import type { AvailabilitySlot } from '../adapter/agenda.records.ts';

export interface SlotRow {
  /** Of a stored slot its place in the list; the added ones count on. */
  key: number;
  slot: AvailabilitySlot;
}

export const rowsOf = (slots: readonly AvailabilitySlot[]): SlotRow[] =>
  slots.map((slot, key) => ({ key, slot }));

const isSameDay = (one: AvailabilitySlot, other: AvailabilitySlot) =>
  one.day_of_week === other.day_of_week;

/** Slots have no ids: equal ones belong together, then those of the same day. */
function counterpartsOf(over: SlotRow[], fresh: SlotRow[]): Map<SlotRow, SlotRow> {
  const found = new Map<SlotRow, SlotRow>();
  for (const belongs of [reflects, isSameDay]) {
    for (const row of fresh.filter((one) => !found.has(one))) {
      const taken = new Set(found.values());
      const old = over.find((one) => !taken.has(one) && belongs(one.slot, row.slot));
      if (old) found.set(row, old);
    }
  }
  return found;
}

const changesOf = (typed: AvailabilitySlot, over: AvailabilitySlot): Partial<AvailabilitySlot> =>
  Object.fromEntries(
    Object.entries(typed).filter(([name, value]) => value !== over[name as keyof AvailabilitySlot]),
  );

/** What was typed over older slots, laid over newer ones: untouched slots follow the record. */
export function layOverSlots(typed: SlotRow[], over: SlotRow[], fresh: SlotRow[]): SlotRow[] {
  const counterparts = counterpartsOf(over, fresh);
  const typedOver = (old: SlotRow) => typed.find(({ key }) => key === old.key);
  const kept = fresh.flatMap((row) => {
    const old = counterparts.get(row);
    const mine = old && typedOver(old);
    if (!old) return [row];
    return mine ? [{ ...row, slot: { ...row.slot, ...changesOf(mine.slot, old.slot) } }] : [];
  });
  const found = new Set([...counterparts.values()].map(({ key }) => key));
  const added = typed.filter(({ key, slot }) => {
    const old = over.find((one) => one.key === key);
    const isMine = !old || (!found.has(key) && !reflects(old.slot, slot));
    return isMine && !kept.some((row) => reflects(row.slot, slot));
  });
  const rows = [...kept, ...added.map(({ slot }, index) => ({ key: fresh.length + index, slot }))];
  return rows.length > 0 ? rows : fresh;
}
