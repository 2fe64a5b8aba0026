/*
 * Builds a backend client in memory, so that the caller can be driven without a network.
 * Procedures and functions both end in `send`, which records the call before it asks `answer` for
 * the reply. A test may replace `page.session` even while a call is under way, because
 * `getSession` reads it anew each time.
 */
import type { CallableClient } from './caller.ts';
import type { BackendReply } from './client.records.ts';

interface Sent {
  name: string;
  body: unknown;
  authorization?: string;
  signal?: AbortSignal;
}

type Answer = (sent: Sent) => Partial<BackendReply> | Promise<Partial<BackendReply>>;

/** A backend client that answers as told, remembers what was sent, and whose session can change. */
export function fakeClient(answer: Answer = () => ({ data: {} })) {
  const sent: Sent[] = [];
  const send = async (call: Sent): Promise<BackendReply> => {
    sent.push(call);
    // The answer is laid over an empty reply, so `{ error }` alone arrives with `data: null`.
    return { data: null, error: null, ...(await answer(call)) };
  };
  const page = {
    sent,
    session: { access_token: 'token', user: { id: 'me' } } as {
      access_token: string;
      user: { id: string };
    } | null,
    client: {} as CallableClient,
  };
  page.client = {
    auth: { getSession: async () => ({ data: { session: page.session }, error: null }) },
    rpc(name, { payload }) {
      // Nothing is sent yet: `setHeader` sends with authorization, awaiting the request sends
      // without.
      const call = { name, body: payload };
      return {
        setHeader: (_header, authorization) => send({ ...call, authorization }),
        // oxlint-disable-next-line unicorn/no-thenable
        then: (...handlers) => send(call).then(...handlers),
      };
    },
    functions: {
      invoke: (name, { body, headers, signal }) =>
        send({ name, body, authorization: headers?.Authorization, signal }),
    },
  };
  return page;
}
