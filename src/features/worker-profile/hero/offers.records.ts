/*
 * Turns a worker's raw preferences, Flash data and availability into short Italian texts and
 * statuses for display. Label tables map stored keys to words, and the functions that list or
 * count labels depend on the order and size of those tables. Numbers pass through one filter that
 * treats missing, unreadable and non-positive input alike, so a fallback phrase appears instead of
 * a zero. Everything is computed from the arguments, with no shared state and no required order of
 * calls.
 */
import { counted, formatNumber } from '#core/display/format.ts';
import type {
  Availability,
  FlashProfile,
  Numeric,
  WorkPreferences,
} from '../page/profile.records.ts';

export const engagementTypeLabels = {
  permanent: 'Tempo indeterminato',
  fixed_term: 'Tempo determinato',
  freelance: 'Freelance',
  project: 'A progetto',
  apprenticeship: 'Apprendistato',
  internship: 'Tirocinio',
} as const;

export const workModeLabels = {
  onsite: 'In presenza',
  hybrid: 'Ibrido',
  remote: 'Da remoto',
} as const;

export const workDayLabels = {
  lun: 'Lun',
  mar: 'Mar',
  mer: 'Mer',
  gio: 'Gio',
  ven: 'Ven',
  sab: 'Sab',
  dom: 'Dom',
} as const;
/**
 * The keys come out in the order they are written above, so this is also the order of the week.
 * The comparisons with 'sab,dom' in preferredDaysText depend on it.
 */
export const workDayOrder = Object.keys(workDayLabels) as (keyof typeof workDayLabels)[];

export const shiftLabels = {
  morning: 'Mattina',
  afternoon: 'Pomeriggio',
  evening: 'Sera',
  night: 'Notte',
  weekend: 'Weekend',
  variable: 'Turni variabili',
} as const;

type Labels = Readonly<Record<string, string>>;
type Keys = readonly string[] | null | undefined;
type Preferences = WorkPreferences | null | undefined;

const notSaid = 'Da indicare';
const toAgree = 'Da concordare';

/**
 * Object.hasOwn keeps out names that a plain lookup would find on the prototype, such as
 * 'toString'. The result follows the order of the keys, not that of the table.
 */
const labelsOf = (keys: Keys, table: Labels) =>
  (keys ?? []).filter((key) => Object.hasOwn(table, key)).map((key) => table[key]!);

/** Zero for whatever is no number above zero. */
function amount(value: Numeric | undefined): number {
  // Number gives NaN for undefined or 'molto' and 0 for null or ''; the test below turns all of
  // them into 0, while '12.5' passes as 12.5.
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? number : 0;
}

function countedOr(none: string, value: Numeric | undefined, one: string, many = one): string {
  const number = amount(value);
  return number ? counted(number, one, many) : none;
}

export const experienceYearsText = (years: Numeric | undefined) =>
  countedOr('Da completare', years, 'anno', 'anni');

export function placeText(zone: string | null | undefined, distance: Numeric | undefined): string {
  const km = amount(distance);
  return `${zone || 'Zona da indicare'}${km ? ` · Distanza max ${formatNumber(km)} km` : ''}`;
}

export function flashTexts(flash: FlashProfile | null | undefined) {
  // Blank categories go before the cut to two, so they take up no place: 'Montaggio', '',
  // 'Pulizie', 'Traslochi' gives 'Montaggio, Pulizie'.
  return {
    activities: flash?.categories?.filter(Boolean).slice(0, 2).join(', ') || notSaid,
    rate: countedOr(toAgree, flash?.hourly_rate, '€/h'),
    notice: countedOr('Immediato', flash?.notice_days, 'giorno', 'giorni'),
    experience: experienceYearsText(flash?.experience_years),
    place: placeText(flash?.location, flash?.max_distance_km),
  };
}

export function labelListText(values: Keys, table: Labels, empty: string, all: string): string {
  // The Set drops repeats before the count is compared with the table: 'project' given twice among
  // all six types would otherwise count 7 and miss the text for all.
  const labels = labelsOf([...new Set(values)], table);
  return labels.length === Object.keys(table).length ? all : labels.join(', ') || empty;
}

export function workModesText(modes: Keys): string {
  const labels = labelsOf(modes, workModeLabels);
  return labels.length === 3 ? 'Tutte le modalità' : labels.join(' · ') || notSaid;
}

export const isRemoteOnly = (modes: Keys) => modes?.filter(Boolean).join() === 'remote';

export function preferredDaysText(preferences: Preferences): string {
  const isChosen = (day: string) => preferences?.preferred_work_days?.includes(day);
  // Filtering the week rather than the stored list sorts the days and drops repeats and unknown
  // keys: 'ven lun lun mer' becomes lun, mer, ven.
  const days = workDayOrder.filter(isChosen);
  const free = workDayOrder.filter((day) => !isChosen(day));
  if (free.length === 0) return 'Tutti i giorni';
  if (free.length === 1) return `Tutti tranne ${workDayLabels[free[0]!]}`;
  // Monday to Friday chosen leaves exactly these two free. With no day chosen all seven are free,
  // no shortcut matches, and the last line falls back to notSaid.
  if (free.join() === 'sab,dom') return 'Lun–Ven';
  if (days.join() === 'sab,dom') return 'Weekend';
  return labelsOf(days, workDayLabels).join(' · ') || notSaid;
}

export function preferredHoursText(preferences: Preferences): string {
  const { from, to } = preferences?.preferred_time_ranges?.find((one) => one.from || one.to) ?? {};
  // Both ends give a span, one end gives 'Dalle' or 'Fino alle', and none gives a falsy value that
  // the filter below removes. With no shifts either, the result is an empty string.
  const hours = from && to ? `${from}–${to}` : from ? `Dalle ${from}` : to && `Fino alle ${to}`;
  const shifts = labelsOf(preferences?.preferred_shifts, shiftLabels);
  return [hours, ...(shifts.length === 6 ? ['Tutti i turni'] : shifts)].filter(Boolean).join(' · ');
}

export function salaryText(preferences: Preferences): string {
  const salary = amount(preferences?.preferred_salary_amount);
  if (!salary) return toAgree;
  return `${formatNumber(salary)} ${preferences?.preferred_salary_period === 'monthly' ? '€/mese' : '€ RAL'}`;
}

export interface OfferStatus {
  text: string;
  active: boolean;
  tone: 'green' | 'violet' | 'grey';
}

export function collaborationStatus(availability: Availability | null | undefined): OfferStatus {
  // An explicit yes to contracts wins even when available_for_opportunities is false. Only an
  // explicit false there gives grey, so null or unknown availability stays violet and active.
  if (availability?.available_contract === true) {
    return { text: 'Aperto a collaborazioni', active: true, tone: 'green' };
  }
  return availability?.available_for_opportunities === false
    ? { text: 'Non disponibile per collaborazioni', active: false, tone: 'grey' }
    : { text: 'Valuta opportunità professionali', active: true, tone: 'violet' };
}

/**
 * Unlike collaborationStatus, this takes anything but an explicit true as not available.
 */
export const flashStatus = (availability: Availability | null | undefined): OfferStatus =>
  availability?.available_for_flash === true
    ? { text: 'Disponibile per lavori Flash', active: true, tone: 'green' }
    : { text: 'Non disponibile per lavori Flash', active: false, tone: 'grey' };
