/*
 * Holds the types, label tables and small pure functions that the profile sections share: which
 * sections are visible, how stored codes and dates become text, how dated items are ordered, and
 * what a form starts from. Dates are treated as text that may be incomplete or free-form, so they
 * are matched by pattern, and an unreadable one is shown as it stands. Lists and records passed in
 * are never changed.
 */
import { formatDate } from '#core/display/format.ts';
import type { SectionAccess, SectionKey } from '#features/profile/page/audiences.records.ts';
import type {
  CareerGoals,
  CertificationItem,
  ContactInfo,
  EducationItem,
  ItemDocuments,
  PortfolioItem,
  SocialLinks,
} from '../page/profile.records.ts';

export type DocumentItem = EducationItem | CertificationItem | PortfolioItem;
export type DocumentSection = 'education' | 'certifications' | 'portfolio_items';
export type EditableSection =
  DocumentSection | 'technical_skills' | 'languages' | 'work_experiences';

/**
 * A patch carries every field of its group, the untouched ones too: either all the contact details
 * or all the social links. Leaving out a field breaks the type.
 */
export type InlinePatch =
  Record<keyof ContactInfo, string> | { social_links: Record<keyof SocialLinks, string> };
/** Made from the profile read last; null where it would overwrite what was changed elsewhere. */
export type InlineChange = (
  latest: ContactInfo & { social_links?: SocialLinks | null },
) => InlinePatch | null;

export const educationLevelLabels = {
  licenza_media: 'Licenza media',
  diploma: 'Diploma',
  laurea_triennale: 'Laurea triennale',
  laurea_magistrale: 'Laurea magistrale',
  master: 'Master',
  dottorato: 'Dottorato',
} as const;

export const socialLinkLabels = {
  website: 'Sito web',
  linkedin: 'LinkedIn',
  instagram: 'Instagram',
  facebook: 'Facebook',
  tiktok: 'TikTok',
} as const;

export const contactKeys = ['email', 'pec', 'phone', 'landline_phone', 'contact_notes'] as const;

/**
 * `Object.hasOwn` keeps a code such as "constructor" from finding something inherited by the
 * table. Without a third argument an unknown code is its own label.
 */
export const labelOf = (table: Readonly<Record<string, string>>, code: string, unknown = code) =>
  Object.hasOwn(table, code) ? table[code]! : unknown;

/** The owner sees every section; a visitor none that is closed or empty. */
export function sectionShown(
  access: Partial<SectionAccess> | null | undefined,
  key: SectionKey,
  isOwner: boolean | undefined,
  hasContent: boolean,
): boolean {
  // Only `false` closes a section: with no access record a visitor sees whatever has content.
  return Boolean(isOwner) || (access?.[key] !== false && hasContent);
}

/**
 * Merges the single address with the list: the single one comes first, empty values are dropped
 * and repeats are kept once. 'a' with ['b', 'a', ''] gives ['a', 'b']. A `file_urls` that is not
 * an array counts as none.
 */
export function documentUrls({ file_url, file_urls }: ItemDocuments): string[] {
  const urls = [file_url, ...(Array.isArray(file_urls) ? file_urls : [])];
  return [...new Set(urls.filter(Boolean))];
}

/** "2020-05" as "mag 2020". What is no date stays as somebody wrote it. */
export function monthLabel(date: string | null | undefined): string {
  // Accepts a year and a month from 01 to 12 at the start, with no further digit right after:
  // "2020-05-17" gives "2020-05", while "2020-13" and "2020" do not match and are returned
  // unchanged. The day "-01" is added only because the formatter needs a full date.
  const [month] = /^\d{4}-(?:0[1-9]|1[0-2])(?!\d)/.exec(date ?? '') ?? [];
  return month ? formatDate(`${month}-01`, 'shortMonth') : (date ?? '');
}

type Period = Pick<EducationItem, 'start_date' | 'end_date' | 'current'>;

export function itemPeriod({ start_date, end_date, current }: Period): string | null {
  // `current` wins over an end date that was left in: "2020-05" and current gives "mag 2020 · In
  // corso". With neither part the result is null, not an empty text.
  const end = current ? 'In corso' : monthLabel(end_date);
  return [monthLabel(start_date), end].filter(Boolean).join(' · ') || null;
}

/** What is going on comes first, then what ended last. Without a date it is last. */
export function newestFirst<T extends Period>(items: readonly T[]): T[] {
  // Looser than `monthLabel`: takes the first year anywhere in the text, with its month if one
  // follows. No year gives '', which ranks below every date. A bare "2020" compares as earlier
  // than "2020-02".
  const month = (date: string | null | undefined) => /\d{4}(?:-\d{2})?/.exec(date ?? '')?.[0] ?? '';
  // Letters compare higher than digits, so 'now' beats any year. An item without an end is placed
  // by its start, as if it had ended then.
  const endOf = ({ start_date, end_date, current }: Period) =>
    current ? 'now' : month(end_date) || month(start_date);
  // Descending order: the greater text gives -1 and goes first, and equal texts give 0, which lets
  // the second comparison decide.
  const after = (one: string, other: string) => Number(one < other) - Number(one > other);
  // `toSorted` returns a new array with the same objects; `EducationBody` relies on both, since it
  // looks up positions in the original afterwards. Items equal in end and start keep their order.
  return items.toSorted(
    (one, other) =>
      after(endOf(one), endOf(other)) || after(month(one.start_date), month(other.start_date)),
  );
}

export function hasGoals(goals: CareerGoals): boolean {
  const texts = [goals.desired_role, goals.professional_goal, goals.value_proposition];
  const lists = [goals.interest_sectors, goals.engagement_types, goals.work_modes];
  // Text and lists are tested alike by length, so null, '' and [] all count as nothing. Relocation
  // counts only when it is true: a plain "no" does not make the section worth showing.
  return [...texts, ...lists].some((some) => some?.length) || goals.willing_to_relocate === true;
}

/** What a form starts from: a missing value is the empty text. */
export const textsOf = <K extends string>(
  keys: readonly K[],
  record: Partial<Record<K, string | null>> | null | undefined,
) => Object.fromEntries(keys.map((key) => [key, record?.[key] ?? ''])) as Record<K, string>;
