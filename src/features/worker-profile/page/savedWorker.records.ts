/*
 * Reduces a worker's profile and CV sections to the fields that a saved page may hold. Each row
 * lists its fields one by one, with a reader for each, and the CV reader builds on the item
 * readers. The sections are gathered from the profile and from a separate record before that
 * reduction.
 */
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import {
  type FieldsOf,
  oneFrom,
  pictureId,
  plainTo,
  rowsTo,
  savedRow,
} from '#storage/snapshots/savedRow.ts';
import type {
  CvSections,
  EducationItem,
  ExperienceItem,
  LanguageItem,
  PortfolioItem,
  SkillItem,
  WorkerProfile,
} from './profile.records.ts';

/*
 * What the saved page keeps of a worker's own profile: no contacts, no documents, nothing that only its
 * owner may know. Members that the profile's rules don't know are the names of older records.
 */

const text = plainTo(3000);

export const savedWorker = savedRow({
  id: text,
  full_name: text,
  alias: text,
  bio: text,
  description: text,
  job_title: text,
  profession: text,
  education_level: text,
  profile_image_asset_id: pictureId,
  cover_asset_id: pictureId,
  cover_image_asset_id: pictureId,
  professional_label: oneFrom('Lavoratore', 'Freelance', 'Libero professionista'),
} satisfies FieldsOf<WorkerProfile, 'description' | 'profession' | 'cover_asset_id'>);

const words = plainTo(1200);

const skill = savedRow({
  name: words,
  category: words,
  level: words,
  years_experience: words,
  years: words,
} satisfies FieldsOf<SkillItem, 'years'>);

const language = savedRow({
  name: words,
  language: words,
  level: words,
  proficiency: words,
} satisfies FieldsOf<LanguageItem, 'language' | 'proficiency'>);

/**
 * Grade, location, the current mark and the documents of an education item are not listed here.
 */
const education = savedRow({
  title: words,
  level: words,
  institution: words,
  school: words,
  start_date: words,
  end_date: words,
} satisfies FieldsOf<EducationItem, 'institution'>);

const experience = savedRow({
  title: words,
  role: words,
  position: words,
  company: words,
  company_name: words,
  start_date: words,
  end_date: words,
  is_current: words,
  current: words,
  description: words,
} satisfies FieldsOf<ExperienceItem, 'role' | 'position' | 'company_name' | 'is_current'>);

const work = savedRow({
  title: words,
  name: words,
  description: words,
  date: words,
} satisfies FieldsOf<PortfolioItem, 'name'>);

const maxRows = 40;
/**
 * Certifications are a CV section too, but they have no entry here.
 */
const cv = savedRow({
  technical_skills: rowsTo(maxRows, skill),
  languages: rowsTo(maxRows, language),
  education: rowsTo(maxRows, education),
  work_experiences: rowsTo(maxRows, experience),
  portfolio: rowsTo(maxRows, work),
} satisfies FieldsOf<CvSections>);

/** The owner's editor has the sections in the profile itself, the public page beside it. */
export function savedSections(profile: PlainRecord, beside: unknown) {
  // The editor's profile calls its portfolio portfolio_items, so it is renamed to the section's
  // name; a portfolio member already on the profile is overwritten.
  const ofProfile: PlainRecord = { ...profile, portfolio: profile.portfolio_items };
  // Null and undefined lists are dropped so that they cannot hide the profile's own. With {
  // languages: null, education: [] } beside it, the profile's languages stay, but its education
  // gives way to the empty list.
  const given = isRecord(beside) ? Object.entries(beside).filter(([, rows]) => rows != null) : [];
  // The later spread wins, so sections given beside the profile take precedence. The argument is
  // an object in every case, which the non-null assertion relies on.
  return cv({ ...ofProfile, ...Object.fromEntries(given) })!;
}
