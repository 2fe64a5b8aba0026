/*
 * Holds the rules for the six editable lists, with no React in them: what a new item contains,
 * when it may be saved, and how stored values become what the form shows. A list passes through
 * `normalizeStructuredSection` on its way into the form, through `validateStructuredSection`
 * before a save and through `listPatch` on its way out. The rest are small helpers for months,
 * levels and files that are chosen but not yet stored.
 */
import { plain } from '#core/data/plain.ts';
import type {
  CertificationItem,
  EducationItem,
  ExperienceItem,
  LanguageItem,
  PortfolioItem,
  SkillItem,
} from '#features/worker-profile/page/profile.records.ts';
import type { EditableSection } from '#features/worker-profile/sections/sections.records.ts';
import type { EditorProfile, ProfilePatch } from '../adapter/editorProfile.records.ts';

/** An item of any of the six lists: each list uses some of these members. */
export type Item = SkillItem &
  LanguageItem &
  ExperienceItem &
  EducationItem &
  CertificationItem &
  PortfolioItem;

export const maxDocuments = 10;
export const skillLevels = ['base', 'intermedio', 'avanzato', 'esperto'];
export const languageLevels = ['base', 'intermedio', 'avanzato', 'madrelingua'];

/** An item holds the label; older ones, like the profile's own level, hold the code. */
const educationLevelCodes = new Map([
  ['licenza_media', 'Licenza media'],
  ['qualifica_professionale', 'Qualifica professionale'],
  ['diploma', 'Diploma'],
  ['its_ifts', 'ITS / IFTS'],
  ['laurea_triennale', 'Laurea triennale'],
  ['laurea_magistrale', 'Laurea magistrale'],
  ['laurea_ciclo_unico', 'Laurea a ciclo unico'],
  ['master', 'Master'],
  ['dottorato', 'Dottorato'],
]);
/**
 * Keeps the order in which the map lists its entries, so reordering the map reorders the select.
 */
export const educationLevels = [...educationLevelCodes.values()];

/**
 * Tries the value as a code, then as a label, and otherwise returns it trimmed, so a level outside
 * the table survives. `LAUREA_TRIENNALE` is found as a code and "its / ifts" as a label; both come
 * out as the label. Null gives an empty string.
 */
export function normalizeEducationLevel(value: string | null | undefined): string {
  const level = (value ?? '').trim();
  const wanted = plain(level);
  return (
    educationLevelCodes.get(wanted.replaceAll(' ', '_')) ??
    educationLevels.find((label) => plain(label) === wanted) ??
    level
  );
}

/**
 * "2022-05-14" gives "2022-05"; a bare "2019", words or null give an empty string. Only the shape
 * is checked, so "2019-13" passes. The fixed width is what lets `isEarlier` compare months as
 * plain strings.
 */
export const toYearMonth = (date: string | null | undefined) =>
  /^\d{4}-\d{2}/.exec(date ?? '')?.[0] ?? '';

/** Of two months. What was stored as a year or in words is never earlier. */
export const isEarlier = (month: string | null | undefined, than: string | null | undefined) =>
  toYearMonth(month) !== '' && toYearMonth(month) < toYearMonth(than);

/** Where the browser has no month field, people write 03/2019. */
export const monthFromTyped = (typed: string) =>
  typed.replace(
    /^(0?[1-9]|1[0-2])[/.-](\d{4})$/,
    (_, month: string, year: string) => `${year}-${month.padStart(2, '0')}`,
  );

/**
 * Puts `first` in front without repeating it: "b" with `['a', 'b']` gives `['b', 'a']`. An empty
 * `first` is dropped.
 */
export const uniqueWithFirst = (first: string, options: readonly string[]) =>
  [...new Set([first, ...options])].filter(Boolean);

/**
 * The random part tells apart two items made in the same millisecond; `slice(2, 8)` skips the
 * leading "0.".
 */
