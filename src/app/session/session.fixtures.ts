/*
 * Provides doubles of the backend client, the phone's app and the storage, and a page that joins
 * them to the real session runtime. A command on the client double changes `backend.session` and
 * tells the listeners; the runtime reacts, and `openPage` collects the states it publishes.
 * `openPage` and `settle` move the fake clock, so a test must have switched to fake timers before
 * it calls them.
 */
import { vi } from 'vitest';
import type {
  AuthClient,
  AuthError,
  AuthEventName,
  AuthSession,
  SessionClient,
  SessionStorage,
} from '#backend/client.records.ts';
import { createRequestGate } from '#backend/requestGate.ts';
import type { PresentationRetirement, SessionState } from '#core/identity/auth.ts';
import type { NativeApp } from '#core/native/appPlugin.ts';
import { createOAuthFlow } from './oauthFlow.ts';
import { createSessionRuntime } from './sessionRuntime.ts';

export const projectUrl = 'https://abcdefghijklmnopqrst.backend.test';
export const returnAddress = 'https://quillorant.test/auth/supabase';
export const flowId = 'flow-0001';
export const recoveryKey = 'recovery';

const encode = (value: object) => btoa(JSON.stringify(value)).replaceAll('=', '');
/**
 * Has the three parts of a JWT but no real signature, so it serves code that reads the claims
 * without verifying them.
 */
export const tokenOf = (claims: object) => `${encode({ alg: 'none' })}.${encode(claims)}.signature`;

/** A stored session: `turn` grows with each refresh, `sessionId` names the sign-in. */
export function sessionOf(accountId: string, sessionId = 'a', turn = 0, secondsLeft = 3600) {
  // The argument fills the last place of the first group: `a` gives
  // `0000000a-0000-4000-8000-000000000000`. One hexadecimal digit keeps the form of a UUID.
  const session_id = `0000000${sessionId}-0000-4000-8000-000000000000`;
  // The expiry is rounded down to whole seconds, so with `secondsLeft` at 0 `checkSession` already
  // finds the session unusable.
  return {
    access_token: tokenOf({ sub: accountId, session_id, turn }),
    refresh_token: `refresh-${turn}`,
    expires_at: Math.floor(Date.now() / 1000) + secondsLeft,
    user: { id: accountId },
  } satisfies AuthSession;
}

/**
 * The entries are copied into `held`, which a test can read and change directly. The same storage
 * given to two pages lets the second find what the first left.
 */
export function memoryStorage(entries: Record<string, string> = {}) {
  const held = new Map(Object.entries(entries));
  return {
    held,
    getItem: async (key: string) => held.get(key) ?? null,
    setItem: async (key: string, value: string) => void held.set(key, value),
    removeItem: async (key: string) => void held.delete(key),
  } satisfies SessionStorage & { held: Map<string, string> };
}

const refusal = (code: string, status = 400): AuthError => ({ message: code, status, code });

/**
 * The backend client with its session in memory. It reports events as the real one does: within the
 * command that causes them, to listeners that it waits for.
 */
