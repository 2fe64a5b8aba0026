import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { having, ifGiven, oneOf, type Rule, text } from '#core/data/exact.ts';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { createRecentIds } from '#core/data/recentIds.ts';
import { isContextType } from '#core/identity/scope.ts';
import { type BackendCaller, type CallableClient, createBackendCaller } from './caller.ts';
import {
  contextHints,
  type HintDescriptor,
  type RealtimeHintEvent,
  type HintOptions,
  hintChannels,
  type RealtimeChannelDescriptor,
  type Unsubscribe,
} from './hintChannels.records.ts';
import { createLateJoins, isLate } from './lateJoins.ts';
import { joinTopic, type RealtimeClient, type TopicStatus } from './realtimeTopics.ts';
import { findSession, type Session } from './session.ts';

export interface HintClient extends CallableClient, RealtimeClient {
  auth: CallableClient['auth'] & {
    onAuthStateChange(listener: (event: unknown, session: Session | null) => void): {
      data: { subscription: { unsubscribe(): void } };
    };
  };
  realtime: { setAuth(token: string): PromiseLike<unknown> };
}

interface HintResolver<O extends HintOptions> {
  resolve(options: O): HintDescriptor | null | undefined;
}

const accountChanged = () => createBackendError(409, 'ACCOUNT_CHANGED');

function quietly(run: () => unknown): void {
  try {
    run();
  } catch {
    // A listener that fails must not silence the others.
  }
}

/** A join gets as long as the backend client gives it, and this long where that was too short once. */
const patientJoinMs = 20_000;

/**
 * Hints of one account and context at a time: everybody who asks for the same ones shares a
 * channel, and asking for others ends it.
 */
export function createRealtimeHintChannel<O extends HintOptions = HintOptions>(
  client: HintClient,
  resolver?: HintResolver<O>,
) {
  const caller = createBackendCaller(client);
  let current: (SharedHints & { key: string }) | null = null;
  let joinMs: number | undefined;
  /** The one asked for last: only that can be joined late. */
  let wanted: { key: string; options: O } | undefined;
  const lateJoins = createLateJoins(() => {
    const alone = { onError: undefined, onClose: undefined, onBack: undefined, signal: undefined };
    return subscribe(() => {}, { ...wanted!.options, ...alone });
  });

  function subscribe(callback: (hint: RealtimeHintEvent) => void, options: O): Unsubscribe {
    const { context_type: type, context_id: id, expected_account_id: account } = options ?? {};
    const known = isContextType(type) && typeof id === 'string';
    if (!known || !id.trim() || id.length > 120 || typeof callback !== 'function') {
      throw createBackendError(400, 'REALTIME_CONTEXT_REQUIRED');
    }
    const descriptor =
      resolver?.resolve(options) ?? contextHints(hintChannels.notification, options);
    const key = JSON.stringify([account ?? null, type, id.trim(), ...descriptor.key]);
    if (wanted?.key !== key) lateJoins.end();
    wanted = { key, options };
    // Ending the old channel tells its listeners, who may ask for another one at once.
    const previous = current;
    const shared =
      previous?.key === key
        ? previous
        : {
            key,
            ...openHints(client, caller, descriptor, account, {
              ...{ joinMs, lateJoins },
              onStop() {
                if (current === shared) current = null;
              },
              onFailedJoin() {
                joinMs = patientJoinMs;
              },
            }),
          };
    current = shared;
    if (previous !== shared) previous?.stop();
    return shared.add(callback, options);
  }

  function stop(): void {
    lateJoins.end();
    current?.stop();
  }

  return Object.freeze({
    subscribe,
    stop,
    /** It was closed or could not be joined, and is tried again in a while. */
    isResting: lateJoins.isResting,
  });
}

interface Opening {
  joinMs: number | undefined;
  lateJoins: ReturnType<typeof createLateJoins>;
  onStop(): void;
  /** The backend named the channel, but it could not be joined. */
  onFailedJoin(): void;
}

interface SharedHints {
  add(callback: (hint: RealtimeHintEvent) => void, options: HintOptions): Unsubscribe;
  stop(reason?: unknown): void;
}

interface Member {
  callback(hint: RealtimeHintEvent): void;
  onError?(error: unknown): void;
  leave(reason?: unknown): void;
}

