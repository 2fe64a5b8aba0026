import { createBackendError } from '#core/data/errors.ts';
import { isRecord } from '#core/data/guards.ts';
import { createRecentIds } from '#core/data/recentIds.ts';
import { isAccessLost } from '#core/data/refusals.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { createRealtimeHintChannel, type HintClient } from './hintChannels.ts';
import {
  changedPosts,
  contextHints,
  hintIds,
  type HintOptions,
  hintChannels,
  type RealtimeHintEvent,
  type Unsubscribe,
} from './hintChannels.records.ts';

interface ActivityScope {
  context_type?: ContextType;
  context_id?: string;
  viewer_context_type?: ContextType;
  viewer_context_id?: string;
  expected_account_id?: string;
}

interface Lifetime {
  key: string;
  generation: number;
  /** Raised by whatever may have changed the activity that a read returned before. */
  epoch: number;
  healthy: boolean;
  joined: boolean;
  references: number;
  /** Who reads has lost the right to. After any other failure posts only lack their activity. */
  fatal: unknown;
  /** For each read under way, the posts that have changed since it began. */
  reads: Set<Set<string>>;
}

const channel = hintChannels.postActivity;
const domains = new Set<unknown>([
  'post_activity',
  'post_moderation',
  'spotify_activity',
  'spotify_activity_refresh',
]);

/** How long hints wait for the reply to a change made here. */
const longestWaitMs = 1000;

/** A read that no subscription stands behind gets activity only if the channel joins in time. */
const loneReadWaitMs = 1000;

let instances = 0;

/**
 * Hints about what happens on posts, and reads whose activity is stamped: a screen shows activity
 * only while `isReady` holds for the stamp that came with it.
 */
