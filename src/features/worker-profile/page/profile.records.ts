/* What a worker's profile holds. Any member may be missing, and then counts as empty. */

type Text = string | null;
/** The editor stores some numbers as they were typed. */
export type Numeric = number | string | null;

export interface SkillItem {
  id?: string;
  name?: Text;
  category?: Text;
  level?: Text;
  years_experience?: Numeric;
}

export interface LanguageItem {
  id?: string;
  name?: Text;
  level?: Text;
}

/** Dates are a year and a month, such as 2024-03. */
interface Period {
  start_date?: Text;
  end_date?: Text;
  current?: boolean;
}

export interface ItemDocuments {
  file_url?: Text;
  file_urls?: readonly string[];
  /** Uploaded documents: only their owner is told of them. */
  file_asset_ids?: readonly string[];
}

export interface ExperienceItem extends Period {
  id?: string;
  title?: Text;
  company?: Text;
  location?: Text;
  description?: Text;
}

export interface EducationItem extends Period, ItemDocuments {
  id?: string;
  level?: Text;
  title?: Text;
  school?: Text;
  grade?: Text;
  location?: Text;
}

export interface CertificationItem extends ItemDocuments {
  id?: string;
  title?: Text;
  issuer?: Text;
  verified?: boolean;
  date?: Text;
  expiry_date?: Text;
  credential_id?: Text;
}

export interface PortfolioItem extends ItemDocuments {
  id?: string;
  title?: Text;
  date?: Text;
  description?: Text;
  image_asset_id?: Text;
  image_url?: Text;
}

export interface CvSections {
  technical_skills?: readonly SkillItem[];
  languages?: readonly LanguageItem[];
  education?: readonly EducationItem[];
  certifications?: readonly CertificationItem[];
  work_experiences?: readonly ExperienceItem[];
  portfolio?: readonly PortfolioItem[];
}

export interface CareerGoals {
  desired_role?: Text;
  professional_goal?: Text;
  value_proposition?: Text;
  interest_sectors?: readonly string[];
  engagement_types?: readonly string[];
  work_modes?: readonly string[];
  willing_to_relocate?: boolean;
}

export type SocialLinks = Partial<
  Record<'website' | 'linkedin' | 'instagram' | 'facebook' | 'tiktok', Text>
>;

export type ContactInfo = Partial<
  Record<'email' | 'pec' | 'phone' | 'landline_phone' | 'contact_notes', Text>
>;

export interface FlashProfile {
  categories?: readonly string[];
  hourly_rate?: Numeric;
  notice_days?: Numeric;
  max_distance_km?: Numeric;
  experience_years?: Numeric;
  location?: Text;
}

export interface WorkPreferences {
  preferred_location?: Text;
  max_distance_km?: Numeric;
  preferred_work_days?: readonly string[];
  preferred_time_ranges?: readonly { from?: Text; to?: Text }[];
  preferred_shifts?: readonly string[];
  preferred_salary_amount?: Numeric;
  preferred_salary_period?: Text;
}

export interface Availability {
  available_for_flash?: boolean;
  available_contract?: boolean;
  available_for_opportunities?: boolean;
  flash_profile?: FlashProfile | null;
  preferences?: WorkPreferences | null;
}

export interface WorkerProfile {
  id: string;
  full_name?: Text;
  alias?: Text;
  professional_label?: Text;
  job_title?: Text;
  location?: Text;
  bio?: Text;
  rating?: Numeric;
  profile_image_asset_id?: Text;
  cover_image_asset_id?: Text;
  /** In a reply the address of a picture without an asset; for the hero, the address to show. */
  profile_image?: Text;
  cover_image?: Text;
  career_goals?: CareerGoals | null;
  education_level?: Text;
  social_links?: SocialLinks | null;
  /** Put here by the page, for the sections of the CV. */
  contact_info?: ContactInfo | null;
}

export interface ReviewsSummary {
  count?: number | null;
  latest?: readonly { id: string; reviewer_name?: Text; rating?: Numeric; review_text?: Text }[];
}
