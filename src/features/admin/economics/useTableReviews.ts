import { useState } from 'react';
import type { EconomicTableBatch } from './batch.records.ts';
import { levelsText } from './levels.records.ts';

export interface TableReview {
  levels: string;
  notes: string;
  confirmation: string;
  acknowledged: boolean;
}

const blank = { notes: '', confirmation: '', acknowledged: false };

/** What was typed about each table. It stays with its table while others are opened. */
export function useTableReviews() {
  const [typed, setTyped] = useState<Readonly<Record<string, Partial<TableReview>>>>({});
  const change = (key: string, some: Partial<TableReview>) =>
    setTyped((all) => ({ ...all, [key]: { ...all[key], ...some } }));
  const of = ({ batch_key, levels }: EconomicTableBatch): TableReview => {
    const { levels: corrected = levelsText(levels), ...rest } = typed[batch_key] ?? {};
    return { ...blank, ...rest, levels: corrected };
  };
  return {
    of,
    change,
    /** What was ticked held for the table as it was read before. */
    recheck: (key: string) => change(key, { confirmation: '', acknowledged: false }),
    forget: (key: string) => setTyped((all) => ({ ...all, [key]: {} })),
    hasCorrections: (table: EconomicTableBatch | null) =>
      table !== null && of(table).levels !== levelsText(table.levels),
    areUnsaved: Object.values(typed).some(({ levels, notes }) => levels?.trim() || notes?.trim()),
  };
}
