/*
 * Defines the privacy commands, the shapes their replies must have and the labels for a request's
 * status. The schemas serve twice: `privacyCalls` ties them to the actions, and the types used by
 * the panels are derived from them with `Checked`.
 */
import { call, type Operations } from '#backend/call.records.ts';
import {
  anything,
  type Checked,
  count,
  flag,
  having,
  list,
  maybe,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { managePrivacyRequest } from './privacyRequests.records.ts';

/**
 * The key type is plain `string`, so any status from the backend can be looked up. One without an
 * entry gives undefined, and the panel then falls back to "Da verificare".
 */
export const privacyRequestStatusLabels: ReadonlyMap<string, string> = new Map([
  ['requested', 'Ricevuta, da esaminare'],
  ['identity_verified', 'Identità verificata'],
  ['processing', 'In lavorazione'],
  ['ready', 'Pronta'],
  ['completed', 'Completata'],
  ['cancelled', 'Annullata'],
  ['rejected', 'Non accolta'],
  ['partial_failure', 'Da verificare'],
]);

/**
 * Accepts the literal true alone, so a reply with `ok: false` does not fit any of the schemas
 * below.
 */
const ok = oneOf(true);
const words = maybe(text());
const request = having({ id: text(1), request_type: words, status: words });
export type PrivacyRequest = Checked<typeof request>;

export const requestList = having({ ok, requests: optional(list(request)) });
export const requestReceipt = having({ ok, idempotent: optional(flag) });
export const exportReply = having({ ok, packet: anything });
export const reviewQueue = having({
  ok,
  requests: list(having({ id: text(1), context_type: words, request_type: words })),
});
/** The coverage is checked where it is shown: a broken one must not hide the counts. */
export const reviewResult = having({
  ok,
  schema_coverage: optional(anything),
  domains: optional(
    list(having({ entity: text(), count: maybe(count), file_references: maybe(count) })),
  ),
  digest: words,
});
export type ReviewResult = Checked<typeof reviewResult>;

/**
 * Kept apart from `reviewResult` and used as a type guard by the summary, where it narrows
 * `unknown` to this shape.
 */
export const isSchemaCoverage = having({
  basis: oneOf('repository_schemas', 'supabase_public_tables'),
  total_schema_entities: count,
  selected_entities: list(text()),
  unscanned_entities: list(having({ entity: text() })),
  reference_entities: optional(anything),
});

/**
 * The subject's commands name a profile through `ProfileTarget`; the admin commands do not, as
 * they concern requests of others.
 */
type PrivacyCommand =
  | (ProfileTarget & { action: 'list' })
  | (ProfileTarget & { action: 'request'; request_type: 'export' | 'deletion' })
  | (ProfileTarget & { action: 'cancel' | 'export_data'; request_id: string })
  | { action: 'admin_queue' }
  | { action: 'admin_inventory' | 'admin_plan'; request_id: string };

/**
 * The reply's schema is chosen by `action`, so a new action needs an entry here as well as in
 * `PrivacyCommand` and `managePrivacyRequest`.
 */
export const privacyCalls = {
  manageRequest: call<PrivacyCommand>(managePrivacyRequest).repliesByAction(
    {
      list: requestList,
      request: requestReceipt,
      cancel: requestReceipt,
      export_data: exportReply,
      admin_queue: reviewQueue,
      admin_inventory: reviewResult,
      admin_plan: reviewResult,
    },
    'INVALID_PRIVACY_RECEIPT',
  ),
};
export type PrivacyOperations = Operations<typeof privacyCalls>;
