/*
 * Builds the command for an intent, names the place where it is stored and reads it back. The
 * intent gives both the storage key and the rule by which a stored record is checked, so a command
 * is only taken up again for the same account, context, action and target. The id is made once and
 * stored with the payload, which lets a repeat go out as the very same command.
 */
import { codeError } from '#core/data/errors.ts';
import {
  attemptId,
  exact,
  having,
  integer,
  oneOf,
  opportunityScope,
  optional,
  type Rule,
  text,
} from '#core/data/exact.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type {
  ApplyCommand,
  DecideCommand,
  OfferCommand,
} from '../adapter/applicationCalls.records.ts';
import { applicationDecision, applicationMessageLimit } from './jobApplication.records.ts';

/** What somebody means to do. The device keeps at most one command for each. */
export interface ApplicationIntent {
  acting: Acting;
  action: 'apply' | 'offer' | 'decide';
  /** The job, or the application that is decided. */
  targetId: string;
  /**
   * Matters only for an offer; the other actions leave it out of the key and the payload.
   */
  recipientId?: string | null;
}

export type ApplicationCommand = ApplyCommand | OfferCommand | DecideCommand;

export type ApplicationValues =
  | Pick<ApplyCommand, 'opportunity_scope' | 'expected_revision' | 'message'>
  | Pick<DecideCommand, 'expected_revision' | 'status'>;

export interface ApplicationAttempt {
  readonly version: 1;
  readonly action: ApplicationIntent['action'];
  readonly payload: Readonly<ApplicationCommand>;
  /** Of an answer: the `offerText` that was on screen when it was given. */
  readonly shown?: string;
}

/**
 * JSON keeps the parts apart whatever characters they hold. Worker w1 of account a1 applying for
 * j1 ends in `["a1","worker","w1","apply","j1"]`. An offer adds its recipient, so that one job can
 * be offered to several workers at once. A change of order or prefix would leave commands already
 * stored on devices unfound.
 */
export function applicationAttemptStorageKey(intent: ApplicationIntent): string {
  const { acting, action, targetId, recipientId } = intent;
  const { expected_account_id, context_type, context_id } = acting;
  const parts = [expected_account_id, context_type, context_id, action, targetId];
  const named = action === 'offer' ? [...parts, recipientId] : parts;
  return `quillorant:supabase:application:v1:${JSON.stringify(named)}`;
}

export function newApplicationAttempt(
  intent: ApplicationIntent,
  values: ApplicationValues,
  shown?: string,
) {
  const { acting, action, targetId, recipientId } = intent;
  const id = crypto.randomUUID();
  // Only an answer has a `status`, so its presence picks the member names: the target is an
  // application there and a job otherwise. The same fresh id serves as `mutation_id` or
  // `submission_id`.
  const own =
    'status' in values
      ? { application_id: targetId, mutation_id: id }
      : { job_request_id: targetId, submission_id: id, message: values.message.trim() };
  const recipient = action === 'offer' && { worker_profile_id: recipientId };
  // The order of the spreads counts: `own` follows `values` so that the trimmed message replaces
  // the typed one, " Eccomi " becoming "Eccomi". A false `recipient` adds nothing.
  return { version: 1, action, payload: { ...acting, ...values, ...own, ...recipient }, shown };
}

function payloadRule({ acting, action, targetId, recipientId }: ApplicationIntent): Rule<unknown> {
  // Each id may only be the one in the intent, so a record with another account or context is
  // refused even under the right key.
  const common = {
    context_type: oneOf(acting.context_type),
    context_id: oneOf(acting.context_id),
    expected_account_id: oneOf(acting.expected_account_id),
    expected_revision: integer(1),
  };
  if (action === 'decide') {
    const decision = { status: applicationDecision, mutation_id: attemptId };
    return exact({ ...common, ...decision, application_id: oneOf(targetId) });
  }
  const submission = {
    ...common,
    job_request_id: oneOf(targetId),
    opportunity_scope: opportunityScope,
    message: text(0, applicationMessageLimit),
    submission_id: attemptId,
  };
  if (action === 'apply') return exact(submission);
  // An offer needs a company that makes it and a worker who gets it. Without them the rule has no
  // value to match and refuses whatever was stored.
  if (acting.context_type !== 'company' || !recipientId) return oneOf();
  return exact({ ...submission, worker_profile_id: oneOf(recipientId) });
}

/** Throws for a record that cannot be sent as it is: nothing may take its place. */
export function readApplicationAttempt(
  storage: Pick<Storage, 'getItem'> | null,
  intent: ApplicationIntent,
): ApplicationAttempt | null {
  const stored = storage?.getItem(applicationAttemptStorageKey(intent));
  // No storage and no record mean the same: there is nothing to repeat. Broken JSON, in contrast,
  // throws on the next line.
  if (stored === null || stored === undefined) return null;
  const record: unknown = JSON.parse(stored);
  const { action } = intent;
  // `shown` is optional because `JSON.stringify` drops it when it is undefined, as for a send
  // without it.
  const rule = having({
    version: oneOf(1),
    action: oneOf(action),
    payload: payloadRule(intent),
    shown: optional(text()),
  });
  if (!rule(record)) throw codeError('INVALID_APPLICATION_ATTEMPT');
  // Frozen separately, since freezing the record does not reach the object inside it.
  const payload = Object.freeze(record.payload as ApplicationCommand);
  return Object.freeze({ version: 1, action, payload, shown: record.shown });
}
