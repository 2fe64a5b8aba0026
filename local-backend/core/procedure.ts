import { faultOf, type Rule } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { actingContext, type Context } from '../domain/contexts.ts';
import { refuse } from './refusal.ts';
import { digestOf } from './signing.ts';
import type { Account, Tools } from './tools.ts';

/** Who may call: the handler receives exactly what its kind of actor proved. */
interface Actors {
  /** Also somebody who is not signed in. */
  anyone: { account: Account | null };
  account: { account: Account };
  /** The worker or company named by `context_type` and `context_id`. */
  context: { account: Account; context: Context };
  /** The same, named by `viewer_context_type` and `viewer_context_id`. */
  viewer: { account: Account; context: Context };
  /** A platform administrator. */
  admin: { account: Account };
}

interface Definition<A extends keyof Actors, P, R> {
  name: string;
  actor: A;
  /**
   * What the payload must look like; anything else is answered 400. Give the rule a name of its own
   * first: TypeScript infers no payload type from a rule that is made in place.
   */
  accepts: Rule<P>;
  /** The id of a command. Repeated, it gives the first reply; with other content, 409. */
  idempotency?: (payload: P) => string | null | undefined;
  /** The client's own rule for the reply, so that the two sides cannot drift apart. */
  check: Rule<R>;
  handler(call: Tools & Actors[A] & { payload: P }): R;
  /** For replies to a repeated command that must show the record as it is today. */
  again?(call: Tools & Actors[A] & { payload: P; first: R }): R;
}

export interface Procedure {
  /** For a server function the path below `/functions/v1/`, such as `post-media/public`. */
  name: string;
  /** Runs inside a transaction and gives the checked reply as JSON. */
  run(tools: Tools, account: Account | null, payload: PlainRecord): string;
}

export function defineProcedure<A extends keyof Actors, P, R>(
  definition: Definition<A, P, R>,
): Procedure {
  const { name, actor, accepts, idempotency, check, handler, again } = definition;
  const checked = (reply: R): string => {
    const text = JSON.stringify(reply);
    const fault = faultOf(check, JSON.parse(text));
    if (fault) throw new Error(`${name}: the client refuses this reply at ${fault}`);
    return text;
  };

  return Object.freeze({
    name,
    run(tools: Tools, account: Account | null, payload: PlainRecord) {
      const actors = resolveActor(actor, tools, account, payload) as Actors[A];
      if (!accepts(payload)) refuse(400, 'invalid_payload');
      const call = { ...tools, ...actors, payload };
      const requestId = idempotency?.(payload);
      if (!requestId) return checked(handler(call));

      const key = [account?.id ?? '', name, requestId];
      const content = digestOf(canonical(payload));
      const earlier = tools.db.get<{ content: string; reply: string }>(
        'SELECT * FROM core_reply WHERE account_id = ? AND procedure = ? AND request_id = ?',
        ...key,
      );
      if (earlier && earlier.content !== content) refuse(409, 'request_id_reused');
      if (earlier && !again) return earlier.reply;
      if (earlier && again) return checked(again({ ...call, first: JSON.parse(earlier.reply) }));
      const reply = checked(handler(call));
      const values = [...key, content, reply, tools.now];
      tools.db.run('INSERT INTO core_reply VALUES (?, ?, ?, ?, ?, ?)', ...values);
      return reply;
    },
  });
}

function resolveActor(
  actor: keyof Actors,
  tools: Tools,
  account: Account | null,
  payload: PlainRecord,
): Actors[keyof Actors] {
  if (actor === 'anyone') return { account };
  if (!account) refuse(401, 'session_required');
  if (actor === 'admin' && account.role !== 'admin') refuse(403, 'not_allowed');
  if (actor === 'account' || actor === 'admin') return { account };
  const prefix = actor === 'viewer' ? 'viewer_' : '';
  const [type, id] = [payload[`${prefix}context_type`], payload[`${prefix}context_id`]];
  return { account, context: actingContext(tools.db, account.id, type, id) };
}

/** The same text for the same content, whatever the order of the members. */
function canonical(value: unknown): string {
  return JSON.stringify(value, (_name, member: unknown) =>
    typeof member === 'object' && member !== null && !Array.isArray(member)
      ? Object.fromEntries(Object.entries(member).sort(([a], [b]) => (a < b ? -1 : 1)))
      : member,
  );
}

/**
 * A server function differs only in how it is called: its payload is a JSON body, the text fields
 * of a form whose files are in `files`, or the query of a plain GET.
 */
export const defineFunction = defineProcedure;
