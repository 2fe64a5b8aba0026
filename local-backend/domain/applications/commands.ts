/*
 * Submits applications and job offers, and records the answer to them. `submitApplication` asks
 * `jobOpenTo` whether sender, applicant and job go together, then stores the job's terms with the
 * new row. `decideApplication` lets the receiving side answer a waiting row and freezes the terms
 * as they stand at that moment. Both commands recognise a repeated request by its id before the
 * checks that a repeat would fail, and both end in `tell`, which hints the applicant's agenda and
 * notifies the counterpart.
 */
import {
  changedTerms,
  describeChanges,
  describeTerms,
} from '#features/jobs/announcement/terms.records.ts';
import type { ApplicationDecision } from '#features/jobs/applications/jobApplication.records.ts';
import notifications from '../../channels/notifications.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { answersForBoth, type Party } from '../contexts.ts';
import { announceInAgendas } from '../agenda/hints.ts';
import { identityCard } from '../identities.ts';
import type { JobRow, Moment } from '../jobs/announcements.ts';
import { findOpenJob } from '../jobs/search.ts';
import { asJoined, type Joining, joiningDay } from '../jobs/shifts.ts';
import { sightOf } from '../workers/sight.ts';
import {
  applicantOf,
  applicationRevision,
  type ApplicationRow,
  applicationState,
  areInContact,
  counterpartOf,
  findApplication,
  jobAuthorOf,
  requireApplication,
  senderOf,
} from './applications.ts';
import { tellOfApplication } from './notices.ts';
import { isBehind, leaveDoneWork } from './usedAgain.ts';
import { asKept, isAsRead, jobOf, knownJobOf, termDetails, termsOf } from './terms.ts';

/** Who gives the command, in whoever's name. */
interface Caller {
  account: Pick<Account, 'id'>;
}

/** The company's people are asked about too: what a colleague offers them, they would answer to themselves. */
function isOwnAffair(db: Moment['db'], { account }: Caller, applicant: Party, author: Party) {
  const workers = db.all<{ account_id: string }>(
    'SELECT account_id FROM worker WHERE id IN (?, ?) AND account_id IS NOT NULL',
    applicant.id,
    author.id,
  );
  // Asks for the caller and for the account behind each party that is a worker. If a company's
  // colleague offers a job to a worker whose account also answers for that company, the caller
  // alone would pass, but the worker's account does not.
  return [account.id, ...workers.map(({ account_id }) => account_id)].some((id) =>
    answersForBoth(db, id, applicant, author),
  );
}

/** The job, if the sender can apply to it now, or offer it to that worker. */
export function jobOpenTo(moment: Moment & Caller, sender: Party, applicant: Party, jobId: string) {
  const { db } = moment;
  // Each obstacle gives the same undefined, so `submitApplication` answers `job_not_found` without
  // saying which one it was.
  const job = findOpenJob(moment, applicant.id, jobId);
  if (!job || job.author_id === applicant.id) return undefined;
  const isOffer = sender.id !== applicant.id;
  // An offer can come from the job's author alone, and only to somebody within the author's sight.
  if (isOffer && (job.author_id !== sender.id || !sightOf(db, sender, applicant.id)))
    return undefined;
  const author = { type: job.author_type, id: job.author_id };
  if (isOwnAffair(db, moment, applicant, author)) return undefined;
  return areInContact(db, applicant.id, job.author_id) ? job : undefined;
}

function tell(
  tools: Tools,
  by: Party,
  row: ApplicationRow,
  [title, did, changes = '']: readonly [title: string, did: string, changes?: string],
): void {
  const { db } = tools;
  const job = jobOf(tools, row);
  // Accepting is done to terms: they are said where they bind.
  const terms = row.status === 'accettata' ? `: ${describeTerms(termDetails(job))}` : '';
  announceInAgendas(tools, row.applicant_id);
  tellOfApplication(tools, {
    ...{ to: counterpartOf(row, by), by, row, title },
    message: `${identityCard(db, by.type, by.id)?.name} ${did} «${job.title}»${terms}.${changes}`,
  });
}

/** What is no longer as it was when somebody applied: a block may have kept it from them. Days that went by have not changed. */
function changesSince(row: ApplicationRow, accepted: JobRow, joining: Joining): string {
  // Both sides of the comparison carry the same joining data, so joining later than the first day
  // does not itself show up as a change.
  const applied = asJoined(asKept(accepted, row), joining);
  const changes = changedTerms(termDetails(applied), termDetails(accepted));
  return changes.length > 0 ? ` Cambiato dopo l’invio. ${describeChanges(changes)}` : '';
}

const announcements = {
  application: ['Nuova candidatura', 'ha inviato una candidatura per'],
  collaboration_offer: ['Proposta di collaborazione', 'propone una collaborazione per'],
  job_offer: ['Proposta di lavoro', 'ti propone'],
} as const;

