export type TopicStatus = 'SUBSCRIBED' | 'CHANNEL_ERROR' | 'TIMED_OUT' | 'CLOSED';

interface TopicListener {
  onStatus(status: TopicStatus): void;
  onBroadcast(payload: unknown): void;
}

interface RealtimeTopic {
  on(
    type: 'broadcast',
    filter: { event: string },
    listener: (message: { payload?: unknown }) => void,
  ): unknown;
  subscribe(listener: (status: TopicStatus) => void, timeoutMs?: number): unknown;
}

/** What joining a topic needs of the backend client. */
export interface RealtimeClient {
  channel(
    topic: string,
    options: { config: { private: boolean; broadcast: { ack: boolean } } },
  ): RealtimeTopic;
  removeChannel(topic: RealtimeTopic): PromiseLike<unknown>;
}

interface SharedTopic {
  listeners: Set<TopicListener>;
  joined: boolean;
  opened: Promise<RealtimeTopic | null>;
}

interface ClientTopics {
  shared: Map<string, SharedTopic>;
  leaving: Map<string, Promise<unknown>>;
}

const topicsOf = new WeakMap<RealtimeClient, ClientTopics>();

/**
 * The backend client keeps one channel for each topic and gives the same one to whoever asks
 * again: a second join would wait for ever, and leaving would silence the first. So listeners of
 * a topic share its channel here, and a new join waits until an old one has really left.
 */
export function joinTopic(
  client: RealtimeClient,
  name: string,
  event: string,
  listener: TopicListener,
  timeoutMs?: number,
): () => void {
  const topics: ClientTopics = topicsOf.get(client) ?? { shared: new Map(), leaving: new Map() };
  topicsOf.set(client, topics);
  const topic =
    topics.shared.get(name) ?? openTopic(client, name, event, timeoutMs, topics.leaving.get(name));
  topics.shared.set(name, topic);
  topic.listeners.add(listener);
  if (topic.joined) listener.onStatus('SUBSCRIBED');

  return () => {
    if (!topic.listeners.delete(listener) || topic.listeners.size) return;
    topics.shared.delete(name);
    const left: Promise<unknown> = topic.opened
      .then((channel) => (channel ? client.removeChannel(channel) : null))
      .catch(() => {})
      .finally(() => {
        if (topics.leaving.get(name) === left) topics.leaving.delete(name);
      });
    topics.leaving.set(name, left);
  };
}

function openTopic(
  client: RealtimeClient,
  name: string,
  event: string,
  timeoutMs?: number,
  left: Promise<unknown> = Promise.resolve(),
): SharedTopic {
  const listeners = new Set<TopicListener>();
  const tell = (status: TopicStatus) => {
    topic.joined = status === 'SUBSCRIBED';
    for (const listener of [...listeners]) listener.onStatus(status);
  };
  const open = (): RealtimeTopic | null => {
    if (!listeners.size) return null;
    const channel = client.channel(name, { config: { private: true, broadcast: { ack: true } } });
    channel.on('broadcast', { event }, ({ payload }) => {
      for (const listener of [...listeners]) listener.onBroadcast(payload);
    });
    channel.subscribe(tell, timeoutMs);
    return channel;
  };
  const topic: SharedTopic = {
    listeners,
    joined: false,
    opened: left.then(open).catch(() => {
      tell('CHANNEL_ERROR');
      return null;
    }),
  };
  return topic;
}
