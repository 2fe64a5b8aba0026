/*
 * Serves reads and changes around a company's lifecycle and ownership: its state, closing,
 * transfer to another account, and recovery. The command has two halves: a reading goes to read,
 * which returns data, while a change goes to carryOut, which returns nothing and is answered with
 * a bare ok. A change carries an operation_id that becomes its idempotency key. The company or
 * request id comes from the payload, so the owner's own actions pass through requireOwnCompany
 * before anything is done.
 */
import {
  type Checked,
  either,
  exact,
  flag,
  integer,
  oneOf,
  optional,
  text,
  trimmed,
  uuidString,
} from '#core/data/exact.ts';
import {
  lifecycleReceipt,
  referenceLength,
} from '#features/company-management/lifecycle/lifecycle.records.ts';
import { admit } from '../../core/actors.ts';
import type { Database } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';
import { ownAffairs, recordDecision } from '../../domain/admin/decisions.ts';
import {
  closeCompany,
  requireOwnCompany,
  setLifecycleState,
} from '../../domain/companies/lifecycle.ts';
import {
  acceptRecovery,
  answerTransfer,
  cancelRequest,
  isOpenRequest,
  offerTransfer,
  requestRecovery,
  reviewRecovery,
} from '../../domain/companies/ownership.ts';

const id = text(1, 120);
const reference = trimmed(referenceLength.min, referenceLength.max);
/**
 * Spread into each action of ownersChange, so an owner must state the revision the change was
 * based on; changeOwn hands it to requireOwnCompany.
 */
const ofCompany = { operation_id: uuidString, company_id: id, expected_revision: integer(1) };
const ofRequest = { operation_id: uuidString, request_id: id };

const reading = either(
  exact({ action: oneOf('list', 'recovery_queue') }),
  exact({ action: oneOf('inspect'), company_id: id, operation_id: optional(uuidString) }),
);
const ownersChange = either(
  either(
    exact({ action: oneOf('pause', 'resume'), ...ofCompany }),
    exact({ action: oneOf('close'), ...ofCompany, confirmation: oneOf('CLOSE_COMPANY') }),
  ),
  exact({ action: oneOf('offer_transfer'), ...ofCompany, target_account_id: id }),
);
const answer = either(
  exact({ action: oneOf('respond_transfer'), ...ofRequest, accept: flag }),
  exact({ action: oneOf('cancel_transfer', 'cancel_recovery'), ...ofRequest }),
);
const recovery = either(
  either(
    exact({
      action: oneOf('request_recovery'),
      operation_id: uuidString,
      company_id: id,
      evidence_reference: reference,
    }),
    exact({
      action: oneOf('review_recovery'),
      ...ofRequest,
      decision: oneOf('approve', 'reject'),
      review_reference: reference,
    }),
  ),
  exact({
    action: oneOf('accept_recovery'),
    ...ofRequest,
    confirmation: oneOf('ACCEPT_COMPANY_OWNERSHIP'),
  }),
);
const change = either(ownersChange, either(answer, recovery));
/**
 * The two halves also sort a payload later: change decides the idempotency key and reading decides
 * the branch in the handler. A new action has to join one of them to be accepted.
 */
const command = either(reading, change);

type Call = Tools & { account: Account };

/**
 * The left join lists a company the account closed even when it has no membership row there; the
 * role is then null and shown as 'owner'. Sorting on lifecycle_state = 'closed' gives 0 or 1,
 * which puts closed companies last, with names ordered inside each group.
 */
function listOf(db: Database, accountId: string) {
  const companies = db.all(
    `SELECT id, name, lifecycle_state AS state, revision, ifnull(role, 'owner') AS role
     FROM company LEFT JOIN company_member ON company_id = id AND account_id = ?1
     WHERE account_id = ?1 OR closed_by = ?1 ORDER BY lifecycle_state = 'closed', name`,
    accountId,
  );
  // IS yields 0 or 1 even where target_account_id is null, while = would yield null there. The
  // mapping below turns 1 into true and 0 into false.
  const requests = db.all<{ incoming: number }>(
    `SELECT r.id, kind, name AS company_name, state, target_account_id IS ?1 AS incoming
     FROM company_ownership_request r JOIN company ON company.id = company_id
     WHERE ?1 IN (account_id, target_account_id) AND ${isOpenRequest} ORDER BY r.created_at`,
    accountId,
  );
  return { companies, requests: requests.map((one) => ({ ...one, incoming: one.incoming === 1 })) };
}

