import { faultOf, type Rule } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import {
  type ActorKind,
  type Actors,
  requireInReach,
  requireWriter,
  resolveActor,
} from './actors.ts';
import { openReceipt } from './receipts.ts';
import { refuse } from './refusal.ts';
import type { Account, Tools } from './tools.ts';

interface Definition<A extends ActorKind, P, R, K> {
  name: string;
  actor: A;
  /**
   * What the payload must look like; anything else is answered 400. Give the rule a name of its own
   * first: TypeScript infers no payload type from a rule that is made in place.
   */
  accepts: Rule<P>;
  /**
   * Whether a context's read-only roles may call too: always, or with certain payloads. Unless this
   * is given, they may call only what is named `get_…`, `list_…` or `search_…`.
   */
  anyRole?: boolean | ((payload: P) => boolean);
  /** Screens give it for whoever only looks, too, so it does not make the company their own affair. */
  onlyLooks?: true;
  /** The worker or company that the call looks at or turns to: 404 when a block lies between. */
  target?: (payload: P) => string | null | undefined;
  /** An account that is being erased may call nothing else. */
  duringErasure?: true;
  /** For a server function that takes files: the most that those of one form may weigh. */
  maxUploadBytes?: number;
  /** Gives each file its `durationMs`, or refuses it. Runs before the transaction, so it may wait. */
  measure?(bytes: Uint8Array): Promise<number | null>;
  /** The id of a command. Repeated, it changes nothing more; with other content, 409. */
  idempotency?: (payload: P) => string | null | undefined;
  /** The client's own rule for the reply, so that the two sides cannot drift apart. */
  check: Rule<R>;
  handler(call: Tools & Actors[A] & { payload: P }): R;
  /** For a reply that holds what people wrote: the ids and flags from which `again` rebuilds it. */
  remember?(reply: R): K;
  /** The reply to a repeated command, from what was remembered: by default the whole first reply. */
  again?(call: Tools & Actors[A] & { payload: P; first: K }): R;
}

export interface Procedure {
  /** For a server function the path below `/functions/v1/`, such as `post-media/public`. */
  name: string;
  actor: ActorKind;
  maxUploadBytes: number;
  measure?(bytes: Uint8Array): Promise<number | null>;
  accepts: Rule<unknown>;
  check: Rule<unknown>;
  /** Runs inside a transaction and gives the checked reply as JSON. */
  run(tools: Tools, account: Account | null, payload: PlainRecord): string;
}

export function defineProcedure<A extends ActorKind, P, R, K = R>(
  definition: Definition<A, P, R, K>,
): Procedure {
  const { name, actor, accepts, target, idempotency, check, handler, remember, again } = definition;
  const { maxUploadBytes = 0, onlyLooks } = definition;
  const { anyRole = actor === 'viewer' || readName.test(name) } = definition;
  if (remember && !again) throw new Error(`${name}: remember() needs again()`);

  const checked = (reply: R): string => {
    const text = JSON.stringify(reply);
    const fault = faultOf(check, JSON.parse(text));
    if (fault) throw new Error(`${name}: the client refuses this reply at ${fault}`);
    return text;
  };

  function run(tools: Tools, account: Account | null, payload: PlainRecord) {
    const proved = resolveActor(definition, tools.db, account, payload) as Actors[A];
    if (!accepts(payload)) refuse(400, 'invalid_payload');
    if (!(typeof anyRole === 'function' ? anyRole(payload) : anyRole))
      requireWriter(tools.db, proved, onlyLooks);
    const targetId = target?.(payload);
    if (targetId) requireInReach(tools.db, proved, targetId);

    const call = { ...tools, ...proved, payload };
    const requestId = idempotency?.(payload);
    if (!requestId) return checked(handler(call));

    const { earlier, keep } = openReceipt(tools, [account?.id ?? '', name, requestId], payload);
    if (earlier) return again ? checked(again({ ...call, first: JSON.parse(earlier) })) : earlier;
    const reply = handler(call);
    const text = checked(reply);
    keep(remember ? remember(reply) : reply);
    return text;
  }

  const { measure } = definition;
  return Object.freeze({ name, actor, maxUploadBytes, measure, accepts, check, run });
}

const readName = /^(?:get|list|search)_/;

/**
 * A server function differs only in how it is called: its payload is a JSON body, the text fields
 * of a form whose files are in `files`, or the query of a plain GET.
 */
export const defineFunction = defineProcedure;
