import { hintChannels } from './hintChannels.records.ts';
import type { TopicStatus } from './realtimeTopics.ts';

type Session = { access_token: string; user: { id: string } } | null;
type Descriptor = { topic: string; private: unknown; event: string };

export const notificationTopic = 'quillorant-notifications:0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11';

/** Lets everything that waits only for settled promises run to its end. */
export const settle = () => new Promise((done) => setTimeout(done));

/** A backend client whose channels do what the test tells them, and answer joins by themselves. */
export function scriptedClient(reply?: Partial<Descriptor>) {
  const script = {
    session: { access_token: 'token', user: { id: 'me' } } as Session,
    reply: {
      topic: notificationTopic,
      private: true,
      event: hintChannels.notification.eventName,
      ...reply,
    } as Descriptor,
    /** The status with which its name is refused. */
    refusal: 0,
    /** What a new channel reports; `null` keeps it waiting. */
    answer: 'SUBSCRIBED' as TopicStatus | null,
    calls: [] as string[],
    channels: [] as ReturnType<typeof openChannel>[],
    authListeners: new Set<(event: string, session: Session) => void>(),
    signIn(session: Session) {
      script.session = session;
      for (const listener of [...script.authListeners]) listener('SIGNED_IN', session);
    },
  };

  function openChannel(topic: string) {
    let onStatus: (status: TopicStatus) => void = () => {};
    let onBroadcast: (message: { payload?: unknown }) => void = () => {};
    const channel = {
      topic,
      open: true,
      status: (status: TopicStatus) => onStatus(status),
      broadcast: (payload: unknown) => onBroadcast({ payload }),
      hint: (id: string, extra?: object) =>
        onBroadcast({ payload: { changed: true, id, ...extra } }),
      on(_type: 'broadcast', _filter: object, listener: typeof onBroadcast) {
        onBroadcast = listener;
      },
      subscribe(listener: typeof onStatus) {
        onStatus = listener;
        if (script.answer) listener(script.answer);
      },
    };
    return channel;
  }

  const client = {
    auth: {
      getSession: async () => ({ data: { session: script.session }, error: null }),
      onAuthStateChange(listener: (event: string, session: Session) => void) {
        script.authListeners.add(listener);
        const unsubscribe = () => script.authListeners.delete(listener);
        return { data: { subscription: { unsubscribe } } };
      },
    },
    rpc(name: string) {
      script.calls.push(name);
      const { refusal, reply: data } = script;
      const answer = Promise.resolve(
        refusal
          ? { data: null, error: { message: '' }, status: refusal }
          : { data, error: null, status: 200 },
      );
      return Object.assign(answer, { setHeader: () => answer });
    },
    functions: { invoke: async () => ({ data: {}, error: null }) },
    realtime: { setAuth: async () => {} },
    channel(topic: string) {
      // The real client hands out the channel that it still has for this topic.
      const held = script.channels.find((channel) => channel.open && channel.topic === topic);
      if (held) throw new Error(`joined twice: ${topic}`);
      const channel = openChannel(topic);
      script.channels.push(channel);
      return channel;
    },
    async removeChannel(removed: unknown) {
      await settle();
      for (const channel of script.channels) if (channel === removed) channel.open = false;
    },
  };
  return { client, script };
}
