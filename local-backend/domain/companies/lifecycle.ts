import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { announceInAgendas, announceJobInAgendas } from '../agenda/hints.ts';
import { tellOfClosing } from '../applications/endings.ts';
import { tellOfLeaving } from '../applications/leaving.ts';
import { announceChat, announcePresence } from '../chat/hints.ts';
import { actingContext } from '../contexts.ts';
import { announceWatching } from '../follows.ts';
import { changeJob, type JobRow } from '../jobs/announcements.ts';
import { endRequests } from '../networkRequests.ts';
import { announceProofsOf } from '../proofs/parties.ts';
import { tellTestersOfClosing } from '../proofs/practicalTests.ts';
import { announceConsentChange } from '../radar/talents.ts';
import { announcePostsOf } from './announce.ts';
import { writeCompany } from './changes.ts';
import { type Company, findCompany } from './profiles.ts';
import { tellTeamOfClosing } from './team.ts';

/** The caller's own company. With a revision, only as it was when they looked. */
export function requireOwnCompany(db: Database, accountId: string, id: string, revision?: number) {
  if (actingContext(db, accountId, 'company', id).role !== 'owner') refuse(403, 'not_allowed');
  const company = findCompany(db, id)!;
  if (revision !== undefined && revision !== company.revision) refuse(409, 'company_changed');
  return company;
}

/** Nothing is deleted by a pause: the view `company_resting` hides, and resuming shows again. */
export function setLifecycleState(tools: Tools, id: string, state: Company['lifecycle_state']) {
  writeCompany(tools, id, { lifecycle_state: state });
  tools.hint(notifications, id);
  // Nobody writes on to a company that has closed.
  announceChat(tools, id);
  announcePresence(tools, id);
  announcePostsOf(tools, id);
  announceConsentChange(tools, { type: 'company', id });
  announceProofsOf(tools, id);
  announceWatching(tools, id);
}

/** What the team declares of the company, and whom it looks for: nobody answers for that any more. */
function pauseStatements({ db, now }: Tools, id: string): void {
  db.run(
    `UPDATE company_reality SET publication_status = 'paused', paused_at = ?1, updated_at = ?1,
       record_version = record_version + 1
     WHERE company_id = ?2 AND publication_status = 'published'`,
    now,
    id,
  );
  db.run(
    `UPDATE ccnl_company_link SET is_public = 0, status = 'declared', record_version = record_version + 1
     WHERE company_id = ? AND status IN ('declared', 'verified')`,
    id,
  );
  for (const table of ['company_need', 'company_project']) {
    db.run(
      `UPDATE ${table} SET status = 'paused', updated_at = ?
       WHERE company_id = ? AND status IN ('idea', 'active', 'urgent')`,
      now,
      id,
    );
  }
}

/** What is ended here stays ended after a recovery: team, jobs, requests, consents, alerts and the badge. */
export function closeCompany(tools: Tools, id: string, ownerId: string): void {
  const { db, now } = tools;
  tellOfLeaving(tools, { type: 'company', id });
  tellTeamOfClosing(tools, id);
  tellTestersOfClosing(tools, id);
  const open = "SELECT * FROM job_request WHERE author_id = ? AND status = 'aperta'";
  for (const job of db.all<JobRow>(open, id)) {
    tellOfClosing(tools, job);
    changeJob(tools, job, { status: 'cancellata' });
    announceJobInAgendas(tools, id, job.id);
  }
  announceInAgendas(tools, id);
  endRequests(tools, { type: 'company', id });
  pauseStatements(tools, id);
  db.run('DELETE FROM company_member WHERE company_id = ?', id);
  db.run('DELETE FROM company_former_member WHERE company_id = ?', id);
  // A recovery may give the company to somebody else, who must not read or answer for these papers.
  db.run('DELETE FROM company_verification WHERE company_id = ?', id);
  db.run(
    "DELETE FROM notification WHERE type = 'company_verification' AND recipient_context_id = ?",
    id,
  );
  db.run('DELETE FROM job_saved_search WHERE context_id = ?', id);
  db.run('DELETE FROM job_activity WHERE context_id = ?', id);
  db.run(
    `UPDATE radar_consent SET participation = 'off', withdrawn_at = ?, revision = revision + 1
     WHERE id = ? AND participation <> 'off'`,
    now,
    id,
  );
  db.update('company', id, {
    closed_by: ownerId,
    verification_badge_status: 'none',
    accepts_spontaneous_applications: false,
    accepts_collaboration_proposals: false,
  });
  setLifecycleState(tools, id, 'closed');
}
