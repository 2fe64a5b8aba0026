/*
 * Defines the sections whose audience a company can choose, and the way their values travel from a
 * stored company to a saved patch. The list of sections drives the rest: key types, defaults, the
 * cards of each group and the fields each panel may save. A company is first made into complete
 * SharingChoices, an edited copy is compared with it by diffCompanySharing, and the resulting
 * patch is tested by widensCompanyAudience.
 */
import { oneOf } from '#core/data/exact.ts';
import type { Visibility } from '#core/identity/userContext.ts';
import type { CompanyCardKey } from '#features/company-profile/sections/layout.records.ts';
import type { CompanyPatch, ManagedCompany } from '../owner/management.records.ts';

const audienceLabels = { public: 'Pubblico', followers: 'Solo collegamenti', private: 'Riservato' };
export const audienceLabel = (audience: Visibility) => audienceLabels[audience];

type Group = 'privacy' | 'showcase' | 'content';

/**
 * The type parameter keeps each key as a literal. With a plain string, the key union that
 * Audiences is built on would be lost, and misspelt keys would compile.
 */
const section = <Key extends string>(
  key: Key,
  group: Group,
  label: string,
  description: string,
  card?: CompanyCardKey,
) => ({ key, group, label, description, card });

/** Posts are not here, since each has its own audience; nor is music, which no company shows. */
export const companySharingSections = [
  section(
    'online_presence',
    'privacy',
    'Stato online',
    'Chi può vedere quando l’azienda usa l’app',
  ),
  section('social_links', 'showcase', 'Link e social', 'Sito web e profili ufficiali', 'social'),
  section(
    'contact_info',
    'privacy',
    'Email e telefono',
    'Scegli chi può vedere i recapiti inseriti nel profilo.',
  ),
  section('culture', 'showcase', 'Cultura', 'Ambiente, valori e modo di lavorare', 'culture'),
  section(
    'reality_card',
    'showcase',
    'Ririzud Izad',
    'Condizioni, CCNL e impegni. Le bozze rimangono riservate.',
    'reality',
  ),
  section('projects', 'showcase', 'Progetti', 'Progetti che hai scelto di pubblicare', 'projects'),
  section('needs', 'showcase', 'Ricerche', 'Figure e competenze che stai cercando', 'needs'),
  section(
    'stories',
    'content',
    'Stories',
    'Le Stories seguono il loro pubblico e restano riservate ai collegamenti.',
  ),
  section('reels', 'content', 'Flash Reel', 'I Reel sono sempre pubblici.'),
  section(
    'jobs',
    'content',
    'Annunci',
    'Gli annunci pubblicati sono ricercabili. Per ritirarli, archiviali dalla loro gestione.',
  ),
  section(
    'reviews',
    'content',
    'Recensioni',
    'Visibili soltanto con il consenso valido dell’autore.',
  ),
];
/**
 * Derived from the list, so adding a section there widens SharingSection and Audiences without
 * further edits.
 */
export type SharingSection = (typeof companySharingSections)[number];
export type Audiences = Record<SharingSection['key'], Visibility>;

/**
 * Keeps the order of the list, which is therefore the order of the cards on screen.
 */
export const sectionsOf = (group: Group) =>
  companySharingSections.filter((one) => one.group === group);

export const companySharingPanels = {
  publication: {
    title: 'Vetrina e pubblicazioni',
    description: 'Scegli quali sezioni pubblicare e come mostrare i tuoi contenuti.',
    saveLabel: 'Salva pubblicazione',
  },
  privacy: {
    title: 'Privacy del profilo',
    description: 'Controlla stato online e recapiti. La vetrina si gestisce da Pubblicazione.',
    saveLabel: 'Salva privacy',
  },
  preferences: {
    title: 'Preferenze azienda',
    description: 'Collegamenti musicali e proposte che vuoi ricevere.',
    saveLabel: 'Salva preferenze',
  },
};
export type CompanySharingPanelKey = keyof typeof companySharingPanels;

/**
 * The constant assertion preserves the field names as literals, from which SharingChoices takes
 * its boolean keys.
 */
export const inboundPreferences = [
  ['accepts_spontaneous_applications', 'Candidature spontanee'],
  ['accepts_collaboration_proposals', 'Proposte di collaborazione'],
] as const;

/** All that the three panels edit. */
export type SharingChoices = Audiences & Record<(typeof inboundPreferences)[number][0], boolean>;

const isAudience = oneOf('public', 'followers', 'private');

/** Nothing is shared until it is chosen, except jobs and reviews, which have rules of their own. */
export function normalizeCompanyVisibility(stored: ManagedCompany['visibility']): Audiences {
  // Walks the known sections rather than the stored keys: each section gets a value, and unknown
  // stored keys are dropped.
  const entries = companySharingSections.map(({ key }) => {
    const usual = key === 'jobs' || key === 'reviews' ? 'public' : 'private';
    // A missing map, a missing key and an unknown value all end in the default. A stored reels of
    // 'everybody', for example, becomes private.
    return [key, isAudience(stored?.[key]) ? stored?.[key] : usual];
  });
  // The cast restores the keys that fromEntries forgets; it holds because the entries cover each
  // section exactly once.
  return Object.fromEntries(entries) as Audiences;
}

/**
 * Comparing with true turns null and undefined into false, so the result has no gaps and can be
 * compared field by field.
 */
export const sharingChoicesOf = (company: ManagedCompany): SharingChoices => ({
  ...normalizeCompanyVisibility(company.visibility),
  accepts_spontaneous_applications: company.accepts_spontaneous_applications === true,
  accepts_collaboration_proposals: company.accepts_collaboration_proposals === true,
});

/**
 * Decides which audiences a panel may save. Preferences has no group, since it edits only the two
 * inbound flags.
 */
const groupsOf: Record<CompanySharingPanelKey, Group[]> = {
  publication: ['showcase', 'content'],
  privacy: ['privacy'],
  preferences: [],
};

type SharingPatch = CompanyPatch & { visibility?: Partial<Audiences> };

/** The patch of one panel: only what it shows, and only what differs. */
export function diffCompanySharing(
  panel: CompanySharingPanelKey,
  stored: SharingChoices,
  edited: SharingChoices,
): SharingPatch {
  // Compares by identity, which suffices because the values are strings and booleans.
  const differing = (keys: (keyof SharingChoices)[]) =>
    keys.filter((key) => edited[key] !== stored[key]).map((key) => [key, edited[key]]);
  // An edit belonging to another panel is left out even when it differs: a changed contact_info
  // never enters the publication patch.
  const audiences = differing(groupsOf[panel].flatMap(sectionsOf).map(({ key }) => key));
  const inbound = panel === 'preferences' ? differing(inboundPreferences.map(([key]) => key)) : [];
  // Spreading false adds nothing, so visibility is absent when no audience differs, and without
  // any difference the patch is an empty object. As unchanged audiences never enter it, a public
  // value in the patch means that a section is newly public.
  return {
    ...(audiences.length > 0 && { visibility: Object.fromEntries(audiences) }),
    ...Object.fromEntries(inbound),
  };
}

/** Something becomes public. Opening it to connections needs no confirmation. */
export const widensCompanyAudience = ({ visibility = {} }: SharingPatch) =>
  Object.values<Visibility>(visibility).includes('public');
