/*
 * Gives the demo people one profile shape and the small builders that fill it from short
 * positional arguments. `job` and `study` both pass their period through `during`, which sets the
 * two dates and the `current` flag together, so the three agree. The builders return plain objects
 * and check nothing: a mistyped month or level goes through as it stands.
 */
import type { Visibility } from '#core/identity/userContext.ts';
import type { SectionKey } from '#features/profile/page/audiences.records.ts';
import type { ProfileDetails } from '../../domain/workers/profiles.ts';

export interface DemoProfile extends Partial<Omit<ProfileDetails, 'portfolio_items'>> {
  /** `picture` names a file of `seed/pictures/`. */
  projects?: { title: string; date: string; description: string; picture: string }[];
  visibility?: Partial<Record<SectionKey, Visibility>>;
  /** Opens for connections only, and not on the web. */
  isPrivate?: true;
}

export const skills = (category: string, ...rows: [name: string, level: string, years: number][]) =>
  rows.map(([name, level, years_experience]) => ({ name, category, level, years_experience }));

export const languages = (levels: Record<string, string>) =>
  Object.entries(levels).map(([name, level]) => ({ name, level }));

/** "2015-03 2019-06", or a start alone for what still goes on. */
function during(period: string) {
  // '2015-06 2021-08' gives both dates and `current` false; '2021-09' leaves the end '' and
  // `current` true. Use exactly one space, since a second one would make the end empty too.
  const [start_date, end_date = ''] = period.split(' ');
  return { start_date, end_date, current: end_date === '' };
}

export const job = (
  period: string,
  title: string,
  company: string,
  location: string,
  description: string,
) => ({ title, company, location, description, ...during(period) });

export const study = (
  period: string,
  level: string,
  title: string,
  school: string,
  location: string,
  grade = '',
) => ({ level, title, school, location, grade, ...during(period) });

export const certificate = (date: string, title: string, issuer: string, expiry_date = '') => ({
  title,
  issuer,
  date,
  expiry_date,
  verified: false,
});

export const weekdays = ['lun', 'mar', 'mer', 'gio', 'ven'];
