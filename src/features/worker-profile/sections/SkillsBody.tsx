/*
 * Shows a worker's skills as rows and, where there is something to say, a badge telling how well
 * the evidence supports each one. The evidence comes from a separate query: it is indexed once by
 * normalised skill name, and each row looks up its own summary in that index. The list holds the
 * key of the opened row, so the badge only reports a click, and the items unfold below it when the
 * keys match. Opening one row closes another that was open under a different key.
 */
import { useMemo, useState } from 'react';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import { ExpandIcon, InfoIcon, LinkIcon, VerifiedIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { experienceYearsText } from '../hero/offers.records.ts';
import type { SkillItem } from '../page/profile.records.ts';
import {
  type EvidenceItem,
  type EvidenceQuery,
  evidenceTypeLabels,
  isVerified,
  type SkillSummary,
  skillEvidenceLabel,
  skillEvidenceMap,
  skillEvidenceSummary,
} from './evidence.records.ts';
import { SectionChip, SectionRows } from './kit.tsx';
import { labelOf } from './sections.records.ts';

interface SkillsBodyProps {
  skills: readonly SkillItem[];
  evidenceQuery: EvidenceQuery | undefined;
  isOwner: boolean;
}

export function SkillsBody({ skills, evidenceQuery, isOwner }: SkillsBodyProps) {
  const evidenced = evidenceQuery?.data?.skills;
  // Toggling a badge renders the whole list again; the memo keeps the index from being rebuilt
  // while the query returns the same array. With no data yet, the undefined argument gives an
  // empty map.
  const summaries = useMemo(() => skillEvidenceMap(evidenced), [evidenced]);
  const [expanded, setExpanded] = useState<string | null>(null);
  // Until the evidence is read, nobody knows that a skill has none.
  const showsUnproven = isOwner && evidenceQuery?.isSuccess === true;
  return (
    <SectionRows>
      {skills.map((skill, index) => {
        // A null summary means no badge at all. That is what a visitor gets for a skill without
        // evidence, and what the owner gets too until the query has succeeded.
        const summary = skillEvidenceSummary(summaries, skill.name ?? '', showsUnproven);
        // Uses `||` and not `??`, so that an empty `skill_key` also falls back. An evidence record
        // known only by its name, shown at index 2 as "Cucina", is toggled under "Cucina-2".
        const key = summary?.skill_key || `${skill.name}-${index}`;
        return (
          <li key={skill.id ?? index} className="flex flex-col gap-2">
            <div className="flex items-start justify-between gap-3">
              <div className="min-w-0">
                <h3 className="font-semibold">{skill.name}</h3>
                <p className="text-xs text-muted">{skill.category}</p>
                {Number(skill.years_experience) > 0 && (
                  <p className="text-xs text-muted">
                    {experienceYearsText(skill.years_experience)} di esperienza
                  </p>
                )}
              </div>
              <span className="max-w-1/2 shrink-0">
                {skill.level && <SectionChip>{skill.level}</SectionChip>}
              </span>
            </div>
            {summary && (
              <SkillEvidenceBadge
                summary={summary}
                expanded={expanded === key}
                onToggle={() => setExpanded(expanded === key ? null : key)}
              />
            )}
            {summary && expanded === key && <SkillEvidenceList items={summary.evidence} />}
          </li>
        );
      })}
    </SectionRows>
  );
}

/**
 * One entry for each status a summary can have. A null status has none of its own and is drawn as
 * `unproven` by the badge.
 */
const looks = {
  verified: { tone: 'green', icon: VerifiedIcon },
  supported: { tone: 'sky', icon: LinkIcon },
  unproven: { tone: 'grey', icon: InfoIcon },
} as const;

function SkillEvidenceBadge(props: { summary: SkillSummary; expanded: boolean; onToggle(): void }) {
  const { summary, expanded, onToggle } = props;
  // The status alone does not make a badge open. A skill marked "verified" in its record but with
  // no items has a count of 0, so it keeps its green pill, without an arrow.
  const opens = summary.evidence_count > 0;
  const pill = (
    <StatusPill {...looks[summary.evidence_status ?? 'unproven']} className="self-start">
      {skillEvidenceLabel(summary)}
      {opens && <ExpandIcon className={cx('size-3.5', expanded && 'rotate-180')} />}
    </StatusPill>
  );
  // With nothing to unfold the pill stays plain text; a button here would announce an expandable
  // list that does not exist.
  if (!opens) return pill;
  return (
    <Pressable
      aria-expanded={expanded}
      className="ql-press ql-reach flex self-start rounded-full"
      onClick={onToggle}
    >
      {pill}
    </Pressable>
  );
}

/**
 * Each item is shown in one of two ways: "verified" as Verificata in green, whatever else, a
 * missing status included, as Collegata. A type that is not in the label table reads "Prova
 * professionale" instead of its raw code.
 */
function SkillEvidenceList({ items }: { items: readonly EvidenceItem[] }) {
  return (
    <ul className="flex flex-col gap-3 rounded-md bg-sunken p-3 text-xs">
      {items.map((item, index) => (
        <li key={index}>
          <p className="flex justify-between gap-3 font-semibold">
            <span className="truncate">{item.title}</span>
            <span className={cx('shrink-0', isVerified(item) ? 'text-green-ink' : 'text-sky-ink')}>
              {isVerified(item) ? 'Verificata' : 'Collegata'}
            </span>
          </p>
          <p className="text-muted">
            {labelOf(evidenceTypeLabels, item.type ?? '', 'Prova professionale')}
          </p>
          {item.public_note && <p className="mt-1">{item.public_note}</p>}
        </li>
      ))}
    </ul>
  );
}
