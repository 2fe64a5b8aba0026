import { type Checked, flag, having, maybe, optional, text } from '#core/data/exact.ts';
import { parseJson } from '#core/data/guards.ts';
import { minute } from './clock.ts';
import { type Channel, topicOf } from './channel.ts';
import type { Account, HintPayload } from './tools.ts';

/** One connection, whatever carries it. */
interface Line {
  send(text: string): void;
  /** Closes it. */
  end?(): void;
}

export interface Hint {
  channel: Channel;
  key: string;
  payload: HintPayload;
}

/** No client needs so many at once. Some names can be made up, and each topic takes memory. */
const mostTopics = 100;

/** In a minute. Each join asks for rights, and a hundred thousand would leave no time for others. */
const mostFrames = 2000;

/** For how long a listener of a bundled channel rests after a hint, for each who listens. */
const restMs = 40;

/** A page that is reloaded, or changes its network, leaves and comes back. */
const awayMs = 5000;

interface Subscription {
  line: Line;
  joinRef: Ref;
  token: string;
  channel: Channel;
  key: string;
  /** Of a bundled channel: what waits until `timer`, and when the last hint went out. */
  waiting: Hint[];
  timer?: NodeJS.Timeout;
  toldAt: number;
}

interface Rights {
  accountOf(token: string): Account | null;
  mayHear(channel: Channel, account: Account, key: string): boolean;
  attended?(channel: Channel, key: string): void;
}

type Ref = string | number | null;

const prefix = 'realtime:';

