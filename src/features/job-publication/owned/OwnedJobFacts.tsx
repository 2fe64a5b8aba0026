/*
 * Two read-only sections about one announcement: the essential facts as tiles, and the contract
 * with a fold-out of requirements and pay details. Both take the same job record and hold no
 * state. Missing values are handled in two ways: a tile keeps its place and shows a fallback text,
 * while a contract line without content is left out.
 */
import { counted, formatNumber } from '#core/display/format.ts';
import { webAddress } from '#core/routing/address.ts';
import { entryOf } from '#features/job-publication/rules/values.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import {
  describeEmploymentRegime,
  formatPayAmount,
} from '#features/jobs/announcement/labels.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { AgendaIcon, ExternalIcon, JobsIcon, PeopleIcon, PlaceIcon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { ValueTile } from '#features/jobs/cards/ValueTile.tsx';
import { formatJobWhen, ownedJobRegimeLabels } from './ownedJobLabels.records.ts';

export function OwnedJobFacts({ job }: { job: JobRequest }) {
  // Each entry is an icon, label and value tuple; `as const` keeps the three positions typed apart
  // for the destructuring below. A null or 0 headcount stays falsy here and becomes 'Non indicato'
  // in the tile, whereas date and regime bring their own fallback.
  const facts = [
    [PlaceIcon, 'Luogo', job.location],
    [AgendaIcon, 'Quando', formatJobWhen(job, 'Da definire')],
    [PeopleIcon, 'Persone', job.workers_needed && formatNumber(job.workers_needed)],
    [JobsIcon, 'Rapporto', entryOf(ownedJobRegimeLabels, job.employment_regime) ?? 'Da completare'],
  ] as const;
  return (
    <section className="flex flex-col gap-2">
      <SectionHeading level={3}>Informazioni essenziali</SectionHeading>
      <div className="grid grid-cols-2 gap-2">
        {facts.map(([icon, label, value]) => (
          <ValueTile key={label} icon={icon} label={label} value={value || 'Non indicato'} />
        ))}
      </div>
    </section>
  );
}

const experienceLabels = { required: 'Obbligatoria', not_required: 'Non richiesta' };

/**
 * Builds the lines in display order, letting an absent detail leave a falsy slot that the final
 * filter drops. The first line is always there, since experience falls back to 'Preferibile'.
 */
function contractLines(job: JobRequest): string[] {
  const experience = entryOf(experienceLabels, job.experience_requirement) ?? 'Preferibile';
  // Null and 0 both give no suffix, so a job without a minimum reads just "Esperienza:
  // Obbligatoria".
  const years = job.min_experience_years
    ? ` · ${counted(job.min_experience_years, 'anno', 'anni')}`
    : '';
  // A skill may be a plain string or an object with skill_name; both become names, and empty ones
  // go before the join so that no stray comma appears.
  const skills = (job.required_skills ?? [])
    .map((one) => (typeof one === 'string' ? one : one.skill_name))
    .filter(Boolean);
  const superminimum = formatPayAmount(job.superminimum_monthly);
  return [
    `Esperienza: ${experience}${years}`,
    job.training_provided && 'Formazione prevista durante il lavoro',
    skills.length > 0 && `Competenze: ${skills.join(', ')}`,
    superminimum &&
      `Superminimo mensile: ${superminimum} € · ${job.superminimum_absorbable ? 'assorbibile' : 'non assorbibile'}`,
    job.variable_compensation_note,
    job.ccnl_not_applicable_reason,
  ].filter((line): line is string => Boolean(line));
}

export function OwnedJobContract({ job }: { job: JobRequest }) {
  const source = webAddress(job.ccnl_source_url);
  // `||` rather than `??`, so an empty name also gives way to the code. The level is shown beside
  // the contract name and does not appear without one.
  const level = job.ccnl_level_name || job.ccnl_level_code;
  return (
    <Card list as="section">
      <div className="p-4">
        <SectionHeading level={3}>Contratto e inquadramento</SectionHeading>
        <p className="mt-1">{describeEmploymentRegime(job).label}</p>
        {job.ccnl_name && (
          <p className="text-muted">{[job.ccnl_name, level].filter(Boolean).join(' · ')}</p>
        )}
      </div>
      <Disclosure title="Requisiti e dettagli economici">
        <div className="flex flex-col items-start gap-2 wrap-anywhere">
          {contractLines(job).map((line) => (
            <p key={line}>{line}</p>
          ))}
          {source && (
            <Button size="sm" icon={ExternalIcon} href={source}>
              Consulta la fonte contrattuale
            </Button>
          )}
        </div>
      </Disclosure>
    </Card>
  );
}
