/*
 * Names the sections of the profile editor, groups them for a picker and maps a picked key back to
 * its editor. Quick sections and structured lists share one key space: the first use their bare
 * name, the second a prefix, because 'education' exists in both. workerSectionOptions puts the
 * keys together and editorOfSection takes them apart, so both rely on the same prefix.
 */
import type { EditableSection } from '#features/worker-profile/sections/sections.records.ts';

export const editorSectionTitles = {
  basic: 'Identità e presentazione',
  goals: 'Obiettivi e lavoro desiderato',
  flash: 'Lavori Flash',
  contract: 'Contratti e collaborazioni',
  education: 'Formazione e settori',
  contacts: 'Contatti di lavoro',
  social: 'Sito e social',
  availability: 'Visibilità e disponibilità',
} as const;
export type QuickSection = keyof typeof editorSectionTitles;

export const structuredListTitles: Readonly<Record<EditableSection, string>> = {
  technical_skills: 'Competenze',
  languages: 'Lingue',
  work_experiences: 'Esperienze',
  education: 'Formazione',
  certifications: 'Certificazioni',
  portfolio_items: 'Portfolio',
};

export const editorSectionGroups = {
  profile: 'Il tuo profilo',
  work: 'Lavoro e disponibilità',
  experience: 'Competenze e percorsi',
} as const;

const listPrefix = 'structured:';

/**
 * A key that is not listed falls to 'profile', even an unknown one, so a new work section has to
 * be added to the array here.
 */
export function sectionGroupOf(key: string): keyof typeof editorSectionGroups {
  if (key.startsWith(listPrefix) || key === 'education') return 'experience';
  return ['goals', 'flash', 'contract', 'availability'].includes(key) ? 'work' : 'profile';
}

export interface SectionOption {
  key: string;
  label: string;
  /** The heading that it stands under. */
  group?: string;
}

/** What the picker of both editors offers. */
export const workerSectionOptions: readonly SectionOption[] = [
  ...Object.entries(editorSectionTitles),
  ...Object.entries(structuredListTitles).map(
    ([list, label]) => [listPrefix + list, label] as const,
  ),
].map(([key, label]) => ({ key, label, group: editorSectionGroups[sectionGroupOf(key)] }));

/** Which editor a key of the picker opens; null for an unknown one. */
export function editorOfSection(key: string) {
  // The own-property check keeps inherited names such as 'toString' out, and the cast below relies
  // on it.
  if (Object.hasOwn(editorSectionTitles, key)) {
    return { kind: 'quick', section: key as QuickSection } as const;
  }
  // A bare 'languages' must not open a list, while 'structured:languages' does.
  const list = key.startsWith(listPrefix) ? key.slice(listPrefix.length) : '';
  if (!Object.hasOwn(structuredListTitles, list)) return null;
  return { kind: 'structured', list: list as EditableSection } as const;
}
