import type { CallOptions } from '#core/data/currency.ts';
import {
  type BackendError,
  createBackendError,
  errorStatus,
  registerPostMentionUnavailable,
} from '#core/data/errors.ts';
import { exact, oneOf } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import type { BackendClient, BackendReply } from './client.records.ts';
import { requestGateOf } from './gateOfClient.ts';
import { readEphemeralMediaRejection } from './mediaRejection.ts';
import { findSession, noteRefusedSession, type Session, type SessionReader } from './session.ts';

type Body = object | FormData;

/** What a caller needs of the backend client. */
export interface CallableClient extends Pick<BackendClient, 'rpc' | 'functions'> {
  auth: SessionReader;
}

interface CallerOptions extends CallOptions {
  /** Fails the call when the session's token is or becomes another one. */
  expectedAccessToken?: string;
}

interface RpcOptions extends CallerOptions {
  /** Lets a reply that carries an `error` member count as data. */
  acceptDataError?: (data: unknown) => boolean;
}

interface EdgeOptions extends CallerOptions {
  signal?: AbortSignal;
}

/** `data` is an object or a list; check it before use. */
export interface CallResult {
  data: unknown;
}

export interface BackendCaller {
  rpc(procedure: string, command?: object, options?: RpcOptions): Promise<CallResult>;
  edge(name: string, body: Body, options?: EdgeOptions): Promise<CallResult>;
  publicRpc(procedure: string, command?: object): Promise<CallResult>;
  publicEdge(name: string, body: Body): Promise<CallResult>;
}

/** The one path to the backend: proves the session before and after, and shapes every failure. */
export function createBackendCaller(client: CallableClient): BackendCaller {
  const required = [client?.auth?.getSession, client?.rpc, client?.functions?.invoke];
  if (required.some((operation) => typeof operation !== 'function')) {
    throw new TypeError('Supabase client required');
  }

  /** Sends under a proven session; `fail` makes the error of a reply that reports one. */
  async function authorised(
    send: (authorization: string) => PromiseLike<BackendReply>,
    options: RpcOptions,
    fail: (reply: BackendReply) => Promise<BackendError> | BackendError = failureOf,
  ): Promise<CallResult> {
    const { assertCurrent, expectedAccountId, expectedAccessToken } = options;
    const gate = requestGateOf(client);
    const generation = gate?.checkpoint() ?? 0;
    let retired = false;
    const settle = async () => {
      await gate?.settle(generation);
      try {
        assertCurrent?.();
      } catch (error) {
        retired = true;
        throw error;
      }
    };
    function noteRefusal() {
      noteRefusedSession(client);
      gate?.sessionRejected();
    }
    const isOtherToken = (session: Session) =>
      Boolean(expectedAccessToken) && session.access_token !== expectedAccessToken;

    async function provenSession(accountId?: string): Promise<Session> {
      await settle();
      const session = await readSession(client);
      await settle();
      if ((accountId && session.user.id !== accountId) || isOtherToken(session)) {
        throw createBackendError(409, 'ACCOUNT_CHANGED');
      }
      return session;
    }
    async function sendAs({ access_token, user }: Session) {
      const reply = await send(`Bearer ${access_token}`);
      const failure = reply.error ? await fail(reply) : null;
      return { reply, failure, after: await provenSession(user.id) };
    }

    let sent: Awaited<ReturnType<typeof sendAs>>;
    try {
      const before = await provenSession(expectedAccountId);
      sent = await sendAs(before);
      // A request that slept with the phone or the laptop arrives with a token that has expired.
      // Nothing was done, and taking it for a refused session would empty the page.
      const isRenewed = sent.after.access_token !== before.access_token;
      if (sent.failure?.status === 401 && isRenewed) sent = await sendAs(sent.after);
    } catch (error) {
      if (retired) throw error;
      if (errorStatus(error) === 401) noteRefusal();
      throw isBackendError(error) ? error : createBackendError();
    }
    const { reply, failure } = sent;
    if (failure?.status === 401) noteRefusal();
    if (failure) throw failure;
    return resultOf(reply, options.acceptDataError);
  }

  async function open(send: () => PromiseLike<BackendReply>): Promise<CallResult> {
    let reply: BackendReply;
    try {
      reply = await send();
    } catch {
      throw createBackendError();
    }
    if (reply.error) throw failureOf(reply);
    return resultOf(reply);
  }

  return Object.freeze<BackendCaller>({
    rpc: (procedure, command, options = {}) =>
      authorised(
        (authorization) =>
          client.rpc(procedure, { payload: command }).setHeader('Authorization', authorization),
        options,
        mentionsSomebody(procedure, command) ? mentionFailureOf : failureOf,
      ),
    edge: (name, body, { signal, ...options } = {}) =>
      authorised(
        async (authorization) =>
          client.functions.invoke(name, {
            body: await withCleanFile(body),
            headers: { Authorization: authorization },
            ...(signal && { signal }),
          }),
        options,
        savesEphemeralMedia(name, body) ? mediaFailureOf : failureOf,
      ),
    publicRpc: (procedure, command) => open(() => client.rpc(procedure, { payload: command })),
    publicEdge: (name, body) => open(() => client.functions.invoke(name, { body })),
  });
}

