/*
 * Builds the requests that create, list and change what is sent to a company, and the one that
 * reports an event for its analytics. The action picks the parts to be read, and groups of parts
 * are shared between actions, so a change to a group reaches each action that spreads it. Codes
 * are held against the lists exported here, which also give other modules their types.
 */
import { passed, requireText } from '#backend/commandParts.records.ts';
import { byAction, given, needed, part, rpc, together } from '#backend/operation.records.ts';
import {
  also,
  contextType,
  either,
  finite,
  flag,
  integer,
  mapOf,
  nullable,
  oneOf,
  type Rule,
  text,
  uuidString,
} from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import {
  companyId,
  contextRefusal,
  firstOf,
  lenient,
  requireFitting,
  trimmedAs,
  trimmedIfGiven,
} from './companyFields.records.ts';

/**
 * `inboundActions` is typed by this list, so a new action does not compile until it has a request.
 */
export const inboundRequestActions = [
  'list',
  'create',
  'receipt',
  'status',
  'archive',
  'viewed',
  'contacted',
  'replied',
] as const;
export const inboundRequestTypeCodes = [
  'general',
  'need_interest',
  'project_interest',
  'collaboration',
  'profile_contact',
  'spontaneous_application',
] as const;
export const inboundRequestSourceCodes = [
  'company_profile',
  'need_card',
  'project_card',
  'ai_match',
  'radar',
  'search',
  'company_profile_action',
] as const;
export const inboundRequestStatusCodes = [
  'new',
  'viewed',
  'replied',
  'contacted',
  'archived',
] as const;
/**
 * The type of `eventType` in the call table is taken from these values, so a code added here is
 * accepted there too.
 */
export const insightEventTypes = [
  'profile_view',
  'need_view',
  'need_click',
  'need_interest',
  'project_view',
  'project_click',
  'project_interest',
  'talent_saved',
  'talent_stage_changed',
  'talent_contacted',
  'inbound_request_created',
  'verification_requested',
] as const;
export const insightTargetTypes = [
  'company',
  'company_need',
  'company_project',
  'worker_profile',
  'job_request',
  'inbound_request',
  'verification_request',
] as const;

/** One of some codes, under the first of these names. */
const chosen = (names: [string, ...string[]], rule: Rule<string>, code: string, usual?: string) =>
  part(names, (command) => ({
    [names[0]]: requireFitting(firstOf(command, ...names) ?? usual, rule, code),
  }));

const inbound = (...parts: Parameters<typeof rpc>[2]) =>
  rpc('manage_company_inbound_requests', contextRefusal, [companyId, ...parts], lenient);

/**
 * Shared by 'create' and 'receipt', so a receipt is asked for with the same request id and worker
 * that were sent. The worker's id may also come as `actorContextId`, read only when both other
 * spellings are missing or null.
 */
const sender = [
  needed('client_request_id', uuidString, 'INBOUND_CLIENT_REQUEST_ID_REQUIRED'),
  trimmedAs('INVALID_WORKER_PROFILE_ID', 'workerProfileId', 'worker_profile_id', 'actorContextId'),
];
/**
 * A null cursor is sent as null, while any other value must be a text.
 */
const page = [
  given('limit', integer(1, 100), 'INVALID_INBOUND_LIMIT'),
  together(
    part(['before'], ({ before }) => ({
      before: before === null ? null : requireText(before, 'INVALID_INBOUND_CURSOR'),
    })),
  ),
  given('include_archived', flag, 'INVALID_INBOUND_FILTER'),
];
/**
 * The pattern insists on the T, so '2026-03-05 10:00:00Z' is refused. Parsing then refuses what
 * only looks like a date, such as month 13.
 */
const dateTime = also(text(11, 64, /^\d{4}-\d{2}-\d{2}T/), (at) => !Number.isNaN(Date.parse(at)));
/**
 * Changes take the paging fields as well, and must name both the request and the update date they
 * expect it to have.
 */
const change = [
  ...page,
  trimmedAs('INVALID_INBOUND_REQUEST_ID', 'requestId', 'id'),
  needed('expected_updated_date', dateTime, 'INBOUND_REVISION_REQUIRED'),
];

/**
 * Refuses an unknown type or source. Null or a missing value takes the usual code instead, but an
 * empty text does not and is refused.
 */
const requestRefusal = 'INVALID_INBOUND_REQUEST';
/**
 * The last four actions read the very same parts and differ only in name; 'status' also needs the
 * code to set.
 */
const inboundActions: Record<(typeof inboundRequestActions)[number], ReturnType<typeof rpc>> = {
  list: inbound(...page),
  create: inbound(
    ...sender,
    chosen(['type'], oneOf(...inboundRequestTypeCodes), requestRefusal, 'general'),
    chosen(['source'], oneOf(...inboundRequestSourceCodes), requestRefusal, 'company_profile'),
    passed('message'),
    trimmedIfGiven('INVALID_COMPANY_NEED_ID', 'companyNeedId', 'company_need_id'),
    trimmedIfGiven('INVALID_COMPANY_PROJECT_ID', 'companyProjectId', 'company_project_id'),
  ),
  receipt: inbound(...sender),
  status: inbound(
    ...change,
    needed('status', oneOf(...inboundRequestStatusCodes), 'INVALID_INBOUND_STATUS'),
  ),
  archive: inbound(...change),
  viewed: inbound(...change),
  contacted: inbound(...change),
  replied: inbound(...change),
};

/**
 * Values are flat: null, a text of up to 1000 characters, a finite number or a flag. A nested
 * object is refused.
 */
export const insightExtra = also(
  mapOf(nullable(either(text(0, 1000), either(finite, flag)))),
  (extra) => {
    const names = Object.keys(extra);
    // Names are counted as written but measured after trimming, so a name of nothing but spaces
    // fails.
    return names.length <= 24 && names.every((name) => text(1, 80)(name.trim()));
  },
);

export function normalizeInsightExtra(extra: unknown): PlainRecord | undefined {
  if (extra === undefined) return undefined;
  const entries = Object.entries(requireFitting(extra, insightExtra, 'INVALID_INSIGHT_EXTRA'));
  // Names can meet once trimmed, and the later one wins: `{ ' a': 1, a: 2 }` becomes `{ a: 2 }`.
  return Object.fromEntries(entries.map(([name, value]) => [name.trim(), value]));
}

/**
 * One code for a wrong event, target type or actor type, and for the request as a whole.
 */
const eventRefusal = 'INVALID_INSIGHT_EVENT';

/** Requests to a company, and the events that its analytics count. */
export const inboundRequests = {
  manageInboundRequests: byAction(inboundActions, 'INVALID_INBOUND_ACTION', { usual: 'list' }),
  trackInsightEvent: rpc(
    'track_company_insight_event',
    eventRefusal,
    [
      chosen(['eventType', 'event_type'], oneOf(...insightEventTypes), eventRefusal),
      chosen(['targetType', 'target_type'], oneOf(...insightTargetTypes), eventRefusal, 'company'),
      chosen(['actorContextType', 'actor_context_type'], contextType, eventRefusal),
      together(part(['extra'], ({ extra }) => ({ extra: normalizeInsightExtra(extra) }))),
      companyId,
      trimmedIfGiven('INVALID_INSIGHT_TARGET', 'targetId', 'target_id'),
      trimmedAs('INVALID_INSIGHT_ACTOR', 'actorContextId', 'actor_context_id'),
    ],
    lenient,
  ),
};
