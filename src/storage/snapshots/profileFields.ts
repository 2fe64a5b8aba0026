/*
 * Reduces a live profile to what may be saved, by naming what is kept; any other member falls
 * away. Each field name is paired with a `Keep` function, and `pick` applies these pairs to the
 * profile and to each row of its sections. Limits on text length and row count bound the size.
 */
import { isPlainDataObject, isRecord, isUuidString, type PlainRecord } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { cutText } from './fields.ts';
import type { OwnerProfileSnapshot, PlainValue, ProfileRow } from './screens.records.ts';

/**
 * Returns the value to save, or `undefined` to leave the field out.
 */
type Keep = (value: unknown) => PlainValue | undefined;

const plain =
  (max: number): Keep =>
  (value) => {
    // `cutText` gives an empty string for numbers and booleans as well as for refused text, so
    // those are tried next.
    const text = cutText(value, max);
    // Blank text is left out, but kept text is not trimmed.
    if (text.trim()) return text;
    return Number.isFinite(value) || typeof value === 'boolean' ? (value as PlainValue) : undefined;
  };
const text = plain(3000);
const picture: Keep = (value) => (isUuidString(value) ? value : undefined);
const labels: readonly unknown[] = ['Lavoratore', 'Freelance', 'Libero professionista'];
/**
 * Must match an entry exactly, including case; any other label is left out.
 */
const label: Keep = (value) => (labels.includes(value) ? (value as string) : undefined);

/**
 * Field names are separated by exactly one space; a second space would produce a field with an
 * empty name.
 */
const all = (names: string, keep: Keep) =>
  names.split(' ').map((name): [string, Keep] => [name, keep]);

const profileFields: Record<ContextType, [string, Keep][]> = {
  worker: [
    ...all('id full_name alias bio description job_title profession education_level', text),
    ...all('profile_image_asset_id cover_asset_id cover_image_asset_id', picture),
    ['professional_label', label],
  ],
  company: [
    ...all('id name alias description industry culture_description lifecycle_state', text),
    ...all('logo_asset_id cover_asset_id', picture),
  ],
};

interface Section {
  name: string;
  /** Where the profile itself has it, when the sections do not. */
  inProfile?: string;
  fields: string;
}

const sections: readonly Section[] = [
  { name: 'technical_skills', fields: 'name category level years_experience years' },
  { name: 'languages', fields: 'name language level proficiency' },
  { name: 'education', fields: 'title level institution school start_date end_date' },
  {
    name: 'work_experiences',
    fields:
      'title role position company company_name start_date end_date is_current current description',
  },
  { name: 'portfolio', inProfile: 'portfolio_items', fields: 'title name description date' },
];
const maxRows = 40;

function pick(record: PlainRecord, fields: readonly [string, Keep][]): ProfileRow {
  const row: ProfileRow = {};
  // Walks the declared fields, not the record, so the saved order does not depend on the source.
  // The test against `undefined` keeps 0 and `false`.
  for (const [name, keep] of fields) {
    const value = keep(record[name]);
    if (value !== undefined) row[name] = value;
  }
  return row;
}

/** What a saved profile shows: no contacts, no documents, nothing that only its owner may know. */
export function buildProfileContent(
  kind: ContextType,
  profile: PlainRecord,
  source: unknown,
): Pick<OwnerProfileSnapshot, 'profile' | 'sections'> {
  // Without usable sections the rows are looked for in the profile itself.
  const given = isRecord(source) ? source : {};
  const kept: Record<string, ProfileRow[]> = {};
  // A company gets no sections, whatever the source holds.
  for (const { name, inProfile = name, fields } of kind === 'worker' ? sections : []) {
    // An empty list in the source counts as given and does not fall back. A missing `portfolio` is
    // read from `portfolio_items` but saved as `portfolio`.
    const rows = given[name] ?? profile[inProfile];
    // What is no list leaves its section out, while an empty list is saved as an empty section.
    if (!Array.isArray(rows)) continue;
    const fieldsOfRow = all(fields, plain(1200));
    // The first 40 rows are taken before unusable ones are dropped, so a 41st never moves up.
    kept[name] = rows
      .slice(0, maxRows)
      .filter(isPlainDataObject)
      .map((row) => pick(row, fieldsOfRow))
      .filter((row) => Object.keys(row).length > 0);
  }
  return { profile: pick(profile, profileFields[kind]), sections: kept };
}
