import { counted } from '#core/display/format.ts';
import { isSameSkill, skillKey } from '#features/worker-profile/sections/evidence.records.ts';
import type { EditableSection } from '#features/worker-profile/sections/sections.records.ts';
import type { EndorsementService } from '../endorsements/endorsementCommands.records.ts';
import type { EvidenceLink, EvidenceType } from '../evidence/catalog.records.ts';
import type { WorkerEvidenceService } from '../evidence/evidenceCommands.records.ts';

export interface OwnProofServices {
  endorsementService: Pick<EndorsementService, 'getData'>;
  workerEvidenceService: Pick<WorkerEvidenceService, 'manageEvidence'>;
}

/** All that stands behind the skills of one's own profile. */
export interface OwnProofs {
  /** The skills that others have confirmed, once for each confirmation. */
  confirmed: readonly string[];
  links: readonly Pick<EvidenceLink, 'skill_key' | 'skill_name' | 'evidence_type' | 'source_id'>[];
  /** The proofs of a skill stay when only blanks, hyphens or capitals of its name change. */
  followCorrections: boolean;
}

interface ListItem {
  id?: string | null | undefined;
  name?: string | null | undefined;
  title?: string | null | undefined;
}

const typeOfList: Partial<Record<EditableSection, EvidenceType>> = {
  work_experiences: 'work_experience',
  education: 'education',
  certifications: 'certification',
  portfolio_items: 'portfolio',
};

/** What stood in the list and would no longer be found by what is tied to it. */
export function leavingItems(
  list: EditableSection,
  before: readonly ListItem[],
  after: readonly ListItem[],
): ListItem[] {
  if (list === 'languages') return [];
  const keyOf = ({ id, name }: ListItem) => (list === 'technical_skills' ? skillKey(name) : id);
  const kept = new Set(after.map(keyOf));
  return before.filter((item) => keyOf(item) && !kept.has(keyOf(item)));
}

const quoted = (names: readonly (string | null | undefined)[]) =>
  names.map((name) => `«${name?.trim()}»`).join(', ');

interface LossQuestion {
  title: string;
  text: string;
}

const asking = (names: string, text: string): LossQuestion => ({
  title: `Salvare senza le prove di ${names}?`,
  text,
});

/**
 * What to ask before a list is saved from which `leaving` go; null when no proof goes with them. `proofs` is
 * null when they could not be read.
 */
export function questionBeforeLoss(
  list: EditableSection,
  leaving: readonly ListItem[],
  after: readonly ListItem[],
  proofs: OwnProofs | null,
): LossQuestion | null {
  const type = typeOfList[list];
  if (!proofs) {
    const names = quoted(leaving.map(({ name, title }) => name || title));
    return asking(names, 'Se ha conferme di colleghi o prove collegate, non si vedranno più.');
  }
  if (type) {
    const backed = proofs.links.filter(
      (link) => link.evidence_type === type && leaving.some(({ id }) => id === link.source_id),
    );
    if (backed.length === 0) return null;
    const gone = leaving.filter(({ id }) => backed.some((link) => link.source_id === id));
    const skills = quoted([...new Set(backed.map(({ skill_name }) => skill_name))]);
    return {
      title: `Eliminare ${quoted(gone.map(({ title }) => title))}?`,
      text:
        gone.length === 1
          ? `È collegato come prova di ${skills}: non si vedrà più.`
          : `Sono collegati come prove di ${skills}: non si vedranno più.`,
    };
  }
  const isStill = ({ name }: ListItem) =>
    proofs.followCorrections && after.some((one) => isSameSkill(name, one.name));
  const lost = leaving.filter((skill) => !isStill(skill));
  const isLost = (key: string) => lost.some(({ name }) => skillKey(name) === key);
  const confirmed = proofs.confirmed.filter(isLost);
  const links = proofs.links.filter(({ skill_key }) => isLost(skill_key));
  const keys = new Set([...confirmed, ...links.map(({ skill_key }) => skill_key)]);
  if (keys.size === 0) return null;
  const what = [
    confirmed.length > 0 &&
      counted(confirmed.length, 'conferma di colleghi', 'conferme di colleghi'),
    links.length > 0 && counted(links.length, 'prova collegata', 'prove collegate'),
  ];
  const names = lost.filter(({ name }) => keys.has(skillKey(name))).map(({ name }) => name);
  return asking(
    quoted(names),
    `Spariscono dal profilo: ${what.filter(Boolean).join(' e ')}. Tornano se rimetti quel nome.`,
  );
}
