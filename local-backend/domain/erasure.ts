import { type ErasureStage, erasureStages } from '#backend/erasure/erasure.records.ts';
import type { Database } from '../core/database.ts';
import type { Tools } from '../core/tools.ts';

export interface ErasureJob {
  id: string;
  account_id: string | null;
  stage: ErasureStage;
  capability: string | null;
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

export function erasuresWaitingSince(db: Database, moment: string): ErasureJob[] {
  return db
    .all<ErasureJob>('SELECT * FROM erasure_job WHERE changed_at < ?', moment)
    .filter(isErasureOpen);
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
  if (stage === 'data_deleted') eraseData(tools, accountId);
  if (stage === 'complete') tools.db.run('DELETE FROM auth_account WHERE id = ?', accountId);
  return setErasureStage(tools, job, stage);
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

function eraseData({ db }: Tools, accountId: string): void {
  db.run('DELETE FROM core_reply WHERE account_id = ?', accountId);
  db.run('DELETE FROM company_member WHERE account_id = ?', accountId);
  db.run(
    `UPDATE worker SET account_id = NULL, full_name = 'Account eliminato', headline = NULL,
       city = NULL, visibility = '{}', is_public = 0, revision = revision + 1
     WHERE account_id = ?`,
    accountId,
  );
}
