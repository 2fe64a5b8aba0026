import { expect } from 'vitest';
import type { Database } from '../core/database.ts';
import { localPublishableKey } from '../core/project.ts';
import { writeVersionOf } from '../domain/agenda/agenda.ts';
import { ownerOfAlias } from '../domain/aliases.ts';
import { openConversation } from '../domain/chat/conversations.ts';
import { actingContext } from '../domain/contexts.ts';
import { connect } from '../domain/network.ts';
import { demoAccountId } from '../seed/people.ts';
import type { openTestBackend } from '../testing.ts';

/**
 * What is asked for, by its id: `payload` holds `{id}` for it, and may hold `{new}`, `{chat}`, `{rights}`
 * and `{agenda}` for what the asker's own screens would send. The acting context comes by itself,
 * except to a company that is named as `companyId`.
 */
export type Case = [what: string, id: string, name: string, payload: object];

/** For reads that name who looks on instead of who acts. */
export const looking = { viewer_context_type: '{type}', viewer_context_id: '{context}' };
export const once = { expected_revision: 1, mutation_id: '{new}' };

export interface Asker {
  token: string;
  /** By the names that payloads give them. */
  own: Record<string, string>;
}

/** Tables that hold receipts and the traces of the asking itself. */
const passing = ['core_reply', 'auth_session', 'chat_presence', 'sqlite_sequence'];
export const withoutIds = (text: string) => text.replaceAll(/[0-9a-f-]{36}/g, '…');

export function allRows(db: Database): string[] {
  const tables = db.all<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'");
  const kept = tables.filter(({ name }) => !passing.includes(name));
  return kept.flatMap(({ name }) =>
    db.all(`SELECT * FROM "${name}"`).map((row) => `${name} ${JSON.stringify(row)}`),
  );
}

export function openAsking({
  auth,
  command,
  db,
  fetch,
  procedures,
}: Awaited<ReturnType<typeof openTestBackend>>) {
  function asker(login: string, alias: string): Asker {
    const { context_type, context_id } = ownerOfAlias(db, alias)!;
    const context = actingContext(db, demoAccountId(login), context_type, context_id);
    const { context_type: type, context_id: id } = ownerOfAlias(db, 'paola.riva')!;
    // Without a connection the chat would refuse all, before it looks at what is sent.
    const chat = command((tools) => {
      connect(tools, context, { type, id });
      return openConversation(tools, context, { type, id });
    });
    const rights = context.authorityVersion;
    return {
      token: auth.startSession(auth.byEmail(`${login}@example.com`)!).access_token,
      own: {
        type: context_type,
        context: context_id,
        chat,
        rights,
        agenda: writeVersionOf(context),
      },
    };
  }

  async function ask({ token, own }: Asker, [, id, name, payload]: Case) {
    const acting = { context_type: '{type}', context_id: '{context}' };
    const namesItself = 'viewer_context_id' in payload || 'companyId' in payload;
    const values: Record<string, string> = { ...own, id, new: crypto.randomUUID() };
    const sent = JSON.stringify(namesItself ? payload : { ...acting, ...payload }).replaceAll(
      /\{(\w+)\}/g,
      (_written, key: string) => values[key]!,
    );
    const isProcedure = procedures.has(name);
    const root = isProcedure ? '/rest/v1/rpc/' : '/functions/v1/';
    const reply = await fetch(`http://127.0.0.1${root}${name}`, {
      method: 'POST',
      headers: { apikey: localPublishableKey, authorization: `Bearer ${token}` },
      body: isProcedure ? `{"payload":${sent}}` : sent,
    });
    return { status: reply.status, text: await reply.text() };
  }

  /**
   * The status. What is others' must be answered like what does not exist: even that it is there
   * can tell something.
   */
  async function askInVain(me: Asker, one: Case): Promise<number> {
    const [what, , name, payload] = one;
    const reply = await ask(me, one);
    expect(reply.text).not.toContain('invalid_payload');
    const unknown = await ask(me, [what, crypto.randomUUID(), name, payload]);
    expect({ ...reply, text: withoutIds(reply.text) }).toEqual({
      ...unknown,
      text: withoutIds(unknown.text),
    });
    return reply.status;
  }

  /** Asks as each of them, in vain; names those for whom it opened all the same. */
  async function openedFor(people: Record<string, Asker>, one: Case): Promise<string[]> {
    const names: string[] = [];
    for (const [name, me] of Object.entries(people)) {
      if ((await askInVain(me, one)) < 400) names.push(name);
    }
    return names;
  }

  /** All that is stored, to see that nobody has changed it. */
  const everything = () => allRows(db).join('\n');

  return { asker, ask, askInVain, openedFor, everything };
}
