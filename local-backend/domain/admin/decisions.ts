import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';

type Call = Pick<Tools, 'db'> & { account: Account };

interface Decision {
  subject_type:
    | 'post'
    | 'report'
    | 'chat_report'
    | 'review'
    | 'verification'
    | 'company'
    | 'recovery'
    | 'account';
  subject_id: string;
  decision: string;
  reason?: string | null | undefined;
}

/** For the queues of administrators: `WHERE id NOT IN (${ownAffairs})`, with the account's id. */
export const ownAffairs = 'SELECT subject_id FROM admin_own_affair WHERE account_id = ?';

/** What concerns an administrator waits for another one. */
export function refuseOwnAffair({ db, account }: Call, subjectId: string): void {
  if (db.get(`${ownAffairs} AND subject_id = ?`, account.id, subjectId)) refuse(409, 'own_request');
}

/** Every decision passes here, so that none is made about oneself. */
export function recordDecision(call: Tools & { account: Account }, decision: Decision): void {
  const { db, account, now } = call;
  refuseOwnAffair(call, decision.subject_id);
  db.insert('admin_decision', { id: newId(), admin_id: account.id, ...decision, created_at: now });
}
