import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { notify } from '../notifications.ts';
import { writeCompany } from './changes.ts';
import { findCompany } from './profiles.ts';
import { changeCompany } from './rights.ts';

const notices = {
  suspended: ['Badge sospeso', 'Il badge di azienda verificata non è più visibile sul profilo.'],
  active: ['Badge riattivato', 'Il badge di azienda verificata è di nuovo visibile sul profilo.'],
  renamed: [
    'Badge sospeso',
    'Il nome dell’azienda è cambiato. Invia i dati aggiornati: dopo l’approvazione il badge torna visibile.',
  ],
} as const;

export function setBadge(
  tools: Tools,
  id: string,
  to: 'active' | 'suspended',
  notice: keyof typeof notices = to,
): void {
  changeCompany(tools, id, () => writeCompany(tools, id, { verification_badge_status: to }));
  const [title, message] = notices[notice];
  notify(tools, { to: { type: 'company', id }, type: 'company_verification', title, message });
}

/** By the hand of a reviewer. */
export function switchBadge(tools: Tools, id: string, from: string, to: 'active' | 'suspended') {
  const company = findCompany(tools.db, id) ?? refuse(404, 'company_not_found');
  if (company.verification_badge_status !== from || from === to) refuse(409, 'badge_changed');
  setBadge(tools, id, to);
}

/** Since the company was last recovered: its closing had ended the badge, and any suspension with it. */
const lastSwitch = `SELECT decision FROM admin_decision
  WHERE subject_type = 'company' AND subject_id = ?1 AND created_at > ifnull(
    (SELECT max(created_at) FROM company_ownership_request
     WHERE company_id = ?1 AND kind = 'recovery' AND state = 'accepted'), '')
  ORDER BY created_at DESC, rowid DESC LIMIT 1`;

/** For approved papers. They lift no suspension by a reviewer, only the one that a new name has brought. */
export function awardBadge(tools: Tools, id: string): void {
  const badge = findCompany(tools.db, id)!.verification_badge_status;
  const byReviewer = tools.db.get<{ decision: string }>(lastSwitch, id)?.decision === 'suspended';
  if (badge === 'active' || (badge === 'suspended' && byReviewer)) return;
  writeCompany(tools, id, { verification_badge_status: 'active' });
}