/** Joins once and never again: whoever comes after the end opens a new one. */
function openHints(
  client: HintClient,
  caller: BackendCaller,
  descriptor: HintDescriptor,
  account: string | undefined,
  { joinMs, lateJoins, onStop, onFailedJoin }: Opening,
): SharedHints {
  const { codes, eventName } = descriptor;
  const closed = () => createBackendError(409, `${codes}_SUBSCRIPTION_CLOSED`);
  const members = new Set<Member>();
  const seen = createRecentIds(256);
  const joining = Promise.withResolvers<void>();
  const releases: (() => unknown)[] = [];
  let active = true;
  let joined = false;

  const holdUntilStop = (release: () => unknown) =>
    active ? releases.push(release) : quietly(release);

  function tell(extra: PlainRecord): void {
    for (const member of [...members]) {
      quietly(() => member.callback({ ...descriptor.eventData, ...extra }));
    }
  }

  function report(error: unknown): void {
    for (const member of [...members]) quietly(() => member.onError?.(error));
  }

  function stop(reason?: unknown): void {
    if (!active) return;
    active = false;
    onStop();
    for (const release of releases) quietly(release);
    joining.reject(reason ?? closed());
    for (const member of [...members]) member.leave(reason);
  }

  function add(callback: Member['callback'], options: HintOptions): Unsubscribe {
    const leaving = Promise.withResolvers<never>();
    const abort = () => member.leave();
    let stopWaiting = () => {};
    const member: Member = {
      callback,
      onError: options.onError,
      leave(reason) {
        stopWaiting();
        if (!members.delete(member)) return;
        options.signal?.removeEventListener('abort', abort);
        leaving.reject(reason ?? closed());
        quietly(() => options.onClose?.(reason));
        const { onBack, signal } = options;
        if (onBack && isLate(reason)) {
          stopWaiting = lateJoins.wait(() => quietly(onBack));
          signal?.addEventListener('abort', stopWaiting, { once: true });
        }
        if (!members.size) stop(reason);
      },
    };
    members.add(member);
    options.signal?.addEventListener('abort', abort);
    const ready = Promise.race([joining.promise, leaving.promise]);
    ready.catch(() => {});
    if (!active || options.signal?.aborted) member.leave();
    return Object.assign(() => member.leave(), { ready });
  }

  function onBroadcast(payload: unknown): void {
    if (!active || !isRecord(payload)) return;
    if (payload.changed !== true && !descriptor.carriesState) return;
    const { id } = payload;
    if (typeof id !== 'string' || !id || seen.has(id)) return;
    const extra = descriptor.projectPayload ? descriptor.projectPayload(payload) : {};
    if (!extra) return;
    seen.add(id);
    tell(extra);
  }

  function onStatus(status: TopicStatus): void {
    if (!active) return;
    if (status === 'SUBSCRIBED') {
      if (joined) tell({ reason: 'reconnected' });
      joined = true;
      joining.resolve();
      lateJoins.call();
      return;
    }
    // After an error or a timeout the client joins again by itself.
    const error = createBackendError(503, `${codes}_REALTIME_UNAVAILABLE`);
    report(error);
    if (!joined || status === 'CLOSED') stop(error);
    if (!joined) onFailedJoin();
  }

  async function join(): Promise<void> {
    const online = () => tell({ reason: 'online' });
    window.addEventListener('online', online);
    holdUntilStop(() => window.removeEventListener('online', online));

    const session = await findSession(client.auth);
    if (!active) return;
    const userId = session?.user?.id;
    if (account && account !== userId) throw accountChanged();
    if (!userId || !session?.access_token) throw createBackendError(401, 'SESSION_REQUIRED');
    const { subscription } = client.auth.onAuthStateChange((_event, next) => {
      if (next?.user.id !== userId) stop(accountChanged());
    }).data;
    holdUntilStop(() => subscription.unsubscribe());
    if (!active) return;

    const { rpcName, rpcPayload } = descriptor;
    const { data } = await caller.rpc(rpcName, rpcPayload, { expectedAccountId: account });
    if (!active) return;
    const now = await findSession(client.auth);
    if (!active) return;
    if (now?.user.id !== userId) throw accountChanged();
    const confirmed = descriptor.namesTopicOnly ? ifGiven : <T>(rule: Rule<T>) => rule;
    const isDescriptor: Rule<Pick<RealtimeChannelDescriptor, 'topic'>> = having({
      topic: text(),
      private: confirmed(oneOf(true)),
      event: confirmed(oneOf(eventName)),
    });
    if (!isDescriptor(data) || !descriptor.acceptsTopic(data.topic)) {
      throw createBackendError(503, `INVALID_${codes}_CHANNEL`);
    }
    await client.realtime.setAuth(now.access_token);
    if (!active) return;
    holdUntilStop(joinTopic(client, data.topic, eventName, { onBroadcast, onStatus }, joinMs));
  }

  join().catch((cause: unknown) => {
    if (!active) return;
    const error = errorStatus(cause) === undefined ? createBackendError() : cause;
    report(error);
    stop(error);
  });
  return { add, stop };
}
