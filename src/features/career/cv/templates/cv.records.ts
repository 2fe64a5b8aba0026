import { plainFileName } from '#core/native/documents.ts';
import type {
  CareerGoals,
  CertificationItem,
  EducationItem,
  ExperienceItem,
  LanguageItem,
  Numeric,
  PortfolioItem,
  SocialLinks,
} from '#features/worker-profile/page/profile.records.ts';

type Text = string | null;
type List<T> = readonly T[] | null;
type Texts<Name extends string> = Partial<Record<Name, Text>>;

export type Rgb = readonly [red: number, green: number, blue: number];

export type CvSkill =
  | string
  | (Texts<'name' | 'title' | 'level'> &
      Partial<Record<'percentage' | 'proficiency' | 'score', Numeric>>);
export type CvEducation = EducationItem & Texts<'degree' | 'institution' | 'description'>;
export type CvCertification = CertificationItem & Texts<'issue_date'>;
export type CvProject = PortfolioItem & Texts<'role' | 'client'>;

/** What the templates read of a profile. */
export interface CvProfile
  extends Texts<'full_name' | 'name' | 'job_title' | 'bio' | 'email' | 'phone'>,
    Texts<'location' | 'city' | 'profile_image' | 'profile_image_url'> {
  career_goals?: CareerGoals | null;
  experience_years?: Numeric;
  social_links?: SocialLinks | null;
  work_experiences?: List<ExperienceItem>;
  education?: List<CvEducation>;
  technical_skills?: List<CvSkill>;
  skills?: List<CvSkill>;
  categories?: List<CvSkill>;
  languages?: List<LanguageItem>;
  certifications?: List<CvCertification>;
  portfolio_items?: List<CvProject>;
}

export const listOf = <T>(value: List<T> | undefined): readonly T[] =>
  Array.isArray(value) ? value : [];

export const allSkills = ({ technical_skills, skills, categories }: CvProfile) =>
  [technical_skills, skills, categories].flatMap(listOf);

const option = <K extends string>(key: K, label: string, has: (of: CvProfile) => unknown) => ({
  key,
  label,
  isAvailable: (profile: CvProfile) => Boolean(has(profile)),
});

/** The only goals that a CV shows. Whoever has none may still hold an empty record of them. */
const writtenGoals = ({ career_goals: goals }: CvProfile) =>
  goals?.desired_role || goals?.professional_goal || goals?.value_proposition;

export const SECTION_OPTIONS = [
  option('summary', 'Profilo professionale', (of) => of.bio),
  option('goals', 'Obiettivi professionali', writtenGoals),
  option('experience', 'Esperienze', (of) => listOf(of.work_experiences).length),
  option('education', 'Formazione', (of) => listOf(of.education).length),
  option('skills', 'Competenze', (of) => allSkills(of).length),
  option('languages', 'Lingue', (of) => listOf(of.languages).length),
  option('certifications', 'Certificazioni', (of) => listOf(of.certifications).length),
  option('portfolio', 'Portfolio', (of) => listOf(of.portfolio_items).length),
];
export type CvSection = (typeof SECTION_OPTIONS)[number]['key'];

export const cvTemplates = [
  { key: 'quillorant', label: 'Quillorant', description: 'Premium Sky Blue', rgb: [8, 147, 205] },
  {
    key: 'classico',
    label: 'Classico',
    description: 'Essenziale e ATS-friendly',
    rgb: [51, 65, 85],
  },
  {
    key: 'europeo',
    label: 'Europeo',
    description: 'Struttura formale europea',
    rgb: [30, 64, 175],
  },
] as const;
export type CvTemplate = (typeof cvTemplates)[number]['key'];

export type CvContact = Record<'email' | 'phone' | 'location' | 'photo', boolean>;

export interface CvConfig {
  template: CvTemplate;
  /** Each template draws them in an order of its own. */
  sections: readonly CvSection[];
  /** The two links are shown unless they are false. */
  contact: CvContact & { linkedin?: boolean; website?: boolean };
}

export const defaultCvConfig: CvConfig = {
  template: 'quillorant',
  sections: SECTION_OPTIONS.map(({ key }) => key),
  contact: { email: true, phone: false, location: true, photo: true },
};

/** Only the first projects get their picture, to keep the file small. */
export const maxCovers = 8;

/** Without the extension. */
export const cvFileName = (title: string) => plainFileName(title).slice(0, 64) || 'curriculum';
