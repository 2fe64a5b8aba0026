/*
 * Describes the one read command of the company's Radar and checks each reply against the command
 * it answers. `getCompanyRadarData` sends the command, and its reader picks a checker by the
 * members the command has: a page of focuses, one talent or a page of talents. The two talent
 * reads first pass `checkRadarResponse`, which ties the reply to its context, path and focus, and
 * then hand the workers to the checks in `radarWorker.records.ts`. A reply that fails any step
 * throws an error with that step's code, so callers never receive a half-checked page.
 */
import { call, type CallGuard } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { needed, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  distinct,
  flag,
  having,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  record,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { RadarPath } from '#core/routing/notificationLinks.ts';
import {
  checkRadarComparison,
  checkRadarFocus,
  checkRadarWorker,
  type FocusIdentity,
  focusKey,
  type RadarFocus,
  type RadarWorker,
  sameRadarFocus,
} from './radarWorker.records.ts';

export const radarPageSize = 20;
export const participation = oneOf('active', 'paused', 'off');
export type Participation = Checked<typeof participation>;
export const identityMode = oneOf('visible', 'limited', 'anonymous');
/**
 * A minimum length of 1 would still accept ' ', so the trim refuses text made of blanks alone.
 */
export const filledText = (max?: number) => also(text(1, max), (value) => value.trim() !== '');

/** Who acts, and on which path: every command of the Radar, its signals and its selection says it. */
export interface OnPath {
  context_type: ContextType;
  context_id: string;
  opportunity_scope: RadarPath;
  expected_account_id?: string;
}

/**
 * Checks on the way out, as `answering` does on the way back. The caller supplies the accepted
 * context types and the error code, so that each command refuses under its own name.
 */
export const onPath = (types: Rule<ContextType>, code: string) => [
  needed('context_type', types, code),
  needed('context_id', filledText(), code),
  needed('opportunity_scope', opportunityScope, code),
];

/** The members by which a reply shows that it answers this context and path. */
export const answering = (sent: OnPath) => ({
  ok: oneOf(true),
  context_type: oneOf(sent.context_type),
  context_id: oneOf(sent.context_id),
  opportunity_scope: oneOf(sent.opportunity_scope),
});

export type Cursor = PlainRecord | null;
/**
 * Spread into a page's rule so that `leadsOn` can check the two members together. If the last row
 * is 'w1' and `has_more` is true, the cursor must carry the id 'w1'; 'w2' would skip or repeat
 * rows. A page without rows has no last id and so cannot claim that more follows.
 */
export const pageEnd = { has_more: flag, next_cursor: nullable(record) };

/** A page that goes on has a cursor with these members; the last page has none. */
export const leadsOn = (page: { has_more: boolean; next_cursor: Cursor }, members: PlainRecord) =>
  page.has_more
    ? members.id !== undefined &&
      Object.entries(members).every(([name, value]) => page.next_cursor?.[name] === value)
    : page.next_cursor === null;

export interface RadarFilters {
  opportunity_scope: RadarPath;
  search: string;
  category: string;
  focus: FocusIdentity | null;
}
export const defaultRadarFilters: RadarFilters = {
  opportunity_scope: 'career',
  search: '',
  category: '',
  focus: null,
};

/**
 * The three commands below carry no common tag. The reader tells them apart by `action` and
 * `worker_id`, so a new command needs a member that the others lack.
 */
type Paged = { cursor: Cursor; limit: number };
type PageCommand = OnPath & RadarFilters & Paged;
type DetailCommand = OnPath & { worker_id: string; focus: FocusIdentity | null };
type FocusesCommand = OnPath & Paged & { action: 'focuses' };

/**
 * The echoed focus is accepted loosely by the envelope and then compared by type, id and revision.
 * A reply about revision '2' to a command about revision '1' is refused with 503, even though it
 * is the same opportunity. A missing focus and a null one count as equal.
 */
export function checkRadarResponse(data: unknown, sent: OnPath & { focus: FocusIdentity | null }) {
  const envelope = having({
    ...answering(sent),
    participation,
    identity_mode: identityMode,
    can_manage: flag,
    /** The company itself is, and takes no part until it goes on. */
    is_paused: maybe(flag),
    focus: optional(anything),
  });
  const reply = checkReply(envelope, data, 'INVALID_RADAR_RESPONSE');
  if (!sameRadarFocus(reply.focus as FocusIdentity | null, sent.focus)) {
    throw createBackendError(503, 'INVALID_RADAR_FOCUS_RECEIPT');
  }
  return reply;
}

/**
 * Deliberately loose: it exposes what the duplicate and cursor checks need, and leaves the rest of
 * each row to its full check, which reports under its own code.
 */
const withId = having({ id: optional(anything), type: optional(anything) });

/**
 * The same data is read twice, first for the envelope and then for the list. A company whose
 * participation is not 'active' must get no workers, so a paused one with a single row fails as
 * INVALID_RADAR_PAGE. Rows are examined last: an unavailable worker in a well-formed page fails as
 * INVALID_RADAR_WORKER.
 */
export function checkRadarPage(data: unknown, sent: OnPath & { focus: FocusIdentity | null }) {
  const { opportunity_scope: path, context_id } = sent;
  const reply = checkRadarResponse(data, sent);
  const focus = reply.focus ? checkRadarFocus(reply.focus, path) : null;
  const rule = also(
    having({ workers: distinct(wholeList(withId, radarPageSize), ({ id }) => id), ...pageEnd }),
    (page) =>
      (reply.participation === 'active' || page.workers.length === 0) &&
      leadsOn(page, { context_id, id: page.workers.at(-1)?.id }),
  );
  const page = checkReply(rule, data, 'INVALID_RADAR_PAGE');
  // The worker check comes first because the comparison check derives evidence statuses from the
  // worker's skills and evidence.
  const workers = page.workers.map((one) =>
    checkRadarComparison(checkRadarWorker(one, path), sent.focus),
  );
  // Later members win, so the checked focus and workers replace the loose ones from `reply` and
  // `page`.
  return { ...reply, ...page, focus, workers };
}
export type CompanyRadarPage = ReturnType<typeof checkRadarPage>;

export interface RadarTalentDetail {
  worker: RadarWorker;
}

/**
 * Passing `worker_id` on makes a reply about another worker fail, even if that worker is valid in
 * itself.
 */
function checkRadarTalent(data: unknown, sent: DetailCommand): RadarTalentDetail {
  const reply: PlainRecord = checkRadarResponse(data, sent);
  const worker = checkRadarWorker(reply.worker, sent.opportunity_scope, sent.worker_id);
  return { worker: checkRadarComparison(worker, sent.focus) };
}

export function checkRadarFocusPage(data: unknown, sent: OnPath) {
  // Ids are told apart per type, so need 'x1' and job 'x1' are two entries, while two revisions of
  // one job are a duplicate. The cursor uses the same key, such as 'job:j1', and an empty page
  // yields undefined for `leadsOn`.
  const keyOf = (focus: object | undefined) => focus && focusKey(focus as RadarFocus);
  const focuses = distinct(wholeList(withId, radarPageSize), keyOf);
  const rule = also(having({ ...answering(sent), focuses, ...pageEnd }), (page) =>
    leadsOn(page, { context_id: sent.context_id, id: keyOf(page.focuses.at(-1)) }),
  );
  const page = checkReply(rule, data, 'INVALID_RADAR_FOCUS_PAGE');
  const checked = page.focuses.map((focus) => checkRadarFocus(focus, sent.opportunity_scope));
  return { ...page, focuses: checked };
}
export type RadarFocusPage = ReturnType<typeof checkRadarFocusPage>;

export const radarCalls = {
  getCompanyRadarData: call<PageCommand | DetailCommand | FocusesCommand>(
    rpc('get_company_radar_data', 'INVALID_RADAR_SCOPE', [
      ...onPath(oneOf('company'), 'INVALID_RADAR_SCOPE'),
      passed('search', 'category', 'worker_id', 'limit', 'cursor', 'action', 'focus'),
    ]),
  ).readsWith((data, sent) => {
    // `in` asks whether the key exists, even with an undefined value. A command for a page of
    // talents must therefore leave out both `action` and `worker_id`.
    if ('action' in sent) return checkRadarFocusPage(data, sent);
    return 'worker_id' in sent ? checkRadarTalent(data, sent) : checkRadarPage(data, sent);
  }),
};

/** One procedure serves three reads; the command tells which. */
export interface RadarRead {
  /**
   * Each overload pairs a command with what its branch of the reader returns, so the two must
   * change together.
   */
  (command: FocusesCommand, guard?: CallGuard): Promise<RadarFocusPage>;
  (command: DetailCommand, guard?: CallGuard): Promise<RadarTalentDetail>;
  (command: PageCommand, guard?: CallGuard): Promise<CompanyRadarPage>;
}
