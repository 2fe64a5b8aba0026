/*
 * Declares the rules for Calendar requests and replies and joins them into the calls the adapter
 * binds. A request is picked by its `action` and checked for the identity fields and that action's
 * own; the reply is checked against the receipt of the same action and then matched by
 * `command_id`. View and receipt types are derived from these rules through `Checked`, so changing
 * a rule changes the type. The intent and command types are written by hand and have to be kept in
 * step with the field rules.
 */
import { call } from '#backend/call.records.ts';
import { account, context } from '#backend/commandParts.records.ts';
import { byAction, check, edge, needed, type Part } from '#backend/operation.records.ts';
import {
  also,
  type Checked,
  count,
  distinct,
  exact,
  flag,
  hash,
  ifGiven,
  integer,
  oneOf,
  type Rule,
  text,
  wholeList,
} from '#core/data/exact.ts';
import { isStrictTimestamp, isUtcTimestamp } from '#core/data/time.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isLocalBackendAddress } from '#core/routing/address.ts';
import { mostEvents, type Period, spansAtMost } from '../adapter/agenda.records.ts';
import { isTimeZone } from '../adapter/clock.records.ts';

/**
 * The third group must start with 1 to 5 and the fourth with 8, 9, a or b, so a version 7 id does
 * not pass.
 */
