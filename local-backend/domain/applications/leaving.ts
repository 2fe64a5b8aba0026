import { formatEuro } from '#core/display/format.ts';
import { labelOf, periodUnitLabels } from '#features/jobs/agreements/labels.records.ts';
import { formatJobDates } from '#features/jobs/announcement/labels.records.ts';
import { lastDayOf, workEnds } from '#features/jobs/announcement/workHours.records.ts';
import { day } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import { announceInAgendas } from '../agenda/hints.ts';
import { type AgreementRow, documentOf, hasBegun, isUnsettled } from '../agreements/agreements.ts';
import type { AgreementDocument } from '../agreements/document.ts';
import type { Party } from '../contexts.ts';
import { isPresent } from '../identities.ts';
import { notify } from '../notifications.ts';
import {
  type ApplicationRow,
  applicationState,
  counterpartOf,
  hearOfEachOther,
} from './applications.ts';
import { endings } from './endings.ts';
import { nameOf, tellOfApplication } from './notices.ts';
import { agreedTerms, knownJobOf, termDetails } from './terms.ts';

/** A company is named, since its announcements no longer do so; a person who is erased is not. */
const whoever = (tools: Tools, party: Party, did: string) =>
  party.type === 'company' ? `${nameOf(tools, party)}, che ${did},` : `Chi ${did}`;

function sumOf({ compensation_period, total_amount, unit_amount }: AgreementDocument['terms']) {
  return total_amount
    ? formatEuro(total_amount)
    : `${formatEuro(unit_amount)} / ${labelOf(periodUnitLabels, compensation_period)}`;
}

/** Neither a block nor the end of the work may keep anybody from hearing that their money is at stake. */
function tellWhoIsOwed(tools: Tools, employer: Party): void {
  const { db } = tools;
  const rows = db.all<AgreementRow>(
    'SELECT * FROM work_agreement WHERE employer_id = ?',
    employer.id,
  );
  for (const row of rows) {
    if (!isUnsettled(row) || !hasBegun(tools, row) || !isPresent(db, row.worker_id)) continue;
    const { terms } = documentOf(row);
    const who = whoever(
      tools,
      employer,
      `ti aveva affidato un lavoro (${formatJobDates(terms)}, ${sumOf(terms)})`,
    );
    notify(tools, {
      to: { type: 'worker', id: row.worker_id },
      type: 'agreement_update',
      title: 'Compenso da verificare',
      message: `${who} ha lasciato Quillorant, e non risulta ancora che tu abbia ricevuto la somma. Sentitevi direttamente. Quando arriva, confermala in Lavoro, sotto «Accordi».`,
      entity: { type: 'work_agreement', id: row.id },
      metadata: { agreement_id: row.id, status: row.status },
    });
  }
}

/** Also where the employer has yet to confirm that the work was done: they owe it all the same. */
const paidOrDue = `SELECT * FROM work_agreement WHERE worker_id = ? AND status <> 'completed' AND id IN (
  SELECT agreement_id FROM work_agreement_event
  WHERE action IN ('request_completion', 'confirm_completion', 'report_payment'))`;

/** The agreement is erased with the worker, and every notice about it: this one speaks of the application. */
function tellWhoOwes(tools: Tools, worker: Party): void {
  const { db } = tools;
  for (const row of db.all<AgreementRow>(paidOrDue, worker.id)) {
    if (!isPresent(db, row.employer_id)) continue;
    const { terms } = documentOf(row);
    const work = `«${row.title}» (${formatJobDates(terms)}, ${sumOf(terms)})`;
    const payment = row.payment_reference
      ? `Avevi dichiarato il pagamento con il riferimento «${row.payment_reference}»: la conferma non arriverà più.`
      : 'Il pagamento non risulta ancora dichiarato: se manca, sentitevi direttamente.';
    notify(tools, {
      to: { type: row.employer_type, id: row.employer_id },
      type: 'application_status',
      title: 'Compenso da verificare',
      message: `Chi ha lavorato per te a ${work} ha lasciato Quillorant. ${payment}`,
      entity: { type: 'job_application', id: row.application_id },
      metadata: {
        application_id: row.application_id,
        job_request_id: row.job_id,
        status: 'accettata',
      },
    });
  }
}

/** Nothing says whether work without an agreement was paid. After so long it was, or they have asked. */
const mayBeOwedFor = 90 * day;

/**
 * Called before a worker is erased or a company closes, for whoever counts on them. It names no
 * person and quotes no erased announcement, and is nobody's own: what an erased worker caused is deleted.
 */
export function tellOfLeaving(tools: Tools, party: Party): void {
  const { db, now } = tools;
  tellWhoIsOwed(tools, party);
  tellWhoOwes(tools, party);
  const rows = db.all<ApplicationRow>(
    "SELECT * FROM job_application WHERE ? IN (applicant_id, job_author_id) AND status <> 'rifiutata'",
    party.id,
  );
  for (const row of rows) {
    const to = counterpartOf(row, party);
    announceInAgendas(tools, to.id);
    const tell = (title: string, message: string) =>
      tellOfApplication(tools, { to, row, title, message });
    const job = knownJobOf(db, row);
    const announced = termDetails(job);
    const agreed = agreedTerms(tools, row);
    const details = { ...announced, date_end: lastDayOf(announced), ...agreed };
    const days = formatJobDates(details);
    const sinceEnd = Date.parse(now) - (workEnds(details) ?? 0);
    const { status } = applicationState(tools, row);
    const isAuthor = row.job_author_id === party.id;
    const isAccepted = status === 'accettata';
    const employer = whoever(tools, party, `ti aveva accettato per un lavoro (${days})`);
    const mayBeOwed = isAuthor && !agreed && sinceEnd >= 0 && sinceEnd < mayBeOwedFor;
    if (isAccepted && mayBeOwed && isPresent(db, to.id)) {
      tell(
        'Compenso da verificare',
        `${employer} ha lasciato Quillorant. Se aspetti ancora il compenso, sentitevi direttamente.`,
      );
    }
    if (!hearOfEachOther(db, row)) continue;
    if (isAccepted && sinceEnd < 0) {
      tell(
        'Lavoro da verificare',
        isAuthor
          ? `${employer} ha lasciato Quillorant. Prima di contarci, sentitevi direttamente.`
          : `Chi avevi accettato per «${job.title}» (${days}) ha lasciato Quillorant. Verifica se puoi ancora contarci.`,
      );
    }
    if (status === 'in_attesa' && isAuthor && party.type === 'worker') {
      tell(
        'Annuncio chiuso',
        `Chi cercava per un lavoro (${days}) ha lasciato Quillorant. ${endings[row.application_type]}`,
      );
    }
  }
}