/** Speaks the frames `[join_ref, ref, topic, event, payload]` of the realtime client. */
export function createRealtime(channels: readonly Channel[], rights: Rights) {
  const topics = new Map<string, Set<Subscription>>();
  const topicsOf = new Map<Line, Set<string>>();
  /** Topics that somebody attends, with the timer of those whose last listener has left. */
  const attendance = new Map<string, NodeJS.Timeout | null>();

  const framesOf = new WeakMap<Line, { since: number; count: number }>();

  /** Whether a connection says more than any page would. */
  function isFlooding(line: Line): boolean {
    const now = Date.now();
    let frames = framesOf.get(line);
    if (!frames || now - frames.since > minute) frames = { since: now, count: 0 };
    frames.count += 1;
    framesOf.set(line, frames);
    return frames.count > mostFrames;
  }

  const listenerOf = ({ token, channel, key }: Subscription) => {
    const account = rights.accountOf(token);
    return account && rights.mayHear(channel, account, key) ? account : null;
  };

  function leave(line: Line, topic?: string) {
    const own = topicsOf.get(line);
    for (const name of topic === undefined ? [...(own ?? [])] : [topic]) {
      own?.delete(name);
      const subscriptions = topics.get(name) ?? new Set();
      for (const one of subscriptions) {
        if (one.line !== line) continue;
        clearTimeout(one.timer);
        subscriptions.delete(one);
        if (subscriptions.size === 0) noteEmpty(name, one);
      }
      if (subscriptions.size === 0) topics.delete(name);
    }
    if (own?.size === 0) topicsOf.delete(line);
  }

  function noteArrival(topic: string, { channel, key }: Subscription): void {
    if (!channel.attended) return;
    const isNew = !attendance.has(topic);
    clearTimeout(attendance.get(topic) ?? undefined);
    attendance.set(topic, null);
    if (isNew) rights.attended?.(channel, key);
  }

  function noteEmpty(topic: string, { channel, key }: Subscription): void {
    if (!channel.attended) return;
    const end = () => {
      attendance.delete(topic);
      rights.attended?.(channel, key);
    };
    attendance.set(topic, setTimeout(end, awayMs).unref());
  }

  function join(line: Line, joinRef: Ref, topic: string, payload: JoinPayload): string | null {
    const found = channels
      .map((channel) => ({ channel, key: keyIn(channel, topic) }))
      .find(({ key }) => key !== null);
    if (!found || payload.config?.private !== true) return 'Unauthorized';
    const subscription: Subscription = {
      line,
      joinRef,
      token: payload.access_token ?? '',
      ...found,
      key: found.key!,
      waiting: [],
      toldAt: 0,
    };
    if (!listenerOf(subscription)) return 'Unauthorized';
    leave(line, topic);
    const own = topicsOf.get(line) ?? new Set();
    if (own.size === mostTopics) return 'TooManyChannels';
    topicsOf.set(line, own.add(topic));
    const others = topics.get(topic) ?? new Set();
    topics.set(topic, others.add(subscription));
    noteArrival(topic, subscription);
    return null;
  }

  /** Rights are asked again for every hint: who lost them is told that the channel closed. */
  function tell(one: Subscription, hints: readonly Hint[]): void {
    const topic = topicOf(one.channel, one.key);
    const account = listenerOf(one);
    if (!account) {
      leave(one.line, topic);
      one.line.send(JSON.stringify([one.joinRef, null, prefix + topic, 'phx_close', {}]));
      return;
    }
    // Some hints are for fewer than have joined.
    const meant = hints
      .filter(({ channel }) => channel === one.channel || rights.mayHear(channel, account, one.key))
      .map(({ payload }) => payload);
    for (const payload of one.channel.bundle?.(meant) ?? meant) {
      const message = { type: 'broadcast', event: one.channel.event, payload };
      one.line.send(JSON.stringify([null, null, prefix + topic, 'broadcast', message]));
    }
  }

  /** Not to all in the same moment: they would all read in the same moment. */
  function tellInTurn(one: Subscription, hint: Hint, listeners: number): void {
    one.waiting.push(hint);
    if (one.timer) return;
    const rest = one.toldAt + listeners * restMs - Date.now();
    const turn = ((listeners - 1) * restMs * Math.random()) / 4;
    const flush = () => {
      one.timer = undefined;
      one.toldAt = Date.now();
      tell(one, one.waiting.splice(0));
    };
    one.timer = setTimeout(flush, Math.max(0, rest) + turn).unref();
  }

  return {
    receive(line: Line, frame: string) {
      if (isFlooding(line)) return line.end?.();
      const [joinRef, ref, fullTopic, event, payload] = readFrame(frame);
      const reply = (status: 'ok' | 'error', response: object) =>
        line.send(JSON.stringify([joinRef, ref, fullTopic, 'phx_reply', { status, response }]));
      const topic = fullTopic.slice(prefix.length);
      switch (event) {
        case 'heartbeat':
          return reply('ok', {});
        case 'phx_join': {
          const reason = join(line, joinRef, topic, payload);
          return reason ? reply('error', { reason }) : reply('ok', { postgres_changes: [] });
        }
        case 'access_token':
          for (const one of topics.get(topic) ?? []) {
            if (one.line === line) one.token = payload.access_token ?? '';
          }
          return undefined;
        case 'phx_leave':
          leave(line, topic);
          return reply('ok', {});
        default:
          // Clients only listen: whatever travels on a channel was allowed by a procedure.
          return reply('error', { reason: 'Unauthorized' });
      }
    },

    send(hint: Hint) {
      const listeners = [...(topics.get(topicOf(hint.channel, hint.key)) ?? [])];
      for (const one of listeners) {
        if (one.channel.bundle) tellInTurn(one, hint, listeners.length);
        else tell(one, [hint]);
      }
    },

    /** Whoever still waits for a hint will hear none. */
    stop() {
      for (const one of [...topics.values()].flatMap((all) => [...all])) clearTimeout(one.timer);
      for (const timer of attendance.values()) clearTimeout(timer ?? undefined);
      topics.clear();
      topicsOf.clear();
      attendance.clear();
    },

    joined(channel: Channel, key = ''): ReadonlySet<string> {
      const subscriptions = [...(topics.get(topicOf(channel, key)) ?? [])];
      return new Set(subscriptions.flatMap((one) => listenerOf(one)?.id ?? []));
    },

    close: (line: Line) => leave(line),
  };
}

const joinPayload = having({
  access_token: maybe(text()),
  config: optional(having({ private: optional(flag) })),
});
type JoinPayload = Checked<typeof joinPayload>;

/** A frame may be anything. Even turning its members into text, or sending them back, can throw. */
function readFrame(frame: string): [Ref, Ref, string, string, JoinPayload] {
  const parts = parseJson(frame);
  const [joinRef, ref, topic, event, payload] = Array.isArray(parts) ? parts : [];
  const asText = (value: unknown) => (typeof value === 'string' ? value : null);
  const asRef = (value: unknown) => (typeof value === 'number' ? value : asText(value));
  const join = joinPayload(payload) ? payload : {};
  return [asRef(joinRef), asRef(ref), asText(topic) ?? '', asText(event) ?? '', join];
}

/** The key within a channel's topic; null when the topic is another channel's. */
function keyIn({ name }: Channel, topic: string): string | null {
  if (topic === name) return '';
  return topic.startsWith(`${name}:`) ? topic.slice(name.length + 1) : null;
}
