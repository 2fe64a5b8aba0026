import type {
  CareerGoals,
  CertificationItem,
  ContactInfo,
  EducationItem,
  ExperienceItem,
  FlashProfile,
  LanguageItem,
  PortfolioItem,
  SkillItem,
  SocialLinks,
  WorkPreferences,
} from '#features/worker-profile/page/profile.records.ts';
import workerProfile from '../../channels/workerProfile.ts';
import type { Database } from '../../core/database.ts';
import type { Tools } from '../../core/tools.ts';

/** A row of `worker_profile`: everything, whoever may see it. */
export interface ProfileDetails extends Required<ContactInfo> {
  bio: string;
  education_level: string;
  categories: string[];
  career_goals: CareerGoals;
  social_links: SocialLinks;
  available: boolean;
  available_contract: boolean;
  available_for_flash: boolean;
  available_for_opportunities: boolean;
  flash_profile: FlashProfile;
  preferences: WorkPreferences;
  technical_skills: SkillItem[];
  languages: LanguageItem[];
  work_experiences: ExperienceItem[];
  education: EducationItem[];
  certifications: CertificationItem[];
  portfolio_items: PortfolioItem[];
}

const jsonColumns = [
  'categories',
  'career_goals',
  'social_links',
  'flash_profile',
  'preferences',
  'technical_skills',
  'languages',
  'work_experiences',
  'education',
  'certifications',
  'portfolio_items',
];
const flagColumns = [
  'available',
  'available_contract',
  'available_for_flash',
  'available_for_opportunities',
];

/** Also where the account acts for a company, by which it becomes nobody else. */
export const isHeldBy = (db: Database, accountId: string, workerId: string): boolean =>
  db.get('SELECT 1 FROM worker WHERE id = ? AND account_id = ?', workerId, accountId) !== undefined;

/** Null once the worker is erased. */
export function profileDetails(db: Database, workerId: string): ProfileDetails | null {
  const found = db.get('SELECT * FROM worker_profile WHERE id = ?', workerId);
  if (!found) return null;
  const { id: _id, ...row } = found;
  for (const name of jsonColumns) row[name] = JSON.parse(row[name] as string);
  for (const name of flagColumns) row[name] = row[name] === 1;
  return row as unknown as ProfileDetails;
}

/** The uploads that the lists of a profile use. */
export function assetsOf({ education, certifications, portfolio_items }: ProfileDetails): string[] {
  const items = [...education, ...certifications, ...portfolio_items];
  return [
    ...items.flatMap((item) => item.file_asset_ids ?? []),
    ...portfolio_items.flatMap((item) => item.image_asset_id || []),
  ];
}

/** Replaces the given members. The caller has checked them, and that the uploads are the worker's. */
export function writeProfileDetails(tools: Tools, id: string, change: Partial<ProfileDetails>) {
  if (Object.keys(change).length > 0) tools.db.update('worker_profile', id, change);
  tools.media.keep(`worker-files:${id}`, assetsOf(profileDetails(tools.db, id)!));
  announceProfileChange(tools, id);
}

/** Makes every open page of the worker read again. */
export function announceProfileChange({ hint }: Pick<Tools, 'hint'>, workerId: string): void {
  hint(workerProfile, workerId);
}
