/*
 * Wraps a fetch so that each request is sorted by address and method, then checked both before it
 * is sent and after its response arrives. The shared state is a generation number, a blocked flag
 * and at most one hibernation and one verification. Sleeping only delays ordinary requests,
 * whereas opening or blocking raises the generation, by which earlier requests other than sign-in
 * traffic find themselves stale. A caller takes a checkpoint first and later hands it to `settle`
 * to learn whether its generation still stands.
 */
import type { RequestGateView } from '#core/identity/auth.ts';
import { createListeners } from '#core/data/listeners.ts';

/** Proof of being the latest who put the gate to sleep; only its identity matters. */
export type WakeTicket = object;

/**
 * Stands between the backend client and the network inside the phone's app, whose system stops and
 * resumes us with requests still on the wire. `hibernate` holds ordinary requests until `wake`;
 * `open` and `block` retire everything that began before them.
 */
export interface RequestGate extends RequestGateView {
  fetch: typeof fetch;
  /** Installs the one listener for calls that were refused with 401; returns its remover. */
  onSessionRejected(handler: () => void): () => void;
  sessionRejected(): void;
  checkpoint(): number;
  /** Waits out a hibernation; fails when requests of that generation are retired or refused. */
  settle(generation: number): Promise<void>;
  block(): void;
  open(): void;
  /**
   * Gives null while blocked. A further call during a hibernation replaces the ticket, and the
   * earlier one no longer wakes anything.
   */
  hibernate(): WakeTicket | null;
  wake(ticket: WakeTicket | null): boolean;
  /** Lets the owner's own reads through the blocked gate, which stays blocked afterwards. */
  verifyOwnerReads<T>(read: () => Promise<T>, options?: { timeoutMs?: number }): Promise<T>;
  /**
   * True only when open, awake and without ordinary requests under way; sign-in traffic and owner
   * reads do not count.
   */
  canRetain(): boolean;
}

interface Hibernation {
  ticket: WakeTicket;
  over: Promise<void>;
  end: () => void;
}

const procedures = '/rest/v1/rpc/';
const ownerReads = new Set(
  ['get_current_account', 'get_context_bootstrap', 'get_worker_profile_editor_data'].map(
    (name) => procedures + name,
  ),
);
const contentRead = `${procedures}get_ephemeral_content`;
/**
 * Both the default and the ceiling, in milliseconds.
 */
const longestVerification = 15_000;

