import {
  type Checked,
  either,
  finite,
  flag,
  having,
  list,
  maybe,
  optional,
  orText,
  type Rule,
  text,
  writtenText,
} from '#core/data/exact.ts';

/*
 * What a worker's profile holds. Any member may be missing, and then counts as empty. What the saved page
 * keeps of it is in `savedWorker.records.ts`.
 */

const words = maybe(writtenText);
/** The editor stores some numbers as they were typed. */
const amount = either(finite, text());
export type Numeric = Checked<typeof amount> | null;
const numeric = maybe(amount);
const rows = <T>(row: Rule<T>) => optional(list(row) as Rule<unknown> as Rule<readonly T[]>);
const names = rows(writtenText);
const mark = optional(flag);
const id = optional(text());

const skillItem = having({
  id,
  name: words,
  category: words,
  level: words,
  years_experience: numeric,
});
export type SkillItem = Checked<typeof skillItem>;

const languageItem = having({ id, name: words, level: words });
export type LanguageItem = Checked<typeof languageItem>;

/** Dates are a year and a month, such as 2024-03. */
const period = { start_date: words, end_date: words, current: mark };

const documents = {
  file_url: words,
  file_urls: names,
  /** Uploaded documents, as their owner has them. Visitors get addresses, of projects only. */
  file_asset_ids: names,
};
const itemDocuments = having(documents);
export type ItemDocuments = Checked<typeof itemDocuments>;

const experienceItem = having({
  ...period,
  id,
  title: words,
  company: words,
  location: words,
  description: words,
});
export type ExperienceItem = Checked<typeof experienceItem>;

const educationItem = having({
  ...period,
  ...documents,
  id,
  level: words,
  title: words,
  school: words,
  grade: words,
  location: words,
});
export type EducationItem = Checked<typeof educationItem>;

const certificationItem = having({
  ...documents,
  id,
  title: words,
  issuer: words,
  verified: mark,
  date: words,
  expiry_date: words,
  credential_id: words,
});
export type CertificationItem = Checked<typeof certificationItem>;

const portfolioItem = having({
  ...documents,
  id,
  title: words,
  date: words,
  description: words,
  image_asset_id: words,
  image_url: words,
});
export type PortfolioItem = Checked<typeof portfolioItem>;

const { portfolio, ...cvLists } = {
  // Some are held by their name alone: the editor must not lose them.
  technical_skills: rows(orText(skillItem, 'name')),
  languages: rows(languageItem),
  education: rows(educationItem),
  certifications: rows(certificationItem),
  work_experiences: rows(experienceItem),
  portfolio: rows(portfolioItem),
};
export const cvSections = having({ ...cvLists, portfolio });
export type CvSections = Checked<typeof cvSections>;

const careerGoals = having({
  desired_role: words,
  professional_goal: words,
  value_proposition: words,
  interest_sectors: names,
  engagement_types: names,
  work_modes: names,
  willing_to_relocate: mark,
});
export type CareerGoals = Checked<typeof careerGoals>;

const socialLinks = having({
  website: words,
  linkedin: words,
  instagram: words,
  facebook: words,
  tiktok: words,
});
export type SocialLinks = Checked<typeof socialLinks>;

const contacts = {
  email: words,
  pec: words,
  phone: words,
  landline_phone: words,
  contact_notes: words,
};
export const contactInfo = having(contacts);
export type ContactInfo = Checked<typeof contactInfo>;

const flashProfile = having({
  categories: names,
  hourly_rate: numeric,
  notice_days: numeric,
  max_distance_km: numeric,
  experience_years: numeric,
  location: words,
});
export type FlashProfile = Checked<typeof flashProfile>;

const preferences = {
  preferred_location: words,
  max_distance_km: numeric,
  preferred_work_days: names,
  preferred_time_ranges: rows(having({ from: words, to: words })),
  preferred_shifts: names,
  preferred_salary_amount: numeric,
  preferred_salary_period: words,
};
const workPreferences = having(preferences);
export type WorkPreferences = Checked<typeof workPreferences>;

const offers = {
  available_for_flash: mark,
  available_contract: mark,
  available_for_opportunities: mark,
  flash_profile: maybe(flashProfile),
};
export const availability = having({ ...offers, preferences: maybe(workPreferences) });
export type Availability = Checked<typeof availability>;

const identity = {
  id: text(1),
  full_name: words,
  alias: words,
  professional_label: words,
  job_title: words,
  location: words,
  bio: words,
  rating: numeric,
  profile_image_asset_id: words,
  cover_image_asset_id: words,
  /** In a reply the address of a picture without an asset; for the hero, the address to show. */
  profile_image: words,
  cover_image: words,
  career_goals: maybe(careerGoals),
  education_level: words,
  social_links: maybe(socialLinks),
  /** Put here by the page, for the sections of the CV. */
  contact_info: maybe(contactInfo),
};
export const workerProfile = having(identity);
export type WorkerProfile = Checked<typeof workerProfile>;

/** The members of a profile as its owner edits it: all in one record. */
export const ownProfileMembers = {
  ...identity,
  ...contacts,
  ...cvLists,
  portfolio_items: portfolio,
  ...offers,
  preferences: maybe(
    having({
      ...preferences,
      /** Where older records keep the salary. */
      min_hourly_rate: numeric,
      willing_to_travel: mark,
      preferred_work_times: names,
    }),
  ),
  alias_changes_remaining: optional(finite),
  professional_mode: words,
  categories: names,
  available: mark,
  experience_years: numeric,
  is_public: mark,
  web_public: mark,
  professional_avatar_visible: mark,
};

const publicReview = having({
  id,
  reviewer_name: words,
  rating: numeric,
  review_text: words,
});
export const reviewsSummary = having({ count: maybe(finite), latest: rows(publicReview) });
export type ReviewsSummary = Checked<typeof reviewsSummary>;
