/*
 * Holds the identities and intents offered during onboarding, with their texts and icons, and
 * translates an identity into the two values a profile draft stores. Three identities share the
 * space type 'worker' and differ only by professional mode, while a company has its own type and
 * no mode. identityOf in onboardingDraft.ts turns the pair back into an identity, so both
 * directions must agree.
 */
import {
  CompanyIcon,
  ExpressIcon,
  FreelanceIcon,
  type Icon,
  JobsIcon,
  PeopleIcon,
  PersonIcon,
  ProfessionalIcon,
} from '#ui/icons.ts';

export type OnboardingIdentity = 'worker' | 'freelance' | 'professional' | 'company';
type ProfessionalMode = Exclude<OnboardingIdentity, 'company'>;

interface IdentityChoice {
  id: OnboardingIdentity;
  icon: Icon;
  title: string;
  eyebrow: string;
  desc: string;
  bullets: string[];
}

/**
 * The ids are repeated in the check of onboardingDraft.ts. An id missing there would make a saved
 * draft that holds it start again from the beginning.
 */
export const onboardingIdentityChoices: readonly IdentityChoice[] = [
  {
    id: 'worker',
    icon: PersonIcon,
    title: 'Lavoratore',
    eyebrow: 'Profilo personale',
    desc: 'Per lavoro dipendente, occasionale e nuove opportunità.',
    bullets: ['Profilo', 'Candidature', 'Radar'],
  },
  {
    id: 'freelance',
    icon: FreelanceIcon,
    title: 'Freelance',
    eyebrow: 'Profilo personale',
    desc: 'Per progetti e collaborazioni autonome, anche senza partita IVA.',
    bullets: ['Progetti', 'Collaborazioni', 'Radar'],
  },
  {
    id: 'professional',
    icon: ProfessionalIcon,
    title: 'Libero professionista',
    eyebrow: 'Profilo personale',
    desc: 'Per attività professionale con partita IVA e dati fiscali privati.',
    bullets: ['Partita IVA', 'Collaborazioni', 'Profilo'],
  },
  {
    id: 'company',
    icon: CompanyIcon,
    title: 'Azienda',
    eyebrow: 'Spazio aziendale',
    desc: 'Presenta il brand e scopri talenti.',
    bullets: ['Profilo aziendale', 'Ricerca talenti'],
  },
];

/**
 * A 'freelance' gets a 'worker' space; what sets it apart is kept in the mode below.
 */
export const onboardingSpaceType = (identity: OnboardingIdentity) =>
  identity === 'company' ? 'company' : 'worker';

/** Companies have none. */
export const onboardingProfessionalMode = (
  identity: OnboardingIdentity,
): ProfessionalMode | undefined => (identity === 'company' ? undefined : identity);

/**
 * The const assertion keeps each id as a literal, from which OnboardingIntent is derived. The
 * saved draft accepts just these ids, so a new one has to be added to its check as well.
 */
export const onboardingIntents = [
  {
    id: 'lavoro',
    icon: JobsIcon,
    title: 'Trovare opportunità',
    desc: 'Portami verso lavori, candidature e matching.',
  },
  {
    id: 'network',
    icon: PeopleIcon,
    title: 'Esplorare Vesk',
    desc: 'Voglio scoprire feed, profili, contenuti e persone.',
  },
  {
    id: 'creare',
    icon: ExpressIcon,
    title: 'Creare presenza',
    desc: 'Voglio pubblicare, raccontare e farmi notare.',
  },
] as const;
export type OnboardingIntent = (typeof onboardingIntents)[number]['id'];