export function createPostActivityChannel(client: HintClient) {
  const instance = ++instances;
  const hints = createRealtimeHintChannel(client, {
    resolve: (options) => ({
      ...contextHints(channel, options),
      acceptsTopic: (topic) => topic === channel.topic,
      projectPayload: ({ domain, id, change_ids, post_ids, has_new }) =>
        domains.has(domain) ? { domain, id, change_ids, post_ids, has_new } : null,
    }),
  });
  const queues = new Map<string, Promise<unknown>>();
  const changes = new Set<Promise<unknown>>();
  const ownChanges = createRecentIds(50);
  /** Until when to expect the hint of each change whose reply did not name it. */
  const unnamedChanges: number[] = [];
  let generations = 0;
  let current: Lifetime | null = null;

  /**
   * Sends a command whose reply tells all that reading again would. Where the reply names the hint
   * for everybody else, that hint is no news here; where it names none, the next one is taken for it.
   */
  async function change<T>(request: () => Promise<T>): Promise<T> {
    const sent = request().then((reply) => {
      const id = isRecord(reply) ? reply.change_id : undefined;
      if (id) ownChanges.add(id);
      if (id === undefined) unnamedChanges.push(Date.now() + longestWaitMs);
      return reply;
    });
    changes.add(sent);
    try {
      return await sent;
    } finally {
      changes.delete(sent);
    }
  }

  function isOwnChange({ domain }: RealtimeHintEvent, ids: readonly unknown[]): boolean {
    if (ids.every((id) => ownChanges.has(id))) return true;
    if (domain !== 'post_activity' || ids.length > 1) return false;
    while (unnamedChanges[0]! < Date.now()) unnamedChanges.shift();
    return unnamedChanges.shift() !== undefined;
  }

  /** A hint can overtake the reply that would name it as one's own. */
  function passNews(
    { id, change_ids, ...hint }: RealtimeHintEvent,
    pass: (hint: RealtimeHintEvent) => void,
  ) {
    // In a busy hour one hint stands for several changes.
    const changed = hintIds(change_ids) ?? [id];
    const passIfNew = () => {
      if (!isOwnChange(hint, changed)) pass(hint);
    };
    if (!changes.size) return passIfNew();
    const patience = new Promise((end) => setTimeout(end, longestWaitMs));
    Promise.race([Promise.allSettled(changes), patience]).then(passIfNew, () => {});
  }

  const stampOf = ({ generation, epoch }: Lifetime) => `${instance}:${generation}:${epoch}`;

  function loseHealth(lifetime: Lifetime, error?: unknown): void {
    if (isAccessLost(error)) lifetime.fatal = error;
    if (lifetime !== current) return;
    lifetime.healthy = false;
    lifetime.epoch += 1;
  }

  function subscribe(
    callback: (hint: RealtimeHintEvent) => void,
    options: HintOptions,
  ): Unsubscribe {
    if (typeof callback !== 'function') {
      throw createBackendError(400, 'POST_ACTIVITY_CALLBACK_REQUIRED');
    }
    const account = options?.expected_account_id;
    if (typeof account !== 'string' || !account) {
      throw createBackendError(400, 'POST_ACTIVITY_ACCOUNT_REQUIRED');
    }
    const key = keyOf(options);
    const lifetime: Lifetime =
      current?.key === key
        ? current
        : {
            key,
            generation: ++generations,
            epoch: 0,
            healthy: false,
            joined: false,
            references: 0,
            fatal: null,
            reads: new Set(),
          };
    current = lifetime;
    lifetime.references += 1;
    let open = true;

    /** Only the last one to leave ends the lifetime: the others still hear the channel. */
    function release(): void {
      if (!open) return;
      open = false;
      lifetime.references -= 1;
      if (lifetime === current && !lifetime.references) {
        loseHealth(lifetime);
        current = null;
      }
    }

    function onHint(hint: RealtimeHintEvent): void {
      if (!open || lifetime !== current) return;
      const { reason, domain } = hint;
      const steady = lifetime.healthy && lifetime.joined && !lifetime.fatal;
      const missed = reason === 'online' ? !steady : reason || domain === 'post_activity';
      // What happened to other posts makes nothing untrue of one.
      const posts = reason ? null : changedPosts(hint);
      for (const read of lifetime.reads) for (const id of posts ?? []) read.add(id);
      if (missed && !posts) lifetime.epoch += 1;
      if (missed && reason !== 'online') lifetime.healthy = true;
      callback(hint);
    }

    let leave: Unsubscribe;
    try {
      leave = hints.subscribe((hint) => passNews(hint, onHint), {
        ...options,
        onError(error) {
          loseHealth(lifetime, error);
          options.onError?.(error);
        },
        onClose(reason) {
          if (open) {
            lifetime.joined = false;
            loseHealth(lifetime, reason);
            release();
          }
          options.onClose?.(reason);
        },
      });
    } catch (error) {
      release();
      throw error;
    }
    const ready = leave.ready.then(() => {
      if (!open || lifetime !== current) {
        throw createBackendError(409, 'POST_ACTIVITY_LIFETIME_CHANGED');
      }
      if (!lifetime.joined) lifetime.healthy = true;
      lifetime.joined = true;
    });
    ready.catch(() => {});
    return Object.assign(
      () => {
        release();
        leave();
      },
      { ready },
    );
  }

  async function readInTurn<T>(
    options: HintOptions,
    request: () => Promise<T>,
    assertCurrent: () => void,
  ): Promise<T> {
    assertCurrent();
    // Every read would bring back a channel that the server keeps closing, and its end cause the next read.
    if (!current && hints.isResting()) {
      const reply = await request();
      assertCurrent();
      return withoutActivity(reply) as T;
    }
    const leave = subscribe(() => {}, options);
    const lifetime = current!;
    const check = () => {
      assertCurrent();
      if (lifetime.fatal) throw lifetime.fatal;
    };
    const isSteady = () => lifetime === current && lifetime.healthy;
    const readPlain = async () => {
      check();
      const reply = await request();
      check();
      return withoutActivity(reply) as T;
    };
    // Whoever stays subscribed reads again once the channel has joined; nobody waits for it now.
    const patience = lifetime.references > 1 ? 0 : loneReadWaitMs;
    try {
      try {
        await Promise.race([leave.ready, new Promise((end) => setTimeout(end, patience))]);
        check();
        if (!isSteady()) throw createBackendError(503, 'POST_ACTIVITY_REALTIME_UNAVAILABLE');
      } catch (error) {
        if (isAccessLost(error)) throw error;
        return await readPlain();
      }
      const { epoch, reads } = lifetime;
      const changed = new Set<string>();
      reads.add(changed);
      const reply = await request().finally(() => reads.delete(changed));
      check();
      // Something happened meanwhile: which part of the reply is older than it, nobody can tell.
      if (!isSteady() || lifetime.epoch !== epoch) return await readPlain();
      const news = changed.size ? withoutActivity(reply, changed) : reply;
      return stamped(news, stampOf(lifetime)) as T;
    } finally {
      leave();
    }
  }

  /** Reads of one account and context run one after another, in the order in which they came. */
  async function read<T>(
    scope: ActivityScope,
    request: () => Promise<T>,
    { assertCurrent = () => {} }: { assertCurrent?: () => void } = {},
  ): Promise<T> {
    assertCurrent();
    const options = {
      context_type: scope.context_type ?? scope.viewer_context_type,
      context_id: scope.context_id ?? scope.viewer_context_id,
      expected_account_id: scope.expected_account_id,
    } as HintOptions;
    const key = keyOf(options);
    const before = queues.get(key) ?? Promise.resolve();
    const result = before.then(() => readInTurn(options, request, assertCurrent));
    const done = result.catch(() => {});
    queues.set(key, done);
    try {
      return await result;
    } finally {
      if (queues.get(key) === done) queues.delete(key);
    }
  }

  function isReady(scope: ActivityScope, stamp: unknown): boolean {
    return (
      current !== null &&
      current.key === keyOf(scope) &&
      current.healthy &&
      current.references > 0 &&
      stamp === stampOf(current)
    );
  }

  return Object.freeze({ subscribe, read, change, isReady });
}

function keyOf(scope: Pick<ActivityScope, 'context_type' | 'context_id' | 'expected_account_id'>) {
  return JSON.stringify([scope.expected_account_id, scope.context_type, scope.context_id]);
}

/** Of all posts in a reply, or of some. */
function withoutActivity(reply: unknown, ids?: ReadonlySet<string>): unknown {
  if (!isRecord(reply)) return reply;
  const rest = { ...reply };
  if (!ids || ids.has(String(reply.id))) {
    delete rest.activity;
    delete rest.activity_snapshot;
  }
  const bare = (part: unknown) => withoutActivity(part, ids);
  if (Array.isArray(rest.items)) rest.items = rest.items.map(bare);
  for (const name of ['post', 'data']) if (name in rest) rest[name] = bare(rest[name]);
  return rest;
}

function stamped(reply: unknown, stamp: string): unknown {
  if (!isRecord(reply)) return reply;
  if (!isRecord(reply.data)) return { ...reply, activity_snapshot: stamp };
  return { ...reply, data: { ...reply.data, activity_snapshot: stamp } };
}
