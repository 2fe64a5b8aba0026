import type { HintOptions, RealtimeHintEvent, Unsubscribe } from '#backend/hintChannels.records.ts';
import { assertWhile } from '#core/data/currency.ts';
import { createHintSubscription } from '#core/data/hintSubscription.ts';
import { createListeners } from '#core/data/listeners.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { SpotifySharedActivity } from '../adapter/activityReplies.records.ts';
import { concerns, type SpotifyActivityService } from '../adapter/services.adapter.ts';

export interface AuthorActivitySources {
  service: Pick<SpotifyActivityService, 'getAuthorActivity' | 'subscribe'>;
  subscribeHints?(onHint: (hint: RealtimeHintEvent) => void, options: HintOptions): Unsubscribe;
  acting: Acting;
}

interface AuthorActivityEntry {
  activity: SpotifySharedActivity;
  /** Two clocks, since one can be set back and the other stops while the device sleeps. */
  deadline: number;
  wallDeadline: number;
}

const batchSize = 30;
const longestLifeMs = 60_000;
/** The feed renders its cards over several frames: they are worth one call together. */
const gatherMs = 80;

const timeLeft = ({ deadline, wallDeadline }: AuthorActivityEntry) =>
  Math.min(deadline - performance.now(), wallDeadline - Date.now());

/**
 * The tracks that authors share, for one viewer. An author is asked about once, and again only after
 * a hint. Nothing is shown without the hint channel: a withdrawn track would stay on screen.
 */
export function createAuthorActivityReader(sources: AuthorActivitySources) {
  const { service, subscribeHints, acting } = sources;
  const listeners = createListeners<void>('author activity');
  const entries = new Map<string, AuthorActivityEntry>();
  /** How many cards want each author. */
  const wanted = new Map<string, number>();
  const asked = new Set<string>();
  let isJoined = !subscribeHints;
  let isActive = false;
  /** Closed by the server, and tried again in a while: not at each card that somebody scrolls to. */
  let isResting = false;
  let isReading = false;
  /** A reply to a call of an older one is dropped. */
  let version = 0;
  let expiry: ReturnType<typeof setTimeout> | undefined;

  function publish(): void {
    clearTimeout(expiry);
    for (const [id, entry] of entries) if (timeLeft(entry) <= 0) entries.delete(id);
    const next = Math.min(...[...entries.values()].map(timeLeft));
    if (entries.size) expiry = setTimeout(publish, next + 1);
    listeners.tell();
  }

  async function readBatch(ids: string[]): Promise<void> {
    const mine = version;
    const isCurrent = () => mine === version;
    const [start, wallStart] = [performance.now(), Date.now()];
    const targets = ids.map((context_id) => ({ context_type: 'worker' as const, context_id }));
    for (const id of ids) asked.add(id);
    const reply = await service
      .getAuthorActivity(
        { ...acting, targets },
        { assertCurrent: assertWhile(isCurrent, 'SPOTIFY_ACTIVITY_RETIRED') },
      )
      .catch(() => null);
    for (const id of ids) (isCurrent() ? entries : asked).delete(id);
    if (!isCurrent()) return;
    for (const { context_id, activity } of reply?.authors ?? []) {
      if (!activity) continue;
      const given = Date.parse(activity.expires_at) - Date.parse(reply!.server_time);
      const life = Math.min(longestLifeMs, given);
      entries.set(context_id, { activity, deadline: start + life, wallDeadline: wallStart + life });
    }
    publish();
  }

  const missing = () =>
    isActive && isJoined ? [...wanted.keys()].filter((id) => !asked.has(id)) : [];

  async function readMissing(): Promise<void> {
    if (isActive && wanted.size && !isResting) channel.join();
    if (isReading || !missing().length) return;
    isReading = true;
    await new Promise((end) => setTimeout(end, gatherMs));
    for (let ids = missing(); ids.length; ids = missing()) await readBatch(ids.slice(0, batchSize));
    isReading = false;
  }

  function dropAll(): void {
    version += 1;
    asked.clear();
    entries.clear();
    publish();
  }

  function onChange(domain: unknown): void {
    if (domain === 'spotify_activity_refresh') asked.clear();
    else dropAll();
    void readMissing();
  }

  function setJoined(joined: boolean): void {
    isJoined = joined;
    dropAll();
    if (joined) void readMissing();
  }

  const channel = createHintSubscription(
    subscribeHints &&
      ((onHint, watch) =>
        subscribeHints(
          ({ reason, domain }) => {
            if (reason === 'reconnected') onHint();
            else if (!reason && String(domain).startsWith('spotify_activity')) onChange(domain);
          },
          {
            ...{ ...acting, ...watch },
            onError: () => setJoined(false),
            onClose(reason) {
              watch.onClose(reason);
              isResting = reason !== undefined;
              setJoined(false);
            },
          },
        )),
    () => {
      isResting = false;
      setJoined(true);
    },
  );

  return Object.freeze({
    subscribe: listeners.subscribe,
    activityOf(id: string): SpotifySharedActivity | null {
      const entry = entries.get(id);
      return entry && timeLeft(entry) > 0 ? entry.activity : null;
    },
    /** Keeps an author current, until the returned function is called. */
    want(id: string): () => void {
      wanted.set(id, (wanted.get(id) ?? 0) + 1);
      void readMissing();
      return () => {
        const left = wanted.get(id)! - 1;
        if (left) wanted.set(id, left);
        else wanted.delete(id);
      };
    },
    recover(): void {
      isActive = true;
      isResting = false;
      void readMissing();
    },
    /** No call is made; what is known stays until it expires. */
    pause(): void {
      isActive = false;
      version += 1;
    },
    /** Hears of the viewer's own commands; the returned function also leaves the channel. */
    start(): () => void {
      const stop = service.subscribe((change) => {
        if (concerns(change, acting)) onChange(change.domain);
      });
      return () => {
        channel.leave();
        isJoined = !subscribeHints;
        stop();
        dropAll();
      };
    },
  });
}

export type AuthorActivityReader = ReturnType<typeof createAuthorActivityReader>;