export function createRequestGate({
  fetch: send,
  projectUrl,
}: {
  fetch: typeof fetch;
  projectUrl: string;
}): RequestGate {
  if (typeof send !== 'function') throw new TypeError('Fetch implementation required');
  const project = projectOrigin(projectUrl);
  const { subscribe, tell } = createListeners<boolean>('request gate');
  const state = {
    blocked: false,
    generation: 0,
    ordinaryInFlight: 0,
    hibernation: null as Hibernation | null,
    verification: null as object | null,
    rejectionHandler: null as (() => void) | null,
  };

  function endHibernation() {
    state.hibernation?.end();
    state.hibernation = null;
  }

  // Raises the generation even if the flag stays the same. Ending the hibernation releases held
  // requests so that they can fail as stale, and listeners are told last, when the new state is
  // complete.
  function move(nowBlocked: boolean) {
    state.generation += 1;
    state.blocked = nowBlocked;
    state.verification = null;
    endHibernation();
    tell(nowBlocked);
  }

  // Sign-in paths are matched before the method, so they pass with any method, while a GET of an
  // owner read is ordinary. The content read gets its own kind only if a verification is running
  // when the request starts.
  function classify(url: URL, method: string): 'auth' | 'owner' | 'verification' | 'ordinary' {
    if (url.origin !== project || url.username || url.password) return 'ordinary';
    if (url.pathname.startsWith('/auth/v1/')) return 'auth';
    if (method !== 'POST') return 'ordinary';
    if (ownerReads.has(url.pathname)) return 'owner';
    return state.verification && url.pathname === contentRead ? 'verification' : 'ordinary';
  }

  async function gatedFetch(input: string | URL | Request, init?: RequestInit): Promise<Response> {
    const request = input instanceof Request ? input : null;
    const url = URL.parse(input instanceof Request ? input.url : input);
    if (!url) throw new TypeError('Invalid request URL');
    const signal = init?.signal ?? request?.signal;
    if (signal?.aborted) throw abortError();

    const kind = classify(url, (init?.method ?? request?.method ?? 'GET').toUpperCase());
    const ordinary = kind === 'ordinary';
    if (state.blocked && ordinary) throw blockedError();
    const began = state.generation;
    const proof = state.verification;
    // The end of a verification leaves the generation alone, so its content reads must compare the
    // proof as well.
    const isStale = () =>
      kind !== 'auth' &&
      (state.generation !== began || (kind === 'verification' && state.verification !== proof));
    const assertCurrent = () => {
      if (signal?.aborted) throw abortError();
      if (isStale()) throw staleError();
    };
    const heldBy = () => (ordinary ? state.hibernation : null);
    const settled = async () => {
      // Looks at the state again after each wait, since the gate may have gone back to sleep or
      // the caller given up meanwhile.
      for (let held = heldBy(); held; held = heldBy()) {
        assertCurrent();
        await unlessAborted(held.over, signal);
      }
      assertCurrent();
    };

    // Counted before the first wait, so held requests also keep `canRetain` false.
    if (ordinary) state.ordinaryInFlight += 1;
    try {
      await settled();
      const response = await send(input, init);
      // A response that arrives during a hibernation waits here, and one from an earlier
      // generation is discarded.
      await settled();
      return response;
    } catch (error) {
      // An abort or a retired generation takes precedence over whatever error the network gave.
      assertCurrent();
      throw error;
    } finally {
      if (ordinary) state.ordinaryInFlight -= 1;
    }
  }

  return Object.freeze<RequestGate>({
    fetch: gatedFetch,
    onSessionRejected(handler) {
      state.rejectionHandler = handler;
      return () => {
        // A late remover must not take away a handler installed after its own.
        if (state.rejectionHandler === handler) state.rejectionHandler = null;
      };
    },
    sessionRejected() {
      try {
        state.rejectionHandler?.();
      } catch (error) {
        console.error('request gate:', error);
      }
    },
    checkpoint: () => state.generation,
    async settle(began) {
      while (state.hibernation && state.generation === began) await state.hibernation.over;
      // Tested before the flag: a block after the checkpoint reads as stale, and only a checkpoint
      // taken while blocked reads as blocked.
      if (state.generation !== began) throw staleError();
      if (state.blocked) throw blockedError();
    },
    block: () => move(true),
    open: () => move(false),
    hibernate() {
      if (state.blocked) return null;
      const ticket = Object.freeze({});
      // Keeps the same promise, on which held requests already wait; a new one would leave them
      // waiting on a promise nobody resolves.
      if (state.hibernation) state.hibernation.ticket = ticket;
      else {
        const { promise: over, resolve: end } = Promise.withResolvers<void>();
        state.hibernation = { ticket, over, end };
      }
      return ticket;
    },
    wake(ticket) {
      if (!state.hibernation || state.hibernation.ticket !== ticket) return false;
      endHibernation();
      return true;
    },
    isHibernating: () => state.hibernation !== null,
    isBlocked: () => state.blocked,
    async verifyOwnerReads(read, { timeoutMs = longestVerification } = {}) {
      // Needs a blocked gate, and allows one verification at a time.
      if (!state.blocked || state.verification || typeof read !== 'function') throw blockedError();
      const proof = {};
      const began = state.generation;
      state.verification = proof;
      // NaN or Infinity falls back to 15,000; the clamp below turns 0 into 1 and 60,000 into
      // 15,000.
      const limit = Number.isFinite(timeoutMs) ? timeoutMs : longestVerification;
      const timeout = Promise.withResolvers<never>();
      const timer = setTimeout(
        () => timeout.reject(timeoutError()),
        Math.min(Math.max(limit, 1), longestVerification),
      );
      try {
        // Starting `read` inside `then` turns a synchronous throw into a rejection. A read that
        // loses to the timeout is not cancelled, but its content reads turn stale once the proof
        // is cleared.
        const result = await Promise.race([Promise.resolve().then(read), timeout.promise]);
        if (state.generation !== began || state.verification !== proof) throw staleError();
        return result;
      } finally {
        clearTimeout(timer);
        // `open` or `block` may have cleared this proof already and another verification begun,
        // which must stay.
        if (state.verification === proof) state.verification = null;
      }
    },
    canRetain: () => !state.blocked && !state.hibernation && state.ordinaryInFlight === 0,
    subscribe(listener) {
      if (typeof listener !== 'function') throw new TypeError('Listener required');
      return subscribe(listener);
    },
  });
}

/**
 * Accepts only a bare http or https origin, with or without the final slash, because `classify`
 * compares origins alone.
 */
function projectOrigin(address: string): string {
  const url = URL.parse(address);
  const bare =
    url &&
    (url.protocol === 'https:' || url.protocol === 'http:') &&
    url.pathname === '/' &&
    !(url.username || url.password || url.search || url.hash);
  if (!bare) throw new TypeError('Invalid project URL');
  return url.origin;
}

/**
 * Resolves on abort instead of failing; the caller's next check throws. The signal must not be
 * aborted already, as its event would not fire again. Removing the listener keeps a long-lived
 * signal from collecting them.
 */
async function unlessAborted(wait: Promise<void>, signal: AbortSignal | undefined): Promise<void> {
  if (!signal) return wait;
  const aborted = Promise.withResolvers<void>();
  const give = () => aborted.resolve();
  signal.addEventListener('abort', give, { once: true });
  await Promise.race([wait, aborted.promise]);
  signal.removeEventListener('abort', give);
}

const abortError = () => new DOMException('Request aborted', 'AbortError');
const blockedError = () =>
  gateError('NATIVE_RESUME_BLOCKED', 'Native session verification required');
const staleError = () => gateError('NATIVE_RESUME_STALE', 'Native session request retired');
const timeoutError = () =>
  gateError('NATIVE_RESUME_TIMEOUT', 'Native retained content verification timed out');

/**
 * All gate errors share status 409, so callers tell them apart by `code`.
 */
function gateError(code: string, message: string): Error {
  return Object.assign(new Error(message), { code, status: 409 });
}
