/*
 * Drafts work agreements and moves them from step to step. `createAgreement` and
 * `advanceAgreement` first compare an expected revision and the current status, then write the
 * row, and end in `recordStep`, which logs the event, hints both agendas and tells the other
 * party. `steps` gives the status and wording that follow from an action, while `actionsFor`
 * decides whether the action is open. Terms that the worker refused come back to
 * `createAgreement`, which writes the new draft over the same row.
 */
import type { Checked } from '#core/data/exact.ts';
import type {
  AgreementAction,
  AgreementStatus,
} from '#features/jobs/agreements/agreement.records.ts';
import { paymentMethodsFor } from '#features/jobs/agreements/labels.records.ts';
import notifications from '../../channels/notifications.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { announceInAgendas } from '../agenda/hints.ts';
import {
  applicationRevision,
  areInContact,
  requireApplication,
} from '../applications/applications.ts';
import { changedJobOf, jobOf } from '../applications/terms.ts';
import { isOwnContext, type Party } from '../contexts.ts';
import { identityCard, isPresent } from '../identities.ts';
import { publicJobRecord } from '../jobs/announcements.ts';
import { notify } from '../notifications.ts';
import {
  actionsFor,
  type AgreementRow,
  type Call,
  documentOf,
  requireAgreement,
  roleIn,
} from './agreements.ts';
import { draftDocument, type proposedTerms } from './document.ts';

type Outcome = readonly [status: AgreementStatus, title: string, did: string];

/** Where each step leads, and what the other party is told. */
const steps: Record<AgreementAction | 'create', Outcome> = {
  create: ['pending_worker', 'Accordo da confermare', 'ha preparato la scheda d’incarico per'],
  confirm_terms: ['accepted', 'Termini confermati', 'ha confermato i termini di'],
  request_completion: ['completion_requested', 'Conclusione da confermare', 'dichiara concluso'],
  confirm_completion: ['payment_due', 'Lavoro concluso', 'ha confermato la conclusione di'],
  report_payment: ['payment_reported', 'Pagamento dichiarato', 'dichiara di aver pagato'],
  confirm_payment: ['completed', 'Accordo concluso', 'ha ricevuto la somma per'],
  dispute: ['disputed', 'Accordo contestato', 'ha segnalato una contestazione su'],
};
/** A dispute about terms that nobody has confirmed yet asks for better ones. */
const refusal: Outcome = [
  'pending_employer',
  'Termini da correggere',
  'ha contestato i termini di',
];

/**
 * Must run after the row is written: it reads the row again, so the event carries the new
 * revision, which for a first draft is not named in the insert. The outcome can be passed in
 * because a dispute leads to one of two statuses.
 */
function recordStep(
  tools: Tools,
  by: Party,
  id: string,
  action: keyof typeof steps,
  [status, title, did]: Outcome = steps[action],
): AgreementRow {
  const { db, now } = tools;
  const row = requireAgreement(db, by, id);
  const role = roleIn(row, by);
  const event = { agreement_id: id, revision: row.revision, action, role, created_at: now };
  db.insert('work_agreement_event', event);
  announceInAgendas(tools, row.worker_id, row.employer_id);
  // What was asked of them has left their inbox.
  tools.hint(notifications, by.id);
  const employer = { type: row.employer_type, id: row.employer_id };
  notify(tools, {
    to: role === 'worker' ? employer : { type: 'worker', id: row.worker_id },
    by,
    type: 'agreement_update',
    title,
    message: `${identityCard(db, by.type, by.id)?.name} ${did} «${row.title}». La scheda è in Lavoro, sotto «Accordi».`,
    entity: { type: 'work_agreement', id },
    metadata: { agreement_id: id, status },
  });
  return row;
}

interface Creation {
  application_id: string;
  expected_revision: number;
  terms: Checked<typeof proposedTerms>;
  notes?: string | null;
}