export const makeLocalId = (prefix: string) =>
  `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;

interface ListRules {
  prefix: string;
  blank: Item;
  isComplete(item: Item): boolean;
  incomplete: string;
}

/**
 * Text of nothing but spaces counts as empty.
 */
const has = (text: string | null | undefined) => Boolean(text?.trim());
const period = { start_date: '', end_date: '', current: false };
/**
 * This array is shared by every blank that spreads it, as the copies are shallow. Changes must put
 * a new `file_urls` in place and never push into the old one.
 */
const documents = { file_url: '', file_urls: [] };

const structuredSections: Readonly<Record<EditableSection, ListRules>> = {
  technical_skills: {
    prefix: 'skill',
    blank: { name: '', category: '', level: 'intermedio', years_experience: '' },
    isComplete: ({ name }) => has(name),
    incomplete: 'Inserisci il nome di ogni competenza.',
  },
  languages: {
    prefix: 'language',
    blank: { name: '', level: 'intermedio' },
    isComplete: ({ name }) => has(name),
    incomplete: 'Inserisci il nome di ogni lingua.',
  },
  work_experiences: {
    prefix: 'experience',
    blank: { title: '', company: '', location: '', description: '', ...period },
    isComplete: ({ title, company }) => has(title) && has(company),
    incomplete: 'Ogni esperienza deve avere ruolo e azienda.',
  },
  education: {
    prefix: 'education',
    blank: { level: '', title: '', school: '', location: '', grade: '', ...period, ...documents },
    // Either one is enough, unlike work experiences, which need both of theirs. A level alone does
    // not make the item complete.
    isComplete: ({ title, school }) => has(title) || has(school),
    incomplete: 'Ogni percorso formativo deve avere un titolo o un istituto.',
  },
  certifications: {
    prefix: 'certification',
    blank: {
      title: '',
      issuer: '',
      date: '',
      expiry_date: '',
      credential_id: '',
      verified: false,
      ...documents,
    },
    isComplete: ({ title }) => has(title),
    incomplete: 'Inserisci il titolo di ogni certificazione.',
  },
  portfolio_items: {
    prefix: 'portfolio',
    blank: { title: '', description: '', image_url: '', date: '', ...documents },
    isComplete: ({ title }) => has(title),
    incomplete: 'Inserisci il titolo di ogni progetto.',
  },
};

export function blankStructuredItem(list: EditableSection): Item {
  const { prefix, blank } = structuredSections[list];
  return { id: makeLocalId(prefix), ...blank };
}

/**
 * `blob:` addresses point to a file held by the running page and mean nothing once that page is
 * gone.
 */
const isChosen = (address: string | null | undefined) => address?.startsWith('blob:');

/** The same change of an item, with only the files that are stored. */
export function withoutChosenFiles(change: Item): Item {
  // A newly chosen image drops out together with its `image_asset_id: null`, because clearing the
  // id alone would lose the stored image as well. `{ image_url: 'blob:x', image_asset_id: null }`
  // becomes `{}`, while a removal, with an empty address, passes whole.
  const { image_url, image_asset_id: _ofOldImage, ...others } = change;
  const { file_urls } = others;
  return {
    ...(isChosen(image_url) ? others : change),
    ...(file_urls && { file_urls: file_urls.filter((address) => !isChosen(address)) }),
  };
}

/** Why the list cannot be saved; null when it can. */
export function validateStructuredSection(list: EditableSection, items: readonly Item[]) {
  // An empty list is valid, so the last item can be removed and the list saved.
  const { isComplete, incomplete } = structuredSections[list];
  return items.every(isComplete) ? null : incomplete;
}

/** A list of the profile as its form shows it. */
export function normalizeStructuredSection(
  profile: Pick<EditorProfile, EditableSection>,
  list: EditableSection,
): readonly Item[] {
  // Anything but an array is shown as an empty list.
  const items: readonly Item[] = Array.isArray(profile[list]) ? profile[list] : [];
  if (list !== 'education') return items;
  // Makes a new array on each call, whereas the other lists keep the profile's own; a caller that
  // needs a steady reference has to memoize.
  return items.map((item) => ({ ...item, level: normalizeEducationLevel(item.level) }));
}

/** Level and sectors travel with the schools, as they were read last. */
export function listPatch(
  { education_level, categories = [] }: Pick<EditorProfile, 'education_level' | 'categories'>,
  list: EditableSection,
  items: readonly Item[],
): ProfilePatch {
  if (list !== 'education') return { [list]: items };
  return { education: items, education_level: education_level || null, categories };
}
