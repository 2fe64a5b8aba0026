/*
 * Shows the conditions of a job in one of two forms: a row of chips with the main ones, or a
 * titled section with all of them and a notice for the work path. Both start from the same lines,
 * and nothing is rendered when the job has no work path or no line is left.
 */
import {
  type ConditionedJob,
  type JobWorkPath,
  jobWorkPath,
} from '#features/job-publication/rules/modes.records.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { cx } from '#ui/cx.ts';
import { conditionLines } from '../announcement/conditionLines.records.ts';

const heading = 'Condizioni dell’opportunità';

/**
 * Partial on purpose of the type: a path without an entry gets no closing paragraph.
 */
const notices: Partial<Record<JobWorkPath, string>> = {
  freelance:
    'Partita IVA richiesta. Compenso al netto di IVA e contributi eventualmente applicabili.',
  stage:
    'Indennità dichiarata dall’ospitante; disciplina e attivazione da verificare con il promotore. Non è una promessa di assunzione.',
  flash:
    'Rapporto dichiarato dall’autore. L’annuncio non sostituisce la verifica dei requisiti né l’attivazione del rapporto.',
};

interface JobConditionsSummaryProps {
  job: (ConditionedJob & { compensation_period?: unknown }) | null | undefined;
  /** Only the main ones, as a row of chips. */
  compact?: boolean;
}

/** What an announcement declares, without the author's private declarations. */
export function JobConditionsSummary({ job, compact = false }: JobConditionsSummaryProps) {
  const path = jobWorkPath(job);
  // The full form keeps all lines; the compact form keeps those with `isMain`. A job with only
  // secondary lines therefore renders nothing when compact, yet has a full section.
  const lines = conditionLines(job).filter(({ isMain }) => isMain || !compact);
  if (!path || lines.length === 0) return null;

  if (compact) {
    return (
      <div role="group" aria-label={heading} className="flex flex-wrap gap-1.5">
        {lines.map(({ key, text }) => (
          <Chip key={key}>{text}</Chip>
        ))}
      </div>
    );
  }
  // The extra sentence is placed inside the notice paragraph, so it depends on the path having a
  // notice, which 'flash' does.
  const coversAllDays = path === 'flash' && job?.compensation_period === 'total';
  return (
    <section aria-label={heading} className="flex flex-col gap-3">
      <SectionHeading level={3}>{heading}</SectionHeading>
      <dl className="flex flex-wrap gap-x-4 gap-y-3">
        {lines.map(({ key, type, label, text }) => (
          <div
            key={key}
            className={cx('grow', type.startsWith('text') ? 'basis-full' : 'basis-2/5')}
          >
            <dt className="text-xs text-muted">{label}</dt>
            <dd className="whitespace-pre-line wrap-anywhere">{text}</dd>
          </div>
        ))}
      </dl>
      {notices[path] && (
        <p className="text-xs text-muted">
          {notices[path]}
          {coversAllDays && ' Il totale copre tutti i giorni indicati.'}
        </p>
      )}
    </section>
  );
}
