/*
 * Turns applications into the Italian labels, sentences and paths that a screen shows. The
 * functions keep no state and call no service. What most depends on is the application type,
 * together with whether the acting context published the job, since these two tell who sent the
 * application and who must answer it. Null or an empty string tells the caller that there is
 * nothing to show.
 */
import { counted, formatDate, formatEuro, missing, parseInstant } from '#core/display/format.ts';
import type { Tone } from '#core/display/tone.ts';
import { profilePath } from '#core/routing/paths.ts';
import { entryOf } from '#features/job-publication/rules/values.records.ts';
import type { JobDetails } from '../announcement/job.records.ts';
import { formatJobPay } from '../announcement/labels.records.ts';
import type { ApplicationIdentity, JobApplication } from './jobApplication.records.ts';

/** Somebody applies for a job, or is asked to take one. */
interface ApplicationKind {
  /** `job_offer`, `collaboration_offer`, or a plain application. */
  application_type?: string | null;
  /** The acting context published the job. */
  actor_is_job_owner?: boolean;
}

/**
 * The keys are plain strings, so a status outside the table gives undefined at run time.
 * `ApplicationStatusBadge` has its own words for that case.
 */
export const applicationStatusLabels: Readonly<Record<string, { label: string; tone: Tone }>> = {
  in_attesa: { label: 'In attesa', tone: 'amber' },
  accettata: { label: 'Accettata', tone: 'green' },
  rifiutata: { label: 'Non accolta', tone: 'grey' },
  scaduta: { label: 'Scaduta', tone: 'grey' },
  annullata: { label: 'Annullata', tone: 'grey' },
};

/**
 * Frozen because all importers share this one object: changed filters need a copy.
 */
export const applicationListDefaultFilters = Object.freeze({
  direction: 'all',
  opportunity_scope: 'all',
});

/**
 * Whatever is not one of the two offers counts as a plain application, a missing application
 * included.
 */
export function applicationTypeLabel(application?: ApplicationKind | null): string {
  const type = application?.application_type;
  if (type === 'job_offer') return 'Proposta di lavoro';
  return type === 'collaboration_offer' ? 'Collaborazione' : 'Candidatura';
}

/**
 * Generic in the party, so it works for full identities as well as for plain names. A missing
 * owner flag counts as false and gives the job owner.
 */
export const applicationCounterpart = <P>(
  application: ApplicationKind & { applicant: P; job_owner: P },
) => (application.actor_is_job_owner ? application.applicant : application.job_owner);

/** Who the other one is to the acting context. */
export function applicationRoleLabel({
  application_type: type,
  actor_is_job_owner: isOwner,
}: ApplicationKind): string {
  // On the owner's side only a job offer went out, so the other one is its recipient. The two
  // other types came in from a candidate.
  if (isOwner) {
    return type === 'job_offer' ? 'Destinatario della proposta' : 'Profilo candidato';
  }
  if (type === 'job_offer') return 'Soggetto proponente';
  // A company proposes itself to whoever published the job.
  return type === 'collaboration_offer'
    ? 'Destinatario della proposta'
    : 'Destinatario della candidatura';
}

/** Empty where there is no date, so that its line can be left out. */
export const formatApplicationDate = (date: string | null | undefined) =>
  parseInstant(date) ? formatDate(date) : '';

/** Null where there is no amount: its row is then not drawn. */
export function formatCcnlAmount(amount: number | string | null | undefined): string | null {
  // Compares with the placeholder that `formatEuro` gives for what is no amount. Zero is an
  // amount: 0 gives "0,00 €", while "molto" gives null.
  const euros = formatEuro(amount);
  return euros === missing ? null : euros;
}

export function experienceYearsLabel(value: unknown): string | null {
  // `Number` turns null into 0 and undefined into NaN, so both end as null on the next line, as do
  // negative values and words. The string "2" passes as 2.
  const years = Number(value);
  if (!Number.isFinite(years) || years <= 0) return null;
  return `${counted(years, 'anno', 'anni')} di esperienza`;
}

/**
 * Only an explicit false hides the pay. A missing job or flag goes on to `formatJobPay`.
 */
export const applicationPayLabel = (job: JobDetails | null | undefined) =>
  job?.compensation_visible === false
    ? 'Compenso non disponibile'
    : formatJobPay(job, { missingLabel: 'Compenso non indicato' });

export const applicationPathLabel = ({ opportunity_scope: scope }: JobApplication) =>
  scope === 'flash' ? 'Lavoro Flash' : 'Opportunità di carriera';

/**
 * The path worked out from the identity comes first; the one carried by the record is used only
 * when there is none.
 */
export const applicationProfilePath = (identity: ApplicationIdentity) =>
  profilePath(identity) ?? identity.profile_path ?? null;

const historyReasons = {
  applicant_unavailable: 'Il profilo candidato non è più disponibile.',
  job_owner_unavailable: 'Il profilo che ha pubblicato l’opportunità non è più disponibile.',
  job_unavailable: 'L’opportunità non è più disponibile.',
  job_closed: 'L’opportunità è stata chiusa.',
  job_unconfirmed: 'L’opportunità non è stata confermata.',
  job_expired: 'L’opportunità ha superato la data di validità.',
};

/**
 * A code outside the table gives null, and `applicationStatusText` then falls back on its general
 * sentence.
 */
export const applicationHistoryReason = (app: Pick<JobApplication, 'history_reason'>) =>
  entryOf(historyReasons, app.history_reason ?? '') ?? null;

/** Where it stands, and what comes next. */
export function applicationStatusText(app: JobApplication): string {
  // Comes before the status, so it wins even over an accepted application. Null and undefined do
  // not count as a lost contact.
  if (app.contact_available === false)
    return 'Il contatto con questo profilo non è disponibile. Puoi ancora consultare i dettagli della proposta.';
  const reason = applicationHistoryReason(app);
  // Has no case for `in_attesa`: a waiting application leaves the switch and is told apart by
  // rights below.
  switch (app.status) {
    case 'scaduta':
      return reason ?? 'Questa candidatura è scaduta ed è stata spostata nello storico.';
    case 'annullata':
      return reason ?? 'Questa candidatura è stata annullata ed è disponibile nello storico.';
    case 'accettata':
      return app.chat_available
        ? 'La proposta è stata accolta. Potete proseguire in chat per concordare i prossimi passi.'
        : 'La proposta è stata accolta. La chat per questa candidatura non è ancora disponibile.';
    case 'rifiutata':
      return 'Questa proposta non è stata accolta. I dettagli restano consultabili qui.';
  }
  if (app.can_decide)
    return 'Valuta il profilo e i dettagli prima di rispondere. Accettare non equivale a firmare un accordo.';
  // Applications and collaboration offers come in to the owner, so an owner without the right to
  // decide is sent to another member. A job offer is the owner's own, hence the sentence for
  // something sent.
  return app.actor_is_job_owner && app.application_type !== 'job_offer'
    ? 'Puoi consultare questa proposta. Per rispondere serve un membro autorizzato dell’azienda.'
    : 'La proposta è stata inviata. Troverai qui la risposta del destinatario.';
}