function read({ db, account }: Call, asked: Checked<typeof reading>) {
  if (asked.action === 'inspect') {
    const {
      id,
      name,
      revision,
      lifecycle_state: state,
    } = requireOwnCompany(db, account.id, asked.company_id);
    // The owner is left out and 'member' is reported as 'viewer'. The left join keeps a member who
    // has no worker row, with a null name.
    const members = db.all(
      `SELECT account_id, full_name AS name, iif(role = 'member', 'viewer', role) AS role
       FROM company_member LEFT JOIN worker USING (account_id)
       WHERE company_id = ? AND role <> 'owner' ORDER BY full_name`,
      id,
    );
    return { company: { id, name, state, revision }, members };
  }
  if (asked.action === 'list') return listOf(db, account.id);
  // Only recovery_queue gets this far. It spans companies, so it asks for the admin role instead
  // of ownership. The account id bound below fills the placeholder inside ownAffairs.
  admit('admin', account);
  // By its id alone a company could be asked for with the papers of another one.
  const requests = db.all(
    `SELECT r.id, name AS company_name, requested_company_key, evidence_reference
     FROM company_ownership_request r JOIN company ON company.id = company_id
     WHERE kind = 'recovery' AND state = 'pending' AND r.id NOT IN (${ownAffairs})
     ORDER BY r.created_at`,
    account.id,
  );
  return { requests };
}

function changeOwn(call: Call, sent: Checked<typeof ownersChange>): void {
  const { db, account } = call;
  // Ownership and revision are settled before any branch acts, and the branches work on the
  // company returned here.
  const company = requireOwnCompany(db, account.id, sent.company_id, sent.expected_revision);
  if (sent.action === 'close') return closeCompany(call, company.id, account.id);
  if (sent.action === 'offer_transfer') {
    return offerTransfer(call, company, account.id, sent.target_account_id);
  }
  const state = sent.action === 'pause' ? 'paused' : 'active';
  // Pausing a paused company or resuming an active one is refused, not written again: 'resume'
  // gives 'active', and if that equals the stored state the answer is 409.
  if (state === company.lifecycle_state) refuse(409, 'company_changed');
  setLifecycleState(call, company.id, state);
}

function carryOut(call: Call, sent: Checked<typeof change>): void {
  const { account } = call;
  switch (sent.action) {
    case 'respond_transfer':
      return answerTransfer(call, account.id, sent.request_id, sent.accept);
    case 'cancel_transfer':
      return cancelRequest(call, account.id, 'transfer', sent.request_id);
    case 'cancel_recovery':
      return cancelRequest(call, account.id, 'recovery', sent.request_id);
    case 'request_recovery':
      return requestRecovery(call, account.id, sent.company_id, sent.evidence_reference);
    case 'review_recovery':
      // This is the one place on the change path that asks for the admin role, so it has to
      // precede the review. The decision is recorded only after reviewRecovery returns.
      admit('admin', account);
      reviewRecovery(call, account.id, sent);
      return recordDecision(call, {
        subject_type: 'recovery',
        subject_id: sent.request_id,
        decision: sent.decision,
      });
    case 'accept_recovery':
      return acceptRecovery(call, account.id, sent.request_id);
    // Leaves pause, resume, close and offer_transfer, which share the revision check in changeOwn.
    default:
      return changeOwn(call, sent);
  }
}

export default defineProcedure({
  name: 'manage_company_lifecycle',
  actor: 'account',
  accepts: command,
  // Reads get null, even an inspect that carries an operation_id, because the key depends on the
  // payload matching change and not on the field being there.
  idempotency: (payload) => (change(payload) ? payload.operation_id : null),
  check: lifecycleReceipt,
  handler(call) {
    const { payload } = call;
    if (reading(payload)) return { ok: true as const, ...read(call, payload) };
    carryOut(call, payload);
    return { ok: true as const };
  },
});
