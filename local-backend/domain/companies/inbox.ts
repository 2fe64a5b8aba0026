/*
 * Lists the requests a company has received and lets its team give one of them a new status. One
 * command type serves both: a 'list' only reads, while any other action first hands recordState to
 * changeCompany and then runs the same query. The reply to a change is therefore a page too, under
 * the limit, cursor and archive filter sent with it. Rights are checked before either step.
 */
import {
  type Checked,
  either,
  exact,
  flag,
  integer,
  maybe,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import { inboundRequestStatusCodes } from '#features/company-management/adapter/inboundRequests.records.ts';
import {
  INBOUND_PAGE_SIZE,
  type InboundInventory,
  type InboundRequest,
} from '#features/company-management/inbound/inbound.records.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { identityCards } from '../identities.ts';
import { changeCompany, nextRevisionTime, requireCompanyRight } from './rights.ts';

const page = {
  companyId: text(1, 120),
  limit: optional(integer(1, 100)),
  before: maybe(text(1, 120)),
  include_archived: optional(flag),
};
/**
 * A change carries the paging fields as well, since its reply is a page. The expected date is the
 * updated_date that the client last read.
 */
const change = { ...page, requestId: text(1, 120), expected_updated_date: text(1, 64) };

export const inventoryCommand = either(
  exact({ ...page, action: oneOf('list') }),
  either(
    exact({ ...change, action: oneOf('viewed', 'contacted', 'replied', 'archive') }),
    exact({ ...change, action: oneOf('status'), status: oneOf(...inboundRequestStatusCodes) }),
  ),
);
type Command = Checked<typeof inventoryCommand>;

function recordState(tools: Tools, sent: Exclude<Command, { action: 'list' }>): void {
  const { db, now } = tools;
  const request = db.get<{ updated_at: string }>(
    'SELECT updated_at FROM company_request WHERE id = ? AND company_id = ?',
    sent.requestId,
    sent.companyId,
  );
  // A request that is missing or belongs to another company gives undefined here, so it is refused
  // with the same 409 as a stale date.
  if (request?.updated_at !== sent.expected_updated_date) refuse(409, 'request_changed');
  // Action 'viewed' is stored as it is, 'archive' becomes 'archived', and 'status' stores the code
  // sent beside it.
  const named = sent.action === 'status' ? sent.status : sent.action;
  db.update('company_request', sent.requestId, {
    status: named === 'archive' ? 'archived' : named,
    updated_at: nextRevisionTime(now, request.updated_at),
  });
}

/** By creation, so that a change moves no request; a cursor keeps its place when it is archived. */
const newestFirst = `SELECT id, company_id, worker_id AS worker_profile_id, type, subject_title, message, status,
    created_at AS created_date, updated_at AS updated_date
  FROM company_request WHERE company_id = ?1 AND (?2 OR status <> 'archived')
    AND worker_id NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)
    AND (?3 IS NULL OR (created_at, id) <
      (SELECT created_at, id FROM company_request WHERE id = ?3 AND company_id = ?1))
  ORDER BY created_at DESC, id DESC LIMIT ?4`;

/** The requests that a company has received, as its team reads and handles them. */
export function manageInventory(tools: Tools, accountId: string, sent: Command): InboundInventory {
  const { db } = tools;
  const { companyId, limit = INBOUND_PAGE_SIZE, before = null, include_archived = false } = sent;
  const right = sent.action === 'list' ? 'can_view' : 'can_edit_profile';
  const { role, can_edit_profile } = requireCompanyRight(db, accountId, companyId, right);
  if (sent.action !== 'list') changeCompany(tools, companyId, () => recordState(tools, sent));

  // One row too many is asked for, to learn whether more follow: with a limit of 20, a 21st row
  // sets has_more and is cut off. An unknown cursor makes the comparison null, which leaves the
  // page empty.
  const found = db.all<InboundRequest>(newestFirst, companyId, include_archived, before, limit + 1);
  const rows = found.slice(0, limit);
  const has_more = found.length > limit;
  const senders = identityCards(
    db,
    rows.map((row) => row.worker_profile_id),
  );
  return {
    ok: true,
    scope: 'company_inventory',
    action: sent.action,
    role,
    can_manage: can_edit_profile,
    page: {
      limit,
      before,
      include_archived,
      has_more,
      next_cursor: has_more ? rows.at(-1)!.id : null,
    },
    requests: rows.map((row) => ({
      ...row,
      worker_name: senders.get(row.worker_profile_id)?.name ?? null,
      worker_avatar_asset_id: senders.get(row.worker_profile_id)?.avatarAssetId ?? null,
    })),
  };
}