interface Submission {
  job_request_id: string;
  opportunity_scope: JobRow['opportunity_scope'];
  expected_revision: number;
  submission_id: string;
  message?: string | null;
}

/** An application where sender and applicant are one; else an offer. Repeated, it changes nothing. */
export function submitApplication(
  tools: Tools & Caller,
  sender: Party,
  applicant: Party,
  { job_request_id: jobId, submission_id, ...asked }: Submission,
): ApplicationRow {
  const { db, now } = tools;
  const earlier = findApplication(db, jobId, applicant.id);
  // Comes before the job is looked up: a request sent twice gets its row back even if the job has
  // closed in the meantime. The sender is compared too, because the row may be an offer from the
  // other side.
  if (earlier?.submission_id === submission_id && senderOf(earlier).id === sender.id)
    return earlier;
  const job = jobOpenTo(tools, sender, applicant, jobId) ?? refuse(404, 'job_not_found');
  const isOver = earlier && isBehind(tools, earlier);
  if (earlier && !isOver) refuse(409, 'application_exists');
  // The sender must have seen the current announcement: after an edit from revision 4 to 5, an
  // application that expects 4 is refused.
  if (job.revision !== asked.expected_revision || job.opportunity_scope !== asked.opportunity_scope)
    refuse(409, 'job_changed');
  // Placed after the last refusal, so a submission that fails does not touch the earlier
  // application.
  if (isOver) leaveDoneWork(tools, earlier);

  // A worker applying for themselves makes an `application`, a company a `collaboration_offer`.
  // When sender and applicant differ it is a `job_offer`, whatever the applicant's type.
  const ownKind = applicant.type === 'company' ? 'collaboration_offer' : 'application';
  const application_type = sender.id === applicant.id ? ownKind : 'job_offer';
  db.insert('job_application', {
    id: newId(),
    job_id: jobId,
    job_author_type: job.author_type,
    job_author_id: job.author_id,
    applicant_type: applicant.type,
    applicant_id: applicant.id,
    application_type,
    message: asked.message?.trim() ?? '',
    submission_id,
    terms: termsOf(job),
    created_at: now,
  });
  const row = findApplication(db, jobId, applicant.id)!;
  tell(tools, sender, row, announcements[application_type]);
  return row;
}

interface Decision {
  application_id: string;
  status: ApplicationDecision;
  mutation_id: string;
  expected_revision: number;
}

export function decideApplication(
  tools: Tools & Caller,
  party: Party,
  decision: Decision,
): ApplicationRow {
  const { db, now } = tools;
  const { application_id: id, status, mutation_id, expected_revision } = decision;
  const row = requireApplication(db, party, id);
  const isOwn = answersForBoth(db, tools.account.id, applicantOf(row), jobAuthorOf(row));
  // Whoever sent it cannot answer it, nor can an account that answers for both sides.
  if (senderOf(row).id === party.id || isOwn) refuse(403, 'not_allowed');
  // Has to precede the check for a waiting row, which the first run has already ended. The same id
  // with the opposite status is no repeat and goes on to the 409.
  if (row.decision_id === mutation_id && row.status === status) return row;
  const isWaiting = applicationState(tools, row).status === 'in_attesa';
  if (!isWaiting || applicationRevision(row) !== expected_revision)
    refuse(409, 'application_changed');
  if (!isAsRead(tools, row)) refuse(409, 'job_changed');
  const isAccepted = status === 'accettata';
  // Asked for acceptance only: a refusal can still be given across a block.
  if (isAccepted && !areInContact(db, row.applicant_id, row.job_author_id))
    refuse(409, 'contact_unavailable');

  const known = knownJobOf(db, row);
  // `decided_at` is set for a refusal too. It ends the waiting state and raises
  // `applicationRevision` from 1 to 2, so a later decision that expects 1 fails.
  const joining = { joined_on: isAccepted ? joiningDay(now, known) : null, decided_at: now };
  const job = asJoined(jobOf(tools, row), joining);
  // Two readings are kept side by side, the job as decided on and the job as known to
  // `knownJobOf`, both with the same joining data.
  const [terms, told] = [termsOf(job), termsOf(asJoined(known, joining))];
  db.update('job_application', id, { status, terms, told, decision_id: mutation_id, ...joining });
  // What was asked of them has left their inbox.
  tools.hint(notifications, party.id);
  // Read again because `tell` needs the new status: it spells out the terms when the row says
  // `accettata`.
  const decided = requireApplication(db, party, id);
  const what = row.application_type === 'application' ? 'Candidatura' : 'Proposta';
  const title = `${what} ${isAccepted ? 'accettata' : 'non accolta'}`;
  const did = `${isAccepted ? 'ha accettato' : 'non ha accolto'} la tua ${what.toLowerCase()} per`;
  // `changesSince` gets the row from before the update, which still holds the terms of the
  // application. The new row already holds the decided ones and would hide what changed in
  // between.
  tell(tools, party, decided, [title, did, isAccepted ? changesSince(row, job, joining) : '']);
  return decided;
}
