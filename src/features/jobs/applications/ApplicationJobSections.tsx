import type { ReactNode } from 'react';
import { counted } from '#core/display/format.ts';
import { webAddress } from '#core/routing/address.ts';
import { entryOf } from '#features/job-publication/rules/values.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ExternalIcon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { JobDetails } from '../announcement/job.records.ts';
import { describeEmploymentRegime } from '../announcement/labels.records.ts';
import { SpecificRequirementsList } from '../announcement/SpecificRequirementsList.tsx';
import { describeDays, paysForItsDays } from '../announcement/workDays.records.ts';
import { JobConditionsSummary } from '../cards/JobConditionsSummary.tsx';
import { ValueTile } from '../cards/ValueTile.tsx';
import {
  applicationPathLabel,
  applicationPayLabel,
  formatCcnlAmount,
} from './application.records.ts';
import { ChangedTerms } from './ChangedTerms.tsx';
import { DetailField } from './DetailField.tsx';
import type { JobApplication } from './jobApplication.records.ts';

const contractTypes = {
  flash: 'Lavoro Flash',
  contratto: 'Contratto di lavoro',
  freelance: 'Freelance',
  stage: 'Stage o tirocinio',
};
const experienceLabels = {
  required: 'Esperienza richiesta',
  preferred: 'Esperienza preferibile',
  not_required: 'Esperienza non richiesta',
};
const fields = 'grid grid-cols-2 gap-x-4 gap-y-3';

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-2">
      <SectionHeading level={3}>{title}</SectionHeading>
      {children}
    </section>
  );
}

/** The job of an application, on the terms that an answer gives or gave it. */
export function ApplicationJobSections({ app }: { app: JobApplication }) {
  const { job, job_owner: owner } = app;
  const isEmployed = job.employment_regime === 'subordinate';
  const otherRegime = job.employment_regime && describeEmploymentRegime(job).label;
  const hours = [job.time_start, job.time_end].filter(Boolean).join(' – ');
  return (
    <>
      <section className="flex flex-col gap-3">
        <div>
          <p className="text-xs font-semibold text-accent">{applicationPathLabel(app)}</p>
          <h2 className="text-xl font-bold text-balance wrap-anywhere">
            {job.title || 'Annuncio non più disponibile'}
          </h2>
          {owner.name && <p className="text-muted">Pubblicata da {owner.name}</p>}
        </div>
        <div className="grid grid-cols-2 gap-2">
          <ValueTile label="Compenso" value={applicationPayLabel(job)} />
          <ValueTile label="Sede di lavoro" value={job.location || 'Non indicata'} />
        </div>
      </section>
      {app.status === 'accettata' && <ChangedTerms accepted={job} changed={app.changed_job} />}
      {app.status === 'in_attesa' && (
        <ChangedTerms accepted={job} changed={app.changed_job} title="Cambiato dopo l’invio">
          <p className="mt-2">
            Se questa proposta viene accettata, valgono le condizioni di prima.
            {paysForItsDays(job) && ' Una somma totale è in proporzione ai giorni di adesso.'}
          </p>
        </ChangedTerms>
      )}
      <JobConditionsSummary job={job} />
      <SpecificRequirementsList value={job.specific_requirements} />
      <Section title="Descrizione della posizione">
        <p className="whitespace-pre-line wrap-anywhere">
          {job.description || 'Descrizione non disponibile.'}
        </p>
      </Section>
      <Section title="Condizioni dell’offerta">
        <dl className={fields}>
          <DetailField
            label="Rapporto professionale"
            value={isEmployed ? 'Lavoro subordinato' : otherRegime}
          />
          <DetailField
            label="Tipologia contrattuale"
            value={entryOf(contractTypes, job.contract_type ?? '') ?? job.contract_type}
          />
          <DetailField label="Data prevista" value={describeDays(job) || 'Non indicata'} />
          <DetailField label="Fascia oraria" value={hours} />
          <DetailField label="Posizioni disponibili" value={job.workers_needed} />
          <DetailField
            label="Priorità della ricerca"
            value={job.urgency === 'alta' && 'Ricerca urgente'}
          />
        </dl>
      </Section>
      <Requirements job={job} />
      {isEmployed && <CollectiveAgreement job={job} open={app.can_decide} />}
      {!isEmployed && job.ccnl_not_applicable_reason && (
        <p className="text-muted wrap-anywhere">{job.ccnl_not_applicable_reason}</p>
      )}
    </>
  );
}

function Requirements({ job }: { job: JobDetails }) {
  const { experience_requirement: wanted, min_experience_years: years } = job;
  const experience = wanted && (entryOf(experienceLabels, wanted) ?? 'Esperienza da concordare');
  const atLeast = years && years > 0 ? ` · almeno ${counted(years, 'anno', 'anni')}` : '';
  const lines = [
    experience && experience + atLeast,
    job.training_provided && 'Formazione prevista',
    job.open_to_junior && 'Aperto a profili junior',
    job.open_to_career_switcher && 'Aperto a chi cambia percorso professionale',
  ].flatMap((line) => line || []);
  if (lines.length === 0) return null;
  return (
    <Section title="Requisiti professionali">
      <ul className="flex flex-col gap-1.5">
        {lines.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
    </Section>
  );
}

interface CollectiveAgreementProps {
  job: JobDetails;
  /** Nobody says yes to pay that they have not seen. */
  open: boolean;
}

function CollectiveAgreement({ job, open }: CollectiveAgreementProps) {
  const source = webAddress(job.ccnl_source_url);
  const extra = formatCcnlAmount(job.superminimum_monthly || null);
  const absorbable = job.superminimum_absorbable ? 'assorbibile' : 'non assorbibile';
  return (
    <Card flush>
      <Disclosure title="Inquadramento contrattuale e CCNL" open={open}>
        <div className="flex flex-col gap-3">
          <div>
            <p className="font-semibold">{job.ccnl_name || 'Contratto non indicato'}</p>
            <p className="text-muted">{describeEmploymentRegime(job).label}</p>
            {job.ccnl_role_summary && <p className="text-muted">{job.ccnl_role_summary}</p>}
          </div>
          <dl className={fields}>
            <DetailField label="Ore settimanali CCNL · tempo pieno" value={job.ccnl_weekly_hours} />
            <DetailField label="Mensilità" value={job.ccnl_monthly_payments} />
            <DetailField
              label="Minimo mensile lordo · tempo pieno"
              value={formatCcnlAmount(job.ccnl_minimum_monthly_gross)}
            />
            <DetailField
              label="Minimo annuale lordo · tempo pieno"
              value={formatCcnlAmount(job.ccnl_minimum_annual_gross)}
            />
            <DetailField
              label="Minimo orario lordo"
              value={formatCcnlAmount(job.ccnl_minimum_hourly_gross)}
            />
            <DetailField label="Superminimo mensile" value={extra && `${extra} · ${absorbable}`} />
          </dl>
          {job.variable_compensation_note && (
            <p className="whitespace-pre-line wrap-anywhere">{job.variable_compensation_note}</p>
          )}
          {source && (
            <Button
              href={source}
              icon={ExternalIcon}
              variant="outline"
              size="sm"
              className="self-start"
            >
              Fonte contrattuale
            </Button>
          )}
        </div>
      </Disclosure>
    </Card>
  );
}
