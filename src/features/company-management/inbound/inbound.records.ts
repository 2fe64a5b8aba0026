/*
 * Describes the inbound requests of a company, the inventory page that carries them and the
 * actions a request allows. A reply passes through the inventory check first and is then compared
 * with what was asked: the action, the company and the page settings. Two helpers serve the
 * commands: one lists the actions open to a request, the other reads from a later page whether an
 * action took effect.
 */
import {
  also,
  type Checked,
  checkReply,
  distinct,
  flag,
  having,
  integer,
  maybe,
  nullable,
  oneOf,
  text,
  wholeList,
  writtenText,
} from '#core/data/exact.ts';
import { inboundRequestStatusCodes } from '../adapter/inboundRequests.records.ts';
import { allOfCompany, sectionRole } from '../section/section.records.ts';

export const INBOUND_PAGE_SIZE = 25;

export const inboundRequestTypeLabels = {
  collaboration: 'Proposta di collaborazione',
  spontaneous_application: 'Candidatura spontanea',
  profile_contact: 'Richiesta di contatto',
  need_interest: 'Interesse per la ricerca',
  project_interest: 'Interesse per il progetto',
  general: 'Interesse dal profilo',
};

export const inboundRequestStatusLabels = {
  new: 'Nuova',
  viewed: 'Letta',
  contacted: 'Contattata',
  replied: 'Risposta registrata',
  archived: 'Archiviata',
};

const words = maybe(writtenText);
/**
 * The update date must parse, because it is sent back as the expected version when a request is
 * acted on. The fields checked with words may be missing, so a display needs a fallback for them.
 */
const request = having({
  id: text(1),
  company_id: text(1),
  worker_profile_id: text(),
  message: text(),
  status: oneOf(...inboundRequestStatusCodes),
  updated_date: also(text(), (at) => !Number.isNaN(Date.parse(at))),
  created_date: words,
  type: words,
  /** The search or project that it is about, whatever its message says. */
  subject_title: words,
  worker_name: words,
  worker_avatar_url: words,
  worker_avatar_asset_id: words,
});
export type InboundRequest = Checked<typeof request>;

/**
 * The relations keep paging sound. The cursor row itself must not come back, and archived rows
 * appear only if asked for. With more to come, the next cursor must be the id of the last row of a
 * full page: for limit 25 that is index 24. With only 20 rows that lookup gives undefined, and the
 * reply fails.
 */
export const inboundInventory = also(
  having({
    ok: oneOf(true),
    scope: oneOf('company_inventory'),
    action: text(),
    role: sectionRole,
    can_manage: flag,
    page: having({
      limit: integer(1, 100),
      before: nullable(text(1, 120)),
      include_archived: flag,
      has_more: flag,
      next_cursor: nullable(text(1)),
    }),
    requests: distinct(wholeList(request), ({ id }) => id),
  }),
  ({ role, can_manage, page, requests }) =>
    can_manage === (role !== 'viewer') &&
    requests.length <= page.limit &&
    requests.every(
      ({ id, status }) => id !== page.before && (page.include_archived || status !== 'archived'),
    ) &&
    (page.has_more ? page.next_cursor === requests[page.limit - 1]?.id : page.next_cursor === null),
);
export type InboundInventory = Checked<typeof inboundInventory>;

export type InboundAction = 'viewed' | 'contacted' | 'replied' | 'archive';
type PageRequest = Pick<InboundInventory['page'], 'limit' | 'before' | 'include_archived'>;

export type InventoryCommand = PageRequest &
  (
    | { action: 'list' }
    | { action: InboundAction; requestId: string; expected_updated_date: string }
  );

/** Whether the page shows that a request was moved on. An archived one may have left it. */
export function showsInboundAction(
  { requests }: InboundInventory,
  { action, requestId }: { action: InboundAction; requestId: string },
): boolean {
  // For archive, a missing request counts as done, since the default listing leaves archived ones
  // out. For the other actions a missing request gives false, and so does a status that has moved
  // on: "contacted" does not confirm "viewed".
  const status = requests.find(({ id }) => id === requestId)?.status;
  return action === 'archive' ? !status || status === 'archived' : status === action;
}

const echoed = ['limit', 'before', 'include_archived'] as const;

/**
 * Only the settings that were passed are compared. A null cursor, meaning the first page, is still
 * compared, because just undefined skips the check.
 */
export const validateInboundInventory = (
  data: unknown,
  companyId: string,
  action = 'list',
  asked: Partial<PageRequest> = {},
) =>
  checkReply(
    also(
      inboundInventory,
      (reply) =>
        reply.action === action &&
        allOfCompany(reply.requests, companyId) &&
        echoed.every((name) => asked[name] === undefined || reply.page[name] === asked[name]),
    ),
    data,
    'INVALID_COMPANY_INBOUND_INVENTORY',
  );

/** Nothing takes a request out of the archive. */
export function inboundActionsOf({ status }: InboundRequest): InboundAction[] {
  if (status === 'archived') return [];
  // A status is not offered again, but going back is possible: from "replied" the result is
  // contacted and archive. Archive is never filtered out here, as no status bears that name.
  const further = (['contacted', 'replied', 'archive'] as const).filter((one) => one !== status);
  return status === 'new' ? ['viewed', ...further] : further;
}
