import type {
  AgreementAction,
  AgreementStatus,
  AgreementSummary,
  ArchivedAgreement,
  WorkAgreement,
} from '#features/jobs/agreements/agreement.records.ts';
import { workBegins } from '#features/jobs/announcement/workHours.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { digestOf } from '../../core/signing.ts';
import type { Account } from '../../core/tools.ts';
import { type Context, isOwnContext, mayAct, type Party } from '../contexts.ts';
import { isPresent } from '../identities.ts';
import type { Moment } from '../jobs/announcements.ts';
import type { AgreementDocument } from './document.ts';

export interface AgreementRow {
  id: string;
  application_id: string;
  job_id: string;
  worker_id: string;
  employer_type: Party['type'];
  employer_id: string;
  status: AgreementStatus;
  revision: number;
  opportunity_scope: AgreementSummary['opportunity_scope'];
  title: string;
  /** Read through `documentOf`. Only terms that the worker refused are replaced, with a new digest. */
  document: string;
  payment_method: string | null;
  payment_reference: string | null;
  created_at: string;
  updated_at: string;
}

/** Who reads or acts, and in whose name. */
export type Call = Moment & { account: Pick<Account, 'id'>; context: Context };

export const documentOf = (row: AgreementRow) => JSON.parse(row.document) as AgreementDocument;

export const roleIn = (row: AgreementRow, party: Party) =>
  row.worker_id === party.id ? 'worker' : 'employer';

/** An agreement of others does not exist. */
export const requireAgreement = (db: Database, party: Party, id: string) =>
  db.get<AgreementRow>(
    'SELECT * FROM work_agreement WHERE id = ? AND ? IN (worker_id, employer_id)',
    id,
    party.id,
  ) ?? refuse(404, 'agreement_not_found');

/** With their terms and without the archived ones, newest first: for the agenda and for counts. */
export const agreementsOf = (db: Database, contextId: string) =>
  db
    .all<AgreementRow>(
      `SELECT * FROM work_agreement WHERE (worker_id = ?1 OR employer_id = ?1)
         AND status <> 'archived_redacted' ORDER BY created_at DESC, id DESC`,
      contextId,
    )
    .map((row) => ({ ...row, terms: documentOf(row).terms }));

/** Until both sides have confirmed the terms, nobody works under them. */
export const isConfirmed = ({ status }: Pick<AgreementRow, 'status'>) =>
  status !== 'pending_worker' && status !== 'pending_employer';

/** Confirmed, and not concluded: the worker has not said yet that the money came. */
export const isUnsettled = (row: Pick<AgreementRow, 'status'>) =>
  isConfirmed(row) && row.status !== 'completed' && row.status !== 'archived_redacted';

/** Nobody has concluded what has not begun. Work may end earlier than agreed, so its last day does not matter. */
export const hasBegun = ({ now }: Moment, row: AgreementRow) =>
  (workBegins(documentOf(row).terms) ?? 0) <= Date.parse(now);

/** After an employer has left, nobody confirms or declares anything: the worker alone says that the money came. */
function actionsLeftBehind(moment: Moment, row: AgreementRow): AgreementAction[] {
  if (!isUnsettled(row) || !hasBegun(moment, row)) return [];
  return row.status === 'disputed' ? ['confirm_payment'] : ['confirm_payment', 'dispute'];
}

/** Whose turn it is. After a refusal the employer drafts it again. Neither a block nor a dispute may keep anybody from being paid. */
export function actionsFor(call: Call, row: AgreementRow): AgreementAction[] {
  const { db, context } = call;
  if (!mayAct(context)) return [];
  const role = roleIn(row, context);
  if (!isPresent(db, row.employer_id)) return actionsLeftBehind(call, row);
  const step = (action: AgreementAction, isOwnTurn: boolean): AgreementAction[] =>
    isOwnTurn ? [action, 'dispute'] : ['dispute'];
  switch (row.status) {
    case 'pending_worker':
      return role === 'worker' ? ['confirm_terms', 'dispute'] : [];
    case 'accepted':
      return step('request_completion', hasBegun(call, row));
    case 'completion_requested': {
      const asked = `SELECT 1 FROM work_agreement_event
        WHERE agreement_id = ? AND action = 'request_completion' AND role = ?`;
      return step('confirm_completion', !db.get(asked, row.id, role));
    }
    case 'payment_due':
      return step('report_payment', role === 'employer');
    case 'payment_reported':
      return step('confirm_payment', role === 'worker');
    case 'disputed':
      if (role === 'employer') return ['report_payment'];
      return row.payment_method ? ['confirm_payment'] : [];
    default:
      return [];
  }
}

export function agreementItem(call: Call, row: AgreementRow): AgreementSummary | ArchivedAgreement {
  const { id, status, revision, created_at, updated_at } = row;
  if (status === 'archived_redacted') {
    const title = 'Accordo archiviato';
    return { id, title, status, revision, created_at, updated_at, redacted: true, actions: [] };
  }
  const { title, opportunity_scope, application_id } = row;
  const role = roleIn(row, call.context);
  return {
    ...{ id, status, revision, title, opportunity_scope, application_id, role },
    worker_context_type: 'worker',
    worker_context_id: row.worker_id,
    employer_context_type: row.employer_type,
    employer_context_id: row.employer_id,
    actions: actionsFor(call, row),
    counterpart: documentOf(row)[role === 'worker' ? 'employer' : 'worker'],
  };
}

export function agreementDetail(call: Call, row: AgreementRow): WorkAgreement | ArchivedAgreement {
  const { db, account } = call;
  const item = agreementItem(call, row);
  if (item.redacted) return item;
  return {
    ...item,
    ...documentOf(row),
    document_sha256: digestOf(row.document),
    payment_method: row.payment_method,
    payment_reference: row.payment_reference,
    has_employer_left: !isPresent(db, row.employer_id),
    is_own_work: isOwnContext(db, account, row.worker_id),
    events: db.all(
      `SELECT action, created_at AS at, revision FROM work_agreement_event
       WHERE agreement_id = ? ORDER BY revision`,
      row.id,
    ),
  };
}
