/*
 * Keeps the pay periods in one table, from which the type, the options and the two wording tables
 * are derived, so a new row reaches them all. Which periods a path offers is decided apart from
 * the table, in the switch below.
 */
import type { JobConditions } from './modes.records.ts';

/** No path allows `weekly`, but stored jobs may carry it. */
const payPeriods = [
  { value: 'hourly', label: 'Ogni ora', suffix: '/ora', phrase: "all'ora" },
  { value: 'daily', label: 'Ogni giorno', suffix: '/giorno', phrase: 'al giorno' },
  { value: 'weekly', label: 'Ogni settimana', suffix: '/settimana', phrase: 'alla settimana' },
  { value: 'monthly', label: 'Ogni mese', suffix: '/mese', phrase: 'al mese' },
  { value: 'annual', label: 'Ogni anno (RAL)', suffix: '/anno', phrase: "all'anno" },
  {
    value: 'project',
    label: "Per l'intero progetto",
    suffix: 'a progetto',
    phrase: 'per il progetto',
  },
  { value: 'total', label: 'Totale complessivo', suffix: 'totali', phrase: 'complessivi' },
] as const;

export type PayPeriod = (typeof payPeriods)[number]['value'];

/**
 * The cast holds because the keys come from the same rows as PayPeriod. For example, the suffix of
 * `hourly` is "/ora" and its phrase "all'ora".
 */
const column = (name: 'suffix' | 'phrase') =>
  Object.fromEntries(payPeriods.map((row) => [row.value, row[name]])) as Readonly<
    Record<PayPeriod, string>
  >;

export const payPeriodOptions = payPeriods.map(({ value, label }) => ({ value, label }));
export const payPeriodSuffixes = column('suffix');
export const payPeriodPhrases = column('phrase');

/**
 * A path other than the three named cases, even null, gets the widest lists, where only an ongoing
 * engagement adds `monthly`. Null conditions count as none, so `flash` then offers hourly, daily
 * and total.
 */
export function allowedPayPeriods(path: unknown, conditions?: JobConditions | null): PayPeriod[] {
  switch (path) {
    case 'flash':
      return conditions?.arrangement === 'subordinate' ? ['hourly'] : ['hourly', 'daily', 'total'];
    case 'stage':
      return ['monthly'];
    case 'contratto':
      return conditions?.contract_kind === 'intermittent'
        ? ['hourly']
        : ['hourly', 'monthly', 'annual'];
    default:
      return conditions?.engagement === 'ongoing'
        ? ['hourly', 'daily', 'monthly', 'project', 'total']
        : ['hourly', 'daily', 'project', 'total'];
  }
}

/**
 * An unknown path gives `hourly`, which the default case above also allows.
 */
export function defaultPayPeriod(path: unknown): PayPeriod {
  if (path === 'contratto') return 'annual';
  if (path === 'stage') return 'monthly';
  return path === 'freelance' ? 'project' : 'hourly';
}
