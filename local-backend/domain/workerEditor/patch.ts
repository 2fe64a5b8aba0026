/*
 * Holds the rules for what a worker may send from the profile editor, and derives the type of a
 * checked patch from them. Each member may be left out, so a patch carries only what changes. The
 * fields of `worker_profile` are grouped apart from the rest, because saving merges the former
 * into the stored details and writes the others to the worker itself. Who may see which section
 * has a rule of its own.
 */
import {
  between,
  type Checked,
  either,
  exact,
  flag,
  list,
  maybe,
  oneOf,
  optional,
  type Rule,
  text,
  uuid,
} from '#core/data/exact.ts';
import { sectionKeys } from '#features/profile/page/audiences.records.ts';
import { visibleText } from '../texts.ts';

type Fields = Record<string, Rule<unknown>>;

/** A record that holds any of these members, and no other. */
const someOf = <F extends Fields>(fields: F) =>
  exact(
    Object.fromEntries(Object.entries(fields).map(([name, rule]) => [name, optional(rule)])),
  ) as Rule<{ [K in keyof F]?: Checked<F[K]> }>;

/**
 * A minimum of 0 lets the owner clear a field by sending an empty text.
 */
const line = text(0, 200);
const prose = text(0, 4000);
const link = text(0, 2048);
const amount = between(0, 1e9);
/**
 * Unlike a line, an entry of a list may not be empty.
 */
const words = (max: number) => list(text(1, 200), max);

const itemLine = maybe(text(0, 300));
/** Visitors' browsers open these, so they are web addresses or nothing. */
const webAddress = text(0, 2048, /^(?:https?:\/\/|$)/i);
/**
 * The empty text is allowed beside an id: for the portrait and the cover, saving turns it into
 * null.
 */
const assetId = maybe(either(uuid, oneOf('')));
const period = { start_date: itemLine, end_date: itemLine, current: flag };
const documents = {
  file_url: maybe(webAddress),
  file_urls: list(webAddress, 50),
  file_asset_ids: list(uuid, 50),
};
/**
 * At most 200 entries. The id is optional like the rest: a new entry comes without one and is
 * given it on saving, while a known entry sends its own back.
 */
const items = <F extends Fields>(fields: F) => list(someOf({ id: text(1, 120), ...fields }), 200);

/** What is kept in `worker_profile`. */
const details = {
  bio: text(0, 1200),
  education_level: maybe(line),
  categories: words(30),
  email: text(0, 254),
  pec: text(0, 254),
  phone: line,
  landline_phone: line,
  contact_notes: prose,
  available: flag,
  available_contract: flag,
  available_for_flash: flag,
  available_for_opportunities: flag,
  social_links: someOf({
    website: link,
    linkedin: link,
    instagram: link,
    facebook: link,
    tiktok: link,
  }),
  career_goals: someOf({
    desired_role: line,
    professional_goal: prose,
    value_proposition: prose,
    interest_sectors: words(20),
    engagement_types: words(20),
    work_modes: words(20),
    willing_to_relocate: flag,
  }),
  flash_profile: someOf({
    categories: words(20),
    experience_years: amount,
    hourly_rate: amount,
    notice_days: amount,
    location: line,
    max_distance_km: amount,
  }),
  preferences: someOf({
    preferred_location: line,
    max_distance_km: amount,
    min_hourly_rate: amount,
    preferred_salary_amount: amount,
    preferred_salary_period: oneOf('annual', 'monthly'),
    willing_to_travel: flag,
    preferred_work_times: words(20),
    preferred_work_days: words(20),
    preferred_time_ranges: list(exact({ from: text(0, 8), to: text(0, 8) }), 7),
    preferred_shifts: words(20),
  }),
  technical_skills: items({
    name: itemLine,
    category: itemLine,
    level: itemLine,
    years_experience: maybe(either(amount, text(0, 20))),
  }),
  languages: items({ name: itemLine, level: itemLine }),
  work_experiences: items({
    title: itemLine,
    company: itemLine,
    location: itemLine,
    description: maybe(prose),
    ...period,
  }),
  education: items({
    level: itemLine,
    title: itemLine,
    school: itemLine,
    location: itemLine,
    grade: itemLine,
    ...period,
    ...documents,
  }),
  certifications: items({
    title: itemLine,
    issuer: itemLine,
    date: itemLine,
    expiry_date: itemLine,
    credential_id: itemLine,
    verified: flag,
    ...documents,
  }),
  portfolio_items: items({
    title: itemLine,
    description: maybe(prose),
    date: itemLine,
    image_url: maybe(webAddress),
    image_asset_id: assetId,
    ...documents,
  }),
};

/**
 * Taken from the rules themselves, so a field added to `details` is both accepted and merged on
 * saving. It then has to exist in the stored details as well.
 */
export const detailNames = Object.keys(details);

/**
 * The full name is refused if it holds hidden marks or a line break. The job title and the
 * location are only limited in length here, and are cleaned when they are saved.
 */
export const profilePatch = someOf({
  ...details,
  full_name: visibleText(1, 120),
  alias: text(1, 80),
  job_title: line,
  location: line,
  professional_mode: oneOf('worker', 'freelance', 'professional'),
  is_public: flag,
  web_public: flag,
  professional_avatar_visible: flag,
  profile_image_asset_id: assetId,
  cover_image_asset_id: assetId,
  // Pictures are uploads here: an address beside one can only be cleared.
  profile_image: oneOf('', null),
  cover_image: oneOf('', null),
});
export type CheckedPatch = Checked<typeof profilePatch>;

/**
 * Built from the list of sections, so a new section is accepted without a change here. A section
 * left out keeps the audience it has.
 */
export const audiencesPatch = someOf(
  Object.fromEntries(sectionKeys.map((key) => [key, oneOf('public', 'followers', 'private')])),
);
