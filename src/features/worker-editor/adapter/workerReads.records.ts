/*
 * Builds the calls by which others read a worker: the profile, with or without an account, the
 * availability, the record of a view and the search. Commands are brought to one form before they
 * are sent, and replies are checked before they are given back. For profiles the check takes the
 * id from the command again, so that the reply is held against the worker who was asked for.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed, requireText } from '#backend/commandParts.records.ts';
import { part, publicRpc, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { flag, having, ifGiven, maybe, oneOf, text } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { type ContextType, isContextType } from '#core/identity/scope.ts';
import { mentionSearch } from '#features/network/directory/publicSearch.records.ts';
import { checkWorkerPublicProjection } from '#features/profile/page/projection.records.ts';

/** A worker by id or by alias; with both, the id counts. */
export interface WorkerTarget {
  context_type?: ContextType;
  context_id?: string;
  alias?: string;
}

export interface Viewing {
  viewer_context_type: ContextType;
  viewer_context_id: string;
  view_mode?: 'authenticated_visitor';
  preview_as_visitor?: boolean;
}

const refusal = 'INVALID_WORKER_TARGET';

export function normalizeWorkerTarget(command: PlainRecord) {
  const context_type = command.context_type ?? command.target_context_type ?? 'worker';
  if (context_type !== 'worker') throw createBackendError(400, refusal);
  // Only null and undefined move on to the next name. An empty id counts as given, so it does not
  // fall back to the alias.
  const id =
    command.context_id ?? command.worker_profile_id ?? command.workerId ?? command.profile_id;
  const alias =
    typeof command.alias === 'string'
      ? requireText(command.alias.trim().replace(/^@/, '').toLowerCase(), refusal, 80)
      : undefined;
  return id === undefined || id === null
    ? { context_type, alias: requireText(alias, refusal) }
    : { context_type, context_id: requireText(id, refusal, 120) };
}

const target = part([], normalizeWorkerTarget);
const viewer = passed(
  'viewer_context_type',
  'viewer_context_id',
  'view_mode',
  'preview_as_visitor',
);
const lenient = { members: 'any' } as const;

/**
 * The command is normalised as it was for sending, so an id is compared in the form in which it
 * went out. For an alias the expected id is undefined.
 */
const projectionOf = (anonymous: boolean) => (data: unknown, asked: WorkerTarget) =>
  checkWorkerPublicProjection(data, normalizeWorkerTarget({ ...asked }).context_id, anonymous);

/**
 * The side becomes part of the member names: `viewer` with `company` and `c1` gives
 * `viewer_context_type: 'company'` and `viewer_context_id: 'c1'`.
 */
function viewSide(side: 'viewer' | 'target', type: unknown, id: unknown) {
  if (!isContextType(type)) throw createBackendError(400, 'INVALID_VIEW_CONTEXT');
  const context_id = requireText(id, 'INVALID_VIEW_CONTEXT', 120);
  return { [`${side}_context_type`]: type, [`${side}_context_id`]: context_id };
}

/**
 * The names with `target_` win over the plain ones. Unlike the other reads, this one does not fix
 * the target's type to `worker`.
 */
const view = part([], (command) => ({
  ...viewSide('viewer', command.viewer_context_type, command.viewer_context_id),
  ...viewSide(
    'target',
    command.target_context_type ?? command.context_type,
    command.target_context_id ?? command.context_id,
  ),
  source: command.source ?? 'profile',
}));

/**
 * Anything but `full`, a missing value included, asks for the lightweight answer.
 */
const detail = part([], (command) => ({
  detail: command.detail === 'full' ? 'full' : 'lightweight',
}));

/**
 * A reply may leave `ok` out, but one that says anything other than true does not fit.
 */
const ok = ifGiven(oneOf(true));
export const availabilitySummary = having({ ok, context_id: maybe(text()), can_view: maybe(flag) });
export const viewReceipt = having({ ok, counted: maybe(flag) });

/** What others read of a worker. */
export const workerReadCalls = {
  getPublicProfile: call<WorkerTarget & Viewing>(
    rpc('get_public_worker_profile', refusal, [target, viewer], lenient),
  ).readsWith(projectionOf(false)),
  getAnonymousProfile: call<WorkerTarget>(
    publicRpc('get_anonymous_worker_profile', refusal, [target], lenient),
  ).readsWith(projectionOf(true)),
  getAvailabilitySummary: call<WorkerTarget & Viewing & { detail?: 'full' | 'lightweight' }>(
    rpc('get_public_worker_availability', refusal, [target, viewer, detail], lenient),
  ).replies(availabilitySummary, 'INVALID_WORKER_AVAILABILITY'),
  trackProfileView: call<WorkerTarget & Viewing & { source?: string }>(
    rpc('track_profile_view', 'INVALID_VIEW_CONTEXT', [view], lenient),
  ).replies(viewReceipt, 'INVALID_VIEW_RECEIPT'),
  searchPublicProfiles: mentionSearch,
};

export type WorkerProfileReads = Operations<typeof workerReadCalls>;