export function createClientDouble(initial: AuthSession | null = null) {
  const listeners = new Set<(event: AuthEventName, session: AuthSession | null) => void>();
  const calls: string[] = [];
  const backend = {
    session: initial,
    reachable: true,
    /** Failures by operation, and what a procedure answers instead of the account. */
    faults: {} as Partial<Record<keyof AuthClient, AuthError>>,
    // Reads the session at the moment of the call, so the account follows whoever is signed in by
    // then; with nobody there its `id` is undefined.
    answer: (_procedure: string): unknown => ({
      id: backend.session?.user.id,
      role: 'developer',
    }),
  };

  function emit(event: AuthEventName, session: AuthSession | null = backend.session) {
    // Goes over a copy, so a listener that subscribes or unsubscribes during the event does not
    // alter this round.
    for (const listener of [...listeners]) listener(event, session);
  }
  function become(session: AuthSession | null, event: AuthEventName) {
    // The session changes before the event goes out, because a listener may call `getSession` at
    // once and must find the new one.
    backend.session = session;
    emit(event);
  }
  const reply = <Data>(operation: keyof AuthClient, data: Data) => {
    // Recorded before the fault is looked up, so `calls` also holds the operations that fail.
    calls.push(operation);
    return { data, error: backend.faults[operation] ?? null };
  };
  // Signs in `anna` whoever was there before. With a fault the held session stays as it was and no
  // event goes out.
  const signedIn = (operation: keyof AuthClient, event: AuthEventName = 'SIGNED_IN') => {
    const answer = reply(operation, { session: sessionOf('anna') });
    if (answer.error) return { ...answer, data: { session: null } };
    become(answer.data.session, event);
    return answer;
  };

  const auth: AuthClient = {
    initialize: async () => null,
    getSession: async () => ({ data: { session: backend.session }, error: null }),
    onAuthStateChange(listener) {
      listeners.add(listener);
      // Comes one microtask after subscribing, to this listener alone, with the session held by
      // then. Unsubscribing in between does not stop it.
      void Promise.resolve().then(() => listener('INITIAL_SESSION', backend.session));
      return { data: { subscription: { unsubscribe: () => void listeners.delete(listener) } } };
    },
    startAutoRefresh: async () => void calls.push('startAutoRefresh'),
    stopAutoRefresh: async () => void calls.push('stopAutoRefresh'),
    async signOut() {
      // The session is gone and the event is out before the answer is made, so a fault set for
      // `signOut` reports an error about a session that is no longer held.
      become(null, 'SIGNED_OUT');
      return reply('signOut', null);
    },
    async signInWithPassword({ password }) {
      // Being offline outweighs the password: even `right` then gets status 0. These two refusals
      // bypass `reply`, so they leave no trace in `calls`.
      const error = backend.reachable ? refusal('invalid_credentials') : refusal('offline', 0);
      const accepted = backend.reachable && password === 'right';
      return accepted ? signedIn('signInWithPassword') : { data: { session: null }, error };
    },
    async signInWithOAuth({ provider, options }) {
      const url = new URL('/auth/v1/authorize', projectUrl);
      const back = `${options.redirectTo}?sb_flow_id=${flowId}`;
      const query = { provider, redirect_to: back, code_challenge_method: 's256' };
      url.search = new URLSearchParams({ ...query, code_challenge: 'c'.repeat(43) }).toString();
      return reply('signInWithOAuth', { url: url.href, flowId });
    },
    exchangeCodeForSession: async () => signedIn('exchangeCodeForSession'),
    signUp: async () => reply('signUp', { session: null }),
    resend: async () => reply('resend', null),
    resetPasswordForEmail: async () => reply('resetPasswordForEmail', null),
    async verifyOtp({ token, type }) {
      if (token !== '123456') {
        // Recorded by hand, since a wrong code does not pass through `reply`; a fault set for
        // `verifyOtp` therefore shows only with the right code.
        calls.push('verifyOtp');
        return { data: { session: null }, error: refusal('otp_expired') };
      }
      return signedIn('verifyOtp', type === 'recovery' ? 'PASSWORD_RECOVERY' : 'SIGNED_IN');
    },
    getUser: async () => reply('getUser', { user: backend.session?.user ?? null }),
    async updateUser() {
      emit('USER_UPDATED');
      return reply('updateUser', { user: backend.session?.user ?? null });
    },
  };
  const client: SessionClient = {
    auth,
    rpc(procedure) {
      calls.push(procedure);
      // `answer` runs inside the chain, so one that throws ends like one that rejects: as a result
      // with `error` and its `status`, not as a rejection of the call.
      const answer = Promise.resolve()
        .then(() => backend.answer(procedure))
        .then(
          (data) => ({ data, error: null, status: 200 }),
          (error: unknown) => ({ data: null, error, status: (error as AuthError).status }),
        );
      // `setHeader` gives back the bare promise, which has no `setHeader` of its own, so a caller
      // can set one header and then await.
      return Object.assign(answer, { setHeader: () => answer });
    },
    functions: { invoke: async () => ({ data: null, error: null }) },
  };
  // `assign` returns `backend` itself. A copy would break the tests' changes to `session`,
  // `reachable`, `faults` or `answer`, since the functions above read the original object.
  return Object.assign(backend, { client, calls, emit, become });
}

