import type { PlainRecord } from '#core/data/guards.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { OpportunityScope } from '#features/jobs/discovery/workPaths.records.ts';

/** The announcement as it was loaded for a change. */
export interface JobTarget {
  id: string;
  revision: number;
  opportunity_scope: OpportunityScope;
}

/** Stored before it is sent, and sent unchanged until the backend has said yes or no. */
export interface PublicationAttempt {
  readonly id: string;
  readonly payload: {
    readonly data: Readonly<PlainRecord>;
    /** Taken on the device, for the distance in the Radar. */
    readonly position?: { latitude: number; longitude: number } | null;
    /** Only of an edit. */
    readonly target?: JobTarget;
  };
}

export type JobPublicationPayload = Acting & PlainRecord;

export function newPublicationAttemptId(): string {
  // Pages that are not served over TLS have no random UUIDs.
  const uuid = globalThis.crypto?.randomUUID?.();
  return (
    uuid?.replaceAll('-', '_') ??
    `publication_${Date.now()}_${Math.random().toString(36).slice(2, 14)}`
  );
}

/** A frozen copy, equal to what the device's storage will give back after a restart. */
export function jobDraftEnvelope<P>(
  id: string,
  payload: P,
): { readonly id: string; readonly payload: P } {
  return JSON.parse(JSON.stringify({ id, payload }), (_name, value) => Object.freeze(value));
}

const identityMembers = [
  'publication_id',
  'edit_job_id',
  'expected_updated_date',
  'expected_revision',
  'mutation_id',
];

/** Who acts and which job is meant never come from the data, which may be an old draft's. */
export function toPublicationRequest(
  { id, payload: { data, position, target } }: PublicationAttempt,
  { context_type, context_id, expected_account_id }: Acting,
): JobPublicationPayload {
  const fields = Object.entries(data).filter(([name]) => !identityMembers.includes(name));
  return {
    ...Object.fromEntries(fields),
    context_type,
    context_id,
    expected_account_id,
    ...(target
      ? { edit_job_id: target.id, expected_revision: target.revision, mutation_id: id }
      : { publication_id: id }),
    ...(position && { latitude: position.latitude, longitude: position.longitude }),
    location_coordinates_confirmed: Boolean(position),
  };
}
