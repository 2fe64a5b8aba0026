/*
 * Sets up a backend for tests of posts and gives helpers to act on it. `openPeople` empties the
 * tables that would carry feed state from the demo data, then returns the backend with two
 * helpers. `person` logs somebody in and fixes the context that all their later calls carry;
 * `befriend` connects two such people.
 */
import { openTestBackend } from '../../testing.ts';
import { ownerOfAlias } from '../aliases.ts';
import { contextsOf, type Party } from '../contexts.ts';
import { connect } from '../network.ts';

/** The demo people with an empty feed, none of them connected, each acting through one context. */
export async function openPeople() {
  const backend = await openTestBackend();
  const { db, command, clientFor } = backend;
  for (const table of ['post', 'post_report', 'network_connection', 'notification']) {
    db.run(`DELETE FROM ${table}`);
  }
  db.run("DELETE FROM media_asset WHERE purpose = 'post'");

  /** `alias` chooses another context than the person's own profile. */
  async function person(login: string, alias?: string) {
    const client = await clientFor(login);
    const account = backend.auth.byEmail(`${login}@example.com`)!;
    // Without an alias the first context listed is taken. An alias that belongs to no context of
    // this account finds nothing, and the destructuring throws.
    const { type, id } = contextsOf(db, account.id).find(
      (one) => !alias || one.id === ownerOfAlias(db, alias)?.context_id,
    )!;
    const acting = { context_type: type, context_id: id };
    const viewing = { viewer_context_type: type, viewer_context_id: id };

    /** The reply, or the status of a refusal. */
    async function call(procedure: string, payload: object) {
      const { data, status } = await client.rpc(procedure, { payload });
      return status === 200 ? data : status;
    }
    // The payload is spread last, so a test can override the acting context for one call.
    const act = (procedure: string, payload: object) => call(procedure, { ...acting, ...payload });
    const look = (procedure: string, payload: object = {}) =>
      call(procedure, { ...viewing, ...payload });
    /** Publishes and gives the post. */
    async function publish(patch: object, request_id: string = crypto.randomUUID()) {
      const sent = { content: 'Buongiorno a tutti', privacy: 'public', ...patch };
      const reply = await act('manage_post', { action: 'create', request_id, patch: sent });
      // After a refusal `reply` is a number such as 403, which has no `post`, so the status itself
      // comes back.
      return reply.post ?? reply;
    }
    return { account, acting, viewing, act, call, client, look, party: { type, id }, publish };
  }

  return {
    ...backend,
    person,
    befriend: (one: { party: Party }, other: { party: Party }) =>
      command((tools) => connect(tools, one.party, other.party)),
  };
}

export type Person = Awaited<ReturnType<Awaited<ReturnType<typeof openPeople>>['person']>>;
