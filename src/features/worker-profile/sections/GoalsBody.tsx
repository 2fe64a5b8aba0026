/*
 * Lays out career goals as the desired role, then free texts, then a bordered list of chip rows.
 * Texts and rows are first built as pairs of caption and content and then filtered, so an empty
 * one leaves no caption behind.
 */
import { Chip } from '#ui/marks/Chip.tsx';
import { engagementTypeLabels, workModeLabels } from '../hero/offers.records.ts';
import type { CareerGoals } from '../page/profile.records.ts';
import { Caption } from './kit.tsx';
import { labelOf } from './sections.records.ts';

export function GoalsBody({ goals }: { goals: CareerGoals }) {
  // Object.entries keeps the written order, so moving a line here moves it on the page. The
  // captions also serve as React keys and must differ within each group.
  const texts = Object.entries({
    'Obiettivo professionale': goals.professional_goal,
    'Cosa posso offrire': goals.value_proposition,
  }).filter(([, text]) => text);
  // Relocation has no row of its own but joins the work modes: with no modes and
  // willing_to_relocate set, that row still appears, holding one chip.
  const rows = Object.entries({
    'Settori di interesse': goals.interest_sectors ?? [],
    'Tipo di rapporto cercato': (goals.engagement_types ?? []).map((code) =>
      labelOf(engagementTypeLabels, code),
    ),
    'Modalità di lavoro': [
      ...(goals.work_modes ?? []).map((code) => labelOf(workModeLabels, code)),
      ...(goals.willing_to_relocate ? ['Disponibile al trasferimento'] : []),
    ],
  }).filter(([, words]) => words.length > 0);

  return (
    <>
      {goals.desired_role && (
        <div>
          <Caption>Lavoro desiderato</Caption>
          <p className="text-xl font-bold text-balance wrap-anywhere">{goals.desired_role}</p>
        </div>
      )}
      {texts.map(([caption, text]) => (
        <div key={caption}>
          <Caption>{caption}</Caption>
          <p className="mt-0.5 wrap-anywhere whitespace-pre-line">{text}</p>
        </div>
      ))}
      {rows.length > 0 && (
        <ul className="divide-y divide-line rounded-md border border-line">
          {rows.map(([caption, words]) => (
            <li key={caption} className="p-3">
              <Caption>{caption}</Caption>
              <p className="mt-2 flex flex-wrap gap-1.5">
                {words.map((word, index) => (
                  <Chip key={index}>{word}</Chip>
                ))}
              </p>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
