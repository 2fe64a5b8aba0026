import type { PlainRecord } from '#core/data/guards.ts';
import {
  actingContext,
  type Context,
  mayAct,
  noteActing,
  type Reader,
  readerOf,
} from '../domain/contexts.ts';
import { openErasure } from '../domain/erasure.ts';
import { isApart } from '../domain/network.ts';
import type { Database } from './database.ts';
import { refuse } from './refusal.ts';
import type { Account } from './tools.ts';

/** Who may call: the handler receives exactly what its kind of actor proved. */
export interface Actors {
  /** Also somebody who is not signed in. */
  anyone: { account: Account | null };
  account: { account: Account };
  /** The worker or company named by `context_type` and `context_id`. */
  context: { account: Account; context: Context };
  /** The same for reads, named by `viewer_context_type` and `viewer_context_id`. */
  viewer: { account: Account; context: Context };
  /** A viewer that the payload may leave out. */
  reader: { account: Account; reader: Reader };
  /** A platform administrator. */
  admin: { account: Account };
}
export type ActorKind = keyof Actors;

/** What is known from the token alone, so a stranger's body is never read. */
export function admit(actor: ActorKind, account: Account | null): void {
  if (actor === 'anyone') return;
  if (!account) refuse(401, 'session_required');
  if (actor === 'admin' && account.role !== 'admin') refuse(403, 'not_allowed');
}

export function resolveActor(
  { actor, duringErasure }: { actor: ActorKind; duringErasure?: true },
  db: Database,
  account: Account | null,
  payload: PlainRecord,
): Actors[ActorKind] {
  admit(actor, account);
  if (actor === 'anyone' || !account) return { account };
  // Whatever it wrote now would outlive the stage that has erased its kind.
  if (!duringErasure && openErasure(db, account.id)) refuse(403, 'account_erasure_pending');
  // A page that was opened by whoever was signed in before must not act for the next one.
  const { expected_account_id: expected = account.id } = payload;
  if (typeof expected !== 'string' || expected.toLowerCase() !== account.id) {
    refuse(403, 'other_account');
  }
  if (actor === 'account' || actor === 'admin') return { account };
  if (actor === 'reader') return { account, reader: readerOf(db, account, payload) };
  const prefix = actor === 'viewer' ? 'viewer_' : '';
  const [type, id] = [payload[`${prefix}context_type`], payload[`${prefix}context_id`]];
  return { account, context: actingContext(db, account.id, type, id) };
}

/** Read-only roles change nothing in their company's name. */
export function requireWriter(db: Database, proved: Actors[ActorKind], onlyLooks = false): void {
  if (!('context' in proved)) return;
  if (!mayAct(proved.context)) refuse(403, 'not_allowed');
  if (!onlyLooks) noteActing(db, proved.account.id, proved.context.id);
}

/** Across a block a profile does not exist, whichever of the two made it. */
export function requireInReach(db: Database, proved: Actors[ActorKind], otherId: string): void {
  const caller =
    'context' in proved ? proved.context : 'reader' in proved ? proved.reader : proved.account;
  if (caller && isApart(db, caller.id, otherId)) refuse(404, 'profile_not_found');
}
