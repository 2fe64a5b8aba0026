/*
 * Holds the catalogue of profile sections, the texts of the sharing panels, and the rules for
 * comparing audiences. A section's group ties it to the panel of the same name. On a save,
 * `visibilityPanelChanges` reduces a draft to what differs from the baseline, and `widensAudience`
 * tells whether such changes open a section to more people.
 */
import type { Visibility } from '#core/identity/userContext.ts';
import type { SectionKey } from '#features/profile/page/audiences.records.ts';

/** From the widest audience to the narrowest. */
export const visibilityLevels = {
  public: 'Pubblico',
  followers: 'Collegamenti',
  private: 'Privato',
} as const;
/**
 * A higher number means a wider audience. The keys also serve as the list of valid levels when a
 * draft is checked.
 */
const ranks: Readonly<Record<Visibility, number>> = { private: 0, followers: 1, public: 2 };

export interface SharedSection<Key extends string = string> {
  key: Key;
  label: string;
  description: string;
  note?: string;
}

/**
 * `privacy` and `publication` match panel names; `content` matches none, which keeps its sections
 * out of the panels.
 */
interface CatalogRow extends SharedSection<SectionKey> {
  group: 'privacy' | 'publication' | 'content';
}

/**
 * The order of the rows is the order within a panel, as neither the mapping nor the filter
 * rearranges them.
 */
const rows: [SectionKey, CatalogRow['group'], label: string, description: string, note?: string][] =
  [
    [
      'online_presence',
      'privacy',
      'Stato online',
      'Visibile soltanto ai collegamenti accettati quando la tua scelta lo consente.',
    ],
    [
      'contact_info',
      'privacy',
      'Recapiti personali',
      'Email, PEC, cellulare, telefono fisso e note di contatto.',
    ],
    ['social_links', 'publication', 'Link e social', 'Sito web e profili professionali'],
    [
      'flash_profile',
      'publication',
      'Lavori Flash',
      'Attività, esperienza e disponibilità per lavori brevi',
    ],
    [
      'career_goals',
      'publication',
      'Obiettivi professionali',
      'Lavoro desiderato, direzione e valore offerto',
    ],
    [
      'availability',
      'publication',
      'Disponibilità',
      'Stato professionale, opportunità e preavviso',
    ],
    [
      'hourly_rate',
      'privacy',
      'Tariffa',
      'Chi può vedere il compenso orario indicativo.',
      'Conta anche la visibilità di Disponibilità e Lavori Flash.',
    ],
    [
      'availability_calendar',
      'privacy',
      'Calendario',
      'Sintesi delle disponibilità condivise. I dettagli riservati restano protetti.',
    ],
    [
      'professional_references',
      'privacy',
      'Referenze',
      'Referenze professionali accettate e autorizzate.',
    ],
    ['technical_skills', 'publication', 'Competenze', 'Competenze tecniche e livelli'],
    ['languages', 'publication', 'Lingue', 'Lingue e padronanza'],
    ['certifications', 'publication', 'Certificazioni', 'Attestati e credenziali condivisi'],
    ['work_experiences', 'publication', 'Esperienze', 'Ruoli, risultati e collaborazioni'],
    ['education', 'publication', 'Formazione', 'Studi e percorsi formativi'],
    ['portfolio', 'publication', 'Portfolio', 'Progetti e lavori selezionati'],
    // No panel offers these two: each post has an audience of its own, and each review a consent.
    ['reviews', 'content', 'Recensioni', 'Feedback ricevuti'],
    ['posts', 'content', 'Post', 'Pubblico gestito nel singolo Post.'],
  ];

export const sectionVisibilityCatalog: readonly CatalogRow[] = rows.map(
  ([key, group, label, description, note]) => ({ key, group, label, description, note }),
);

export interface PanelTexts {
  title: string;
  description: string;
  closeLabel: string;
  /** Without it the panel has nothing to save. */
  saveLabel?: string;
}

/**
 * `satisfies` checks the texts but keeps the literal keys, from which `SharingPanel` is derived.
 * `preferences` has no save label and no section in its group.
 */
export const visibilityPanels = {
  publication: {
    title: 'Profilo e pubblicazioni',
    description: 'Scegli quali informazioni professionali condividere e con quale pubblico.',
    closeLabel: 'Chiudi pubblicazione',
    saveLabel: 'Salva pubblicazione',
  },
  privacy: {
    title: 'Privacy del profilo',
    description: 'Gestisci recapiti, stato online e informazioni personali di lavoro.',
    closeLabel: 'Chiudi privacy',
    saveLabel: 'Salva privacy',
  },
  preferences: {
    title: 'Preferenze del profilo',
    description: 'Gestisci collegamento e condivisione dei tuoi ascolti.',
    closeLabel: 'Chiudi preferenze',
  },
} satisfies Record<string, PanelTexts>;
export type SharingPanel = keyof typeof visibilityPanels;

/**
 * Gives an empty list for `preferences`, so that panel yields no section changes.
 */
export const sectionsOfPanel = (panel: SharingPanel) =>
  sectionVisibilityCatalog.filter(({ group }) => group === panel);

type Levels = Readonly<Partial<Record<string, Visibility>>>;

/** Only what this panel changed: a save must not undo a choice made elsewhere. */
export function visibilityPanelChanges(panel: SharingPanel, baseline: Levels, draft: Levels) {
  // `hasOwn` refuses inherited names such as "toString", which a plain lookup would find.
  if (!Object.hasOwn(visibilityPanels, panel)) throw new Error('INVALID_WORKER_SHARING_PANEL');
  const changes: Partial<Record<SectionKey, Visibility>> = {};
  for (const { key } of sectionsOfPanel(panel)) {
    const level = draft[key];
    if (!level || !Object.hasOwn(ranks, level)) throw new Error('INVALID_WORKER_VISIBILITY');
    // A section missing from the baseline counts as changed whatever its level, even `private`.
    // With a baseline of `followers`, a draft of `followers` adds nothing and `public` is
    // recorded.
    if (level !== baseline[key]) changes[key] = level;
  }
  return changes;
}

/**
 * One widened section is enough. From `followers` to `public` is 2 > 1, so true; from `followers`
 * to `private` is 0 > 1, so false. A section missing from the baseline counts as private, so
 * setting it to `private` widens nothing, while `followers` does.
 */
export const widensAudience = (changes: Levels, baseline: Levels): boolean =>
  Object.entries(changes).some(
    ([key, level = 'private']) => ranks[level] > ranks[baseline[key] ?? 'private'],
  );