const calendarUuid = text(
  36,
  36,
  /^[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i,
);
const utcTimestamp = also(text(), isUtcTimestamp);

/**
 * Required by the five actions other than `status`. The controller copies the values from the
 * connection it last showed.
 */
export const expectationFields = {
  expected_revision: count,
  expected_epoch: calendarUuid,
  expected_ownership_version: hash,
};
export const importFields = {
  command_id: calendarUuid,
  time_min: utcTimestamp,
  time_max: utcTimestamp,
  share_busy: flag,
};
/**
 * The `google:` prefix refused here is the one `externalShape` demands, so an event that came from
 * Google cannot be exported back.
 */
export const exportFields = {
  command_id: calendarUuid,
  event_id: text(1, 160, /^(?!google:)/),
  event_revision: integer(1),
};

export type CalendarIntent =
  | { action: 'begin' | 'cancel' | 'disconnect' }
  | { action: 'import'; time_min: string; time_max: string; share_busy: boolean }
  | { action: 'export'; event_id: string; event_revision: number };

export type CalendarCommand = Acting &
  CalendarIntent & {
    expected_revision: number;
    expected_epoch: string;
    expected_ownership_version: string;
    command_id?: string;
  };

/** Only a worker has a public availability that imported times could count for. */
export const isAllowedImport = (asked: Record<string, unknown>) =>
  spansAtMost(90, String(asked.time_min), String(asked.time_max)) &&
  !(asked.share_busy && asked.context_type === 'company');

export const authorizationPath = '/o/oauth2/v2/auth';
/**
 * Anchored at both ends: `code` and `id_token` match, while `code_challenge` does not and may stay
 * in the address.
 */
const secretParameter = /^(?:(?:access_|refresh_|id_)?token|code|code_verifier|authorization)$/i;

/** Google's consent page, or in a build for this machine the demonstration's. */
export const calendarAuthorizationUrl = also(text(1, 12_000), (address) => {
  // `URL.parse` gives null for an unreadable address instead of throwing, so the rule simply
  // fails.
  const url = URL.parse(address);
  if (!url || url.username || url.password || url.hash) return false;
  if ([...url.searchParams.keys()].some((name) => secretParameter.test(name))) return false;
  // An origin covers scheme, host and port together, so the right host over plain http does not
  // match it.
  const isTrusted = url.origin === 'https://accounts.google.com' || isLocalBackendAddress(url);
  return isTrusted && url.pathname === authorizationPath;
});

/**
 * Works on the whole event, because `all_day` decides which form both dates must have.
 */
function hasRealDates({ start_date, end_date, all_day }: Period & { all_day: boolean }): boolean {
  // An all-day date is completed to midnight UTC before the test. A timed one must end in `Z` or
  // an offset such as `+02:00`; without it `Date.parse` would read the time in the device's own
  // zone.
  const exists = (date: string) =>
    all_day ? isStrictTimestamp(`${date}T00:00:00Z`) : /T.*(?:Z|[+-]\d\d:\d\d)$/.test(date);
  // The end must be strictly later, so an all-day event of a single day ends on the following
  // date.
  return exists(start_date) && exists(end_date) && Date.parse(end_date) > Date.parse(start_date);
}

const externalShape = exact({
  id: text(1, 1031, /^google:/),
  title: text(1, 180),
  description: text(0, 3000),
  location: text(0, 240),
  start_date: text(),
  end_date: text(),
  all_day: flag,
  busy: flag,
  busy_shared: flag,
  timezone: also(text(1, 80), isTimeZone),
  source: oneOf('external'),
  can_edit: oneOf(false),
  can_delete: oneOf(false),
});
export type ExternalCalendarEvent = Checked<typeof externalShape>;

/**
 * Kept as bare fields so that `begin` can spread them and add its own. Two events with the same id
 * make the view invalid.
 */
export const viewFields = {
  ok: oneOf(true),
  configured: flag,
  connection: exact({
    status: oneOf('disconnected', 'connected', 'reauthorization_required'),
    revision: count,
    epoch: calendarUuid,
    ownership_version: hash,
    share_busy: flag,
  }),
  events: distinct(
    wholeList(also<ExternalCalendarEvent>(externalShape, hasRealDates), mostEvents),
    ({ id }) => id,
  ),
};
const view = exact(viewFields);
export type CalendarView = Checked<typeof view>;

const done = { ok: oneOf(true), command_id: calendarUuid };
/**
 * The keys also form the `Action` type, so an action added here needs its request in
 * `calendarRequest` too.
 */
export const calendarReceipts = {
  status: view,
  cancel: view,
  disconnect: view,
  begin: exact({
    ...viewFields,
    authorization_url: calendarAuthorizationUrl,
    attempt_id: ifGiven(calendarUuid),
  }),
  import: exact({ ...done, action: oneOf('import'), imported: integer(0, mostEvents) }),
  export: exact({ ...done, action: oneOf('export'), exported: oneOf(1) }),
};
type Action = keyof typeof calendarReceipts;
export type CalendarReceipt = Checked<(typeof calendarReceipts)[Action]>;

const refusal = 'INVALID_GOOGLE_CALENDAR_REQUEST';
/**
 * Lists the identity parts first, then the action's fields, then checks that span several fields,
 * such as `isAllowedImport`.
 */
const request = (fields: Record<string, Rule<unknown>>, ...checks: Part[]) =>
  edge('google-calendar', refusal, [
    ...context(refusal),
    account(refusal, calendarUuid),
    ...Object.entries(fields).map(([name, rule]) => needed(name, rule, refusal)),
    ...checks,
  ]);
const calendarRequest = byAction(
  {
    status: request({}),
    begin: request(expectationFields),
    cancel: request(expectationFields),
    disconnect: request(expectationFields),
    import: request({ ...expectationFields, ...importFields }, check(isAllowedImport, refusal)),
    export: request({ ...expectationFields, ...exportFields }),
  },
  refusal,
);

type Asked = Acting & { action: Action; command_id?: string };
/**
 * `fixed` settles the action for the named calls; without it the caller's own counts. A reply
 * without `command_id`, such as a view, passes the last condition, while an import receipt that
 * carries another command's id does not.
 */
const calling = (fixed?: { action: Action }) =>
  call<Asked>(calendarRequest, fixed)
    .repliesTo(
      ({ action }) => calendarReceipts[action] as Rule<CalendarReceipt>,
      'INVALID_GOOGLE_CALENDAR_RECEIPT',
    )
    .where(
      (receipt, asked) => !('command_id' in receipt) || receipt.command_id === asked.command_id,
    );

export const calendarCalls = {
  syncGoogleCalendar: calling(),
  connectGoogleCalendar: calling({ action: 'begin' }),
  disconnectGoogleCalendar: calling({ action: 'disconnect' }),
};

export interface GoogleCalendarService {
  /** Takes every action; `status` gives a view. */
  syncGoogleCalendar(command: Asked): Promise<CalendarReceipt>;
}
