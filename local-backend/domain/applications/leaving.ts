import { formatEuro } from '#core/display/format.ts';
import { labelOf, periodUnitLabels } from '#features/jobs/agreements/labels.records.ts';
import { formatJobDates } from '#features/jobs/announcement/labels.records.ts';
import { workEnds } from '#features/jobs/announcement/workHours.records.ts';
import type { Tools } from '../../core/tools.ts';
import { type AgreementRow, documentOf, hasBegun, isUnsettled } from '../agreements/agreements.ts';
import type { Party } from '../contexts.ts';
import { isPresent } from '../identities.ts';
import { findJob } from '../jobs/announcements.ts';
import { notify } from '../notifications.ts';
import {
  type ApplicationRow,
  applicationState,
  areInContact,
  counterpartOf,
} from './applications.ts';
import { endings } from './endings.ts';
import { tellOfApplication } from './notices.ts';
import { agreedTerms, termDetails } from './terms.ts';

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
    const { compensation_period, total_amount, unit_amount } = terms;
    const sum = total_amount
      ? formatEuro(total_amount)
      : `${formatEuro(unit_amount)} / ${labelOf(periodUnitLabels, compensation_period)}`;
    notify(tools, {
      to: { type: 'worker', id: row.worker_id },
      type: 'agreement_update',
      title: 'Compenso da verificare',
      message: `Chi ti aveva affidato un lavoro (${formatJobDates(terms)}, ${sum}) ha lasciato Quillorant, e non risulta ancora che tu abbia ricevuto la somma. Sentitevi direttamente. Quando arriva, confermala in Lavoro, sotto «Accordi».`,
      entity: { type: 'work_agreement', id: row.id },
      metadata: { agreement_id: row.id, status: row.status },
    });
  }
}

/**
 * Called before a worker is erased or a company closes, for whoever counts on them. It names nobody
 * and quotes no erased announcement, and is nobody's own: what an erased worker caused is deleted.
 */
export function tellOfLeaving(tools: Tools, party: Party): void {
  const { db, now } = tools;
  tellWhoIsOwed(tools, party);
  const rows = db.all<ApplicationRow>(
    "SELECT * FROM job_application WHERE ? IN (applicant_id, job_author_id) AND status <> 'rifiutata'",
    party.id,
  );
  for (const row of rows) {
    if (!areInContact(db, row.applicant_id, row.job_author_id)) continue;
    const job = findJob(db, row.job_id)!;
    const details = { ...termDetails(job), ...agreedTerms(tools, row) };
    const { status } = applicationState(tools, row);
    const isAuthor = row.job_author_id === party.id;
    const isAhead = (workEnds(details) ?? 0) > Date.parse(now);
    const to = counterpartOf(row, party);
    const days = formatJobDates(details);
    if (status === 'accettata' && isAhead) {
      const title = 'Lavoro da verificare';
      const message = isAuthor
        ? `Chi ti aveva accettato per un lavoro (${days}) ha lasciato Quillorant. Prima di contarci, sentitevi direttamente.`
        : `Chi avevi accettato per «${job.title}» (${days}) ha lasciato Quillorant. Verifica se puoi ancora contarci.`;
      tellOfApplication(tools, { to, row, title, message });
    }
    if (status === 'in_attesa' && isAuthor && party.type === 'worker') {
      const message = `Chi cercava per un lavoro (${days}) ha lasciato Quillorant. ${endings[row.application_type]}`;
      tellOfApplication(tools, { to, row, title: 'Annuncio chiuso', message });
    }
  }
}
