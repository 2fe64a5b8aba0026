import { type ErasureStage, erasureStages } from '#backend/erasure/erasure.records.ts';
import notifications from '../channels/notifications.ts';
import type { Database } from '../core/database.ts';
import type { Tools } from '../core/tools.ts';
import { leaveAliases } from './aliases.ts';
import { tellOfLeaving } from './applications/leaving.ts';
import { announceChat } from './chat/hints.ts';
import { announcePostsOf } from './companies/announce.ts';
import { endOffersTo } from './companies/ownershipRequests.ts';
import { forgetRepresentative } from './companies/verification.ts';
import { forgetMentions } from './posts/mentions.ts';
import { announceProofsOf } from './proofs/parties.ts';
import { announceConsentChange } from './radar/talents.ts';
import { announceReviewsBy } from './reviews.ts';
import { announceProfileChange } from './workers/profiles.ts';

/** Stands wherever the name of an erased worker stood. */
const erasedName = 'Account eliminato';

export interface ErasureJob {
  id: string;
  account_id: string | null;
  stage: ErasureStage;
  capability: string | null;
  /** 1 when an administrator resets the account: its sign-in stays. */
  is_reset: number;
  changed_at: string;
}

/** Confirmed, and neither complete nor cancelled. */
export function isErasureOpen({ stage }: ErasureJob): boolean {
  return stage !== 'unconfirmed' && stage !== 'complete' && stage !== 'cancelled';
}

export function openErasure(db: Database, accountId: string): ErasureJob | undefined {
  const jobs = db.all<ErasureJob>('SELECT * FROM erasure_job WHERE account_id = ?', accountId);
  return jobs.find(isErasureOpen);
}

/** Without the resets that were only confirmed: an administrator starts those by hand. */
export function erasuresWaitingSince(db: Database, moment: string): ErasureJob[] {
  return db
    .all<ErasureJob>('SELECT * FROM erasure_job WHERE changed_at < ?', moment)
    .filter(isErasureOpen)
    .filter(({ is_reset, stage }) => !is_reset || stage !== 'requested');
}

/** Resets that an administrator confirmed and then left: they keep a person out who has lost nothing yet. */
export const resetsLeftSince = (db: Database, moment: string) =>
  db.all<ErasureJob>(
    "SELECT * FROM erasure_job WHERE is_reset AND stage = 'requested' AND changed_at < ?",
    moment,
  );

/** From now on this proof drives the job; whoever held the one before may still watch it. */
export function passErasureOn({ db }: Tools, job: ErasureJob, capability: string): void {
  if (job.capability) {
    db.run('INSERT OR IGNORE INTO erasure_watcher VALUES (?, ?)', job.id, job.capability);
  }
  db.update('erasure_job', job.id, { capability });
}

export function setErasureStage(tools: Tools, job: ErasureJob, stage: ErasureStage): ErasureJob {
  tools.db.update('erasure_job', job.id, { stage, changed_at: tools.now });
  return { ...job, stage };
}

/** One stage further, with the work that the new stage states as done. */
export function advanceErasure(tools: Tools, job: ErasureJob): ErasureJob {
  const stage = erasureStages[erasureStages.indexOf(job.stage) + 1]!;
  const accountId = job.account_id!;
  if (stage === 'files_deleted') eraseFiles(tools, accountId);
  if (stage === 'data_deleted') {
    leaveAliases(tools, accountId, job.is_reset === 1);
    eraseData(tools, accountId);
  }
  if (stage === 'complete') eraseAccount(tools, job);
  return setErasureStage(tools, job, stage);
}

/** A reset puts the bare sign-in back afterwards, so that all that hangs on the account goes too. */
function eraseAccount({ db }: Tools, { account_id, is_reset }: ErasureJob): void {
  const signIn = db.get('SELECT * FROM auth_account WHERE id = ?', account_id);
  db.run("DELETE FROM erasure_job WHERE account_id = ? AND stage = 'unconfirmed'", account_id);
  db.run('DELETE FROM auth_account WHERE id = ?', account_id);
  if (is_reset) db.insert('auth_account', { ...signIn, notification_preferences: '{}' });
}

/** What a company or somebody else uses stays, whoever sent it. */
function eraseFiles({ db }: Tools, accountId: string): void {
  db.run(
    `DELETE FROM media_use WHERE used_by LIKE
       '%:' || (SELECT id FROM worker WHERE account_id = ?)`,
    accountId,
  );
  db.run(
    `UPDATE worker SET profile_image_asset_id = NULL, cover_asset_id = NULL WHERE account_id = ?`,
    accountId,
  );
}

const withThemOnScreen = `SELECT other_id AS id FROM chat_side WHERE context_id = ?1
  UNION SELECT iif(asker_id = ?1, asked_id, asker_id) FROM network_connection
    WHERE ?1 IN (asker_id, asked_id) AND status IN ('pending', 'accepted')
  UNION SELECT blocker_id FROM network_block WHERE blocked_id = ?1
  UNION SELECT follower_id FROM network_follow WHERE target_id = ?1
  UNION SELECT target_id FROM network_follow WHERE follower_id = ?1
  UNION SELECT job_author_id FROM job_application WHERE applicant_id = ?1
  UNION SELECT applicant_id FROM job_application WHERE job_author_id = ?1
  UNION SELECT company_id FROM company_request WHERE worker_id = ?1`;

/** What others still have of the worker on their screens is gone: they read again. */
function announceErasure(tools: Tools, workerId: string): void {
  for (const { id } of tools.db.all<{ id: string }>(withThemOnScreen, workerId)) {
    announceChat(tools, id);
    tools.hint(notifications, id);
  }
  announceProfileChange(tools, workerId);
  announceConsentChange(tools, { type: 'worker', id: workerId });
  announceProofsOf(tools, workerId);
  announceReviewsBy(tools, workerId);
  announcePostsOf(tools, workerId);
}

export function eraseData(tools: Tools, accountId: string): void {
  const { db } = tools;
  const worker = db.get<{ id: string; full_name: string }>(
    'SELECT id, full_name FROM worker WHERE account_id = ?',
    accountId,
  );
  endOffersTo(tools, accountId);
  if (worker) {
    tellOfLeaving(tools, { type: 'worker', id: worker.id });
    announceErasure(tools, worker.id);
    forgetMentions(db, worker.id, erasedName);
    forgetRepresentative(tools, accountId, worker.full_name);
  }
  db.run('DELETE FROM core_reply WHERE account_id = ?', accountId);
  db.run(
    `UPDATE worker SET account_id = NULL, full_name = ?, headline = NULL,
       city = NULL, visibility = '{}', is_public = 0, revision = revision + 1
     WHERE account_id = ?`,
    erasedName,
    accountId,
  );
  // Last: triggers look up where the person worked.
  db.run('DELETE FROM company_member WHERE account_id = ?', accountId);
}
