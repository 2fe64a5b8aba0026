import { type Account, newId, type Tools } from '../../core/tools.ts';

interface Decision {
  subject_type: 'post' | 'report' | 'review' | 'verification' | 'company' | 'account';
  subject_id: string;
  decision: string;
  reason?: string | null | undefined;
}

export function recordDecision(call: Tools & { account: Account }, decision: Decision): void {
  const { db, account, now } = call;
  db.insert('admin_decision', { id: newId(), admin_id: account.id, ...decision, created_at: now });
}