const loadCleaner = () => import('#core/files/withoutMetadata.ts');
// Ahead of the first file: a newer release may have taken this one's place by then.
afterFirstPage.then(loadCleaner).catch(() => {});

/** Whatever sends a file: where it was made does not leave the device. */
async function withCleanFile(body: Body): Promise<Body> {
  const file = body instanceof FormData && body.get('file');
  if (!(file instanceof File)) return body;
  const { cleanFile } = await loadCleaner();
  (body as FormData).set('file', await cleanFile(file));
  return body;
}

async function readSession(client: CallableClient): Promise<Session> {
  const session = await findSession(client.auth);
  if (!session?.access_token || !session.user?.id) {
    throw createBackendError(401, 'SESSION_REQUIRED');
  }
  return session;
}

/** Errors of the gate and of the transport have a status or a code, but not this shape. */
function isBackendError(error: unknown): error is BackendError {
  return Boolean((error as Partial<BackendError> | null)?.response?.data?.code);
}

function resultOf(
  reply: BackendReply,
  acceptDataError: (data: unknown) => boolean = () => false,
): CallResult {
  const data = contentOf(reply.data);
  const usable = typeof data === 'object' && data !== null;
  if (!usable || ('error' in data && data.error && !acceptDataError(data))) {
    throw createBackendError();
  }
  return { data };
}

/** Procedures may put their answer into an envelope that holds nothing but `data`. */
const contentOf = (reply: unknown) =>
  isRecord(reply) && isRecord(reply.data) && Object.keys(reply).length === 1 ? reply.data : reply;

function failureOf({ error, status }: BackendReply): BackendError {
  const { context, code } = error as { context?: { status?: number }; code?: unknown };
  const raised = /^PT(\d{3})$/.exec(String(code))?.[1];
  const actual = context?.status || Number(raised ?? 0) || status || 503;
  return createBackendError(actual, `BACKEND_${actual}`);
}

function mentionsSomebody(procedure: string, command: object | undefined): boolean {
  const { action, patch } = (command ?? {}) as { action?: unknown; patch?: { mentions?: unknown } };
  return (
    procedure === 'manage_post' &&
    (action === 'create' || action === 'update') &&
    Array.isArray(patch?.mentions) &&
    patch.mentions.length > 0
  );
}

const refusedMention = exact({
  code: oneOf('PT404'),
  message: oneOf('mention_not_available'),
  details: oneOf(null),
  hint: oneOf(null),
});

function mentionFailureOf(reply: BackendReply): BackendError {
  return reply.status === 404 && refusedMention(reply.error)
    ? registerPostMentionUnavailable(createBackendError(404, 'POST_MENTION_NOT_AVAILABLE'))
    : failureOf(reply);
}

function savesEphemeralMedia(name: string, body: Body): boolean {
  return name === 'ephemeral-media' && body instanceof FormData && body.get('action') === 'save';
}

async function mediaFailureOf(reply: BackendReply): Promise<BackendError> {
  const failure = failureOf(reply);
  const rejection = await readEphemeralMediaRejection(
    (reply.error as { context?: unknown }).context,
  );
  return failure.status === 400 && rejection
    ? Object.defineProperty(failure, 'ephemeralMediaRejection', { value: rejection })
    : failure;
}
