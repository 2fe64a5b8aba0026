import { plain } from '#core/data/plain.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { notify } from '../notifications.ts';
import { writeCompany } from './changes.ts';
import { type Company, findCompany } from './profiles.ts';
import { changeCompany } from './rights.ts';

const notices = {
  suspended: ['Badge sospeso', 'Il badge di azienda verificata non è più visibile sul profilo.'],
  active: ['Badge riattivato', 'Il badge di azienda verificata è di nuovo visibile sul profilo.'],
  renamed: [
    'Badge sospeso',
    'Il nome dell’azienda è cambiato. Invia i dati aggiornati: dopo l’approvazione il badge torna visibile.',
  ],
} as const;

/** Whoever acts on the papers has read there how they stand: what was told of them asks for nothing more. */
export const settleVerificationNotices = ({ db, now }: Tools, companyId: string, title = '%') =>
  db.run(
    `UPDATE notification SET is_read = 1, archived_at = ?
     WHERE type = 'company_verification' AND recipient_context_id = ? AND archived_at IS NULL
       AND title LIKE ?`,
    now,
    companyId,
    title,
  );

function setBadge(
  tools: Tools,
  id: string,
  to: 'active' | 'suspended',
  approved_name: string | null = null,
): void {
  const change = { verification_badge_status: to, approved_name };
  changeCompany(tools, id, () => writeCompany(tools, id, change));
  const [title, message] = notices[approved_name === null ? to : 'renamed'];
  notify(tools, { to: { type: 'company', id }, type: 'company_verification', title, message });
}

/** The badge vouches for the name that reviewers have seen: with another it waits, and with that one it is back. */
export function followName(tools: Tools, { id, ...company }: Company, name: string): void {
  const { verification_badge_status: badge, approved_name } = company;
  if (badge === 'active') setBadge(tools, id, 'suspended', company.name);
  if (badge !== 'suspended' || approved_name === null || plain(name) !== plain(approved_name))
    return;
  // A reviewer's question about the papers still waits for an answer.
  settleVerificationNotices(tools, id, 'Badge %');
  setBadge(tools, id, 'active');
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

/** Suspended by a new name, and not by a reviewer: approved papers are all that it lacks. */
export const waitsForPapers = (db: Database, id: string): boolean =>
  findCompany(db, id)!.verification_badge_status === 'suspended' &&
  db.get<{ decision: string }>(lastSwitch, id)?.decision !== 'suspended';

/** For approved papers. They lift no suspension by a reviewer. */
export function awardBadge(tools: Tools, id: string): void {
  const badge = findCompany(tools.db, id)!.verification_badge_status;
  if (badge === 'none' || waitsForPapers(tools.db, id)) {
    writeCompany(tools, id, { verification_badge_status: 'active', approved_name: null });
  }
}
