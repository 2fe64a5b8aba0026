import {
  formatDate,
  formatEuro,
  formatNumber,
  missing,
  parseInstant,
} from '#core/display/format.ts';
import type { Tone } from '#core/display/tone.ts';

/** Somebody applies for a job, or is asked to take one. */
interface ApplicationKind {
  /** `job_offer`, `collaboration_offer`, or a plain application. */
  application_type?: string | null;
  /** The acting context published the job. */
  actor_is_job_owner?: boolean;
}

export const applicationStatusLabels: Readonly<Record<string, { label: string; tone: Tone }>> = {
  in_attesa: { label: 'In attesa', tone: 'amber' },
  accettata: { label: 'Accettata', tone: 'green' },
  rifiutata: { label: 'Non accolta', tone: 'grey' },
  scaduta: { label: 'Scaduta', tone: 'grey' },
  annullata: { label: 'Annullata', tone: 'grey' },
};

export const applicationListDefaultFilters = Object.freeze({
  direction: 'all',
  opportunity_scope: 'all',
});

export function applicationTypeLabel(application?: ApplicationKind | null): string {
  const type = application?.application_type;
  if (type === 'job_offer') return 'Proposta di lavoro';
  return type === 'collaboration_offer' ? 'Collaborazione' : 'Candidatura';
}

export const applicationCounterpart = <P>(
  application: ApplicationKind & { applicant?: P; job_owner?: P },
) => (application.actor_is_job_owner ? application.applicant : application.job_owner);

/** Who the other one is to the acting context. */
export function applicationRoleLabel({
  application_type: type,
  actor_is_job_owner: isOwner,
}: ApplicationKind): string {
  if (isOwner) {
    return type === 'job_offer' ? 'Destinatario della proposta' : 'Profilo candidato';
  }
  return type === 'job_offer' || type === 'collaboration_offer'
    ? 'Soggetto proponente'
    : 'Destinatario della candidatura';
}

/** Empty where there is no date, so that its line can be left out. */
export const formatApplicationDate = (date: string | null | undefined) =>
  parseInstant(date) ? formatDate(date) : '';

/** Null where there is no amount: its row is then not drawn. */
export function formatCcnlAmount(amount: number | string | null | undefined): string | null {
  const euros = formatEuro(amount);
  return euros === missing ? null : euros;
}

export function experienceYearsLabel(value: unknown): string | null {
  const years = Number(value);
  if (!Number.isFinite(years) || years <= 0) return null;
  return `${formatNumber(years)} ${years === 1 ? 'anno' : 'anni'} di esperienza`;
}