/** The phone's app: `front` and `back` move it, `open` hands it an address. */
export function createAppDouble(launchUrl?: string) {
  // Holds one handler for each event name: a second listener replaces the first, and `remove`
  // deletes whichever stands there at that time.
  const handlers = new Map<string, (event: never) => void>();
  const send = (name: string, event: object) => handlers.get(name)?.(event as never);
  const app: NativeApp = {
    async addListener(name: string, handler: (event: never) => void) {
      handlers.set(name, handler);
      return { remove: async () => void handlers.delete(name) };
    },
    // Stays active even after `back`, which only sends the event.
    getState: async () => ({ isActive: true }),
    getLaunchUrl: async () => (launchUrl ? { url: launchUrl } : undefined),
    getInfo: async () => ({ name: 'Quillorant', id: 'app', build: '1', version: '1' }),
  };
  return {
    app,
    front: () => send('appStateChange', { isActive: true }),
    back: () => send('appStateChange', { isActive: false }),
    // Takes `unknown`, so a test can also send a value that is not a boolean.
    report: (isActive: unknown) => send('appStateChange', { isActive }),
    open: (url: string) => send('appUrlOpen', { url }),
  };
}

/**
 * The same backend and storage given to a second `openPage` act as a reload or another tab.
 */
interface Opening {
  backend?: ReturnType<typeof createClientDouble>;
  storage?: ReturnType<typeof memoryStorage>;
  phone?: ReturnType<typeof createAppDouble>;
  google?: boolean;
  returned?: string;
}

/** A backend that holds somebody's session. */
export const signedIn = (accountId = 'anna') => createClientDouble(sessionOf(accountId));
/** What a backend answers that knows the session no more. */
export const gone = () =>
  Promise.reject(Object.assign(new Error(), { code: 'PT401', status: 401 }));
/**
 * Counts the requests, whether or not they were answered with an account.
 */
export const accountReads = ({ calls }: ReturnType<typeof createClientDouble>) =>
  calls.filter((call) => call === 'get_current_account').length;

/** One page with a started session; `log` holds the phases that a screen would show, in turn. */
export async function openPage({
  backend = createClientDouble(),
  storage = memoryStorage(),
  phone,
  google = true,
  returned,
}: Opening = {}) {
  const visited: string[] = [];
  const send = vi.fn(async () => new Response('{}'));
  // Gate and native app come together or not at all, as the runtime's options demand.
  const requestGate = phone ? createRequestGate({ fetch: send, projectUrl }) : null;
  const oauthFlow = google
    ? createOAuthFlow(
        {
          client: backend.client,
          projectUrl,
          storage,
          storageKey: 'intent',
          providers: ['google'],
          browser: { open: async ({ url }) => void visited.push(url), close: async () => {} },
          ...(!phone && { callbackUrl: returnAddress }),
        },
        phone !== undefined,
      )
    : null;
  const runtime = createSessionRuntime(backend.client, {
    navigateToLogin: () => undefined,
    flowStorage: storage,
    flowStorageKey: recoveryKey,
    oauthFlow,
    requestGate,
    nativeApp: phone?.app ?? null,
    webOAuthCallback: returned ?? null,
  });
  const retired: PresentationRetirement['reason'][] = [];
  // Subscribed before `start`, so that retirements during the first check are caught too.
  runtime.subscribePresentationRetirement(({ reason }) => retired.push(reason));
  const states: SessionState[] = [];
  const clearCache = vi.fn<() => void>();
  let read = 0;
  // Can be called again; the states of a later lifecycle join the same list.
  const start = () => runtime.start({ publish: (state) => states.push(state), clearCache });
  const handle = start();
  // The first check passes through several promises; without this wait the caller would see only
  // its beginning.
  await settle();

  return {
    backend,
    storage,
    runtime,
    handle,
    start,
    retired,
    states,
    visited,
    requestGate,
    clearCache,
    now: () => states.at(-1)!,
    /** What was shown since the last call, without repetitions. */
    log() {
      const phases = states.slice(read).map(({ phase }) => phase);
      read = states.length;
      // Compares within this call's slice only: `checking checking ready` becomes `checking
      // ready`, and the first phase is kept even if the previous call ended with it. With nothing
      // new the result is an empty string.
      return phases.filter((phase, at) => phase !== phases[at - 1]).join(' ');
    },
  };
}

/** Lets every timer and every answer of this moment come in. */
export async function settle(): Promise<void> {
  // One millisecond fires what is due now and lets promises run on, while longer waits, such as
  // the 5000 in `checkSession`, stay pending.
  await vi.advanceTimersByTimeAsync(1);
}