export function createAgreement(tools: Tools & Call, asked: Creation): AgreementRow {
  const { db, now, account, context: employer } = tools;
  const application = requireApplication(db, employer, asked.application_id);
  const { applicant_id: worker_id, job_id } = application;
  // The applicant finds the application too and is turned away here with 403; somebody who is
  // neither party has already got 404.
  if (application.job_author_id !== employer.id) refuse(403, 'not_allowed');
  // Whoever has joined the employer's team would set their own pay, and confirm it as the worker.
  if (isOwnContext(db, account, worker_id)) refuse(403, 'own_agreement');
  const earlier = db.get<AgreementRow>(
    'SELECT * FROM work_agreement WHERE application_id = ?',
    application.id,
  );
  // A first draft needs both sides in contact. A redraft asks merely that the worker is still
  // present, so a block set in between does not stop the correction of terms. The expected
  // revision is that of the application, not of the agreement: it is 2 once the application is
  // decided.
  const isEligible =
    application.status === 'accettata' &&
    application.applicant_type === 'worker' &&
    applicationRevision(application) === asked.expected_revision &&
    (earlier ? isPresent(db, worker_id) : areInContact(db, employer.id, worker_id));
  if (!isEligible) refuse(409, 'application_changed');
  if (earlier && earlier.status !== 'pending_employer') refuse(409, 'agreement_exists');

  // The announcement as kept with the application is the basis, and a later change is passed
  // beside it. Without such a change the same job serves as both readings.
  const job = publicJobRecord(tools, jobOf(tools, application));
  const { name } = identityCard(db, 'worker', worker_id)!;
  const id = earlier?.id ?? newId();
  const draft = {
    title: job.title,
    document: draftDocument(
      job,
      changedJobOf(tools, application) ?? job,
      name,
      asked.terms,
      asked.notes ?? '',
    ),
    updated_at: now,
  };
  // A redraft keeps the id, so the events of the refused version stay attached. Returned at
  // revision 3, it waits for the worker again at revision 4.
  if (earlier) {
    const [status] = steps.create;
    db.update('work_agreement', id, { ...draft, status, revision: earlier.revision + 1 });
  } else {
    db.insert('work_agreement', {
      ...{ ...draft, id, job_id, worker_id, application_id: application.id },
      employer_type: employer.type,
      employer_id: employer.id,
      opportunity_scope: job.opportunity_scope,
      created_at: now,
    });
  }
  return recordStep(tools, employer, id, 'create');
}

interface Advance {
  action: AgreementAction;
  agreement_id: string;
  expected_revision: number;
  payment_method?: string;
  payment_reference?: string;
}

export function advanceAgreement(tools: Tools & Call, asked: Advance): AgreementRow {
  const { db, now, context } = tools;
  const { action, agreement_id: id, payment_method, payment_reference } = asked;
  const row = requireAgreement(db, context, id);
  // Stops a command based on an older reading: once somebody has moved revision 3 to 4, a second
  // request that still expects 3 gets 409.
  if (row.revision !== asked.expected_revision) refuse(409, 'agreement_changed');
  if (!actionsFor(tools, row).includes(action)) refuse(409, 'agreement_step_not_open');
  // The methods follow from the `legal_path` written in the agreement, so a later change of the
  // announcement does not alter them.
  const methods = paymentMethodsFor(documentOf(row).terms.legal_path);
  if (action === 'report_payment' && !methods.includes(payment_method ?? ''))
    refuse(400, 'payment_method_not_allowed');
  // Decided from the row as it was before the update. Disputing terms in `pending_worker` leads to
  // `pending_employer`, disputing an accepted agreement leads to `disputed`. The event is logged
  // as `dispute` in both cases; the status and the message differ.
  const isRefusal = action === 'dispute' && row.status === 'pending_worker';
  const outcome = isRefusal ? refusal : steps[action];
  const [status] = outcome;
  const revision = row.revision + 1;
  const change = { status, revision, payment_method, payment_reference, updated_at: now };
  db.update('work_agreement', id, change);
  return recordStep(tools, context, id, action, outcome);
}
