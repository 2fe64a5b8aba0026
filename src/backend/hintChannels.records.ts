import { list, text } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import { isUuid } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';

/**
 * Every private broadcast channel on which the backend says "something changed, read again".
 * `topic` is the whole name or, ending in a colon, what stands before an id; `codes` is the word
 * by which the channel's errors are known.
 */
export const hintChannels = {
  notification: {
    rpcName: 'get_notification_realtime_channel',
    eventName: 'notifications_changed',
    topic: 'quillorant-notifications:',
    codes: 'NOTIFICATION',
  },
  postActivity: {
    rpcName: 'get_post_activity_realtime_channel',
    eventName: 'post_activity_changed',
    topic: 'quillorant-post-activity',
    codes: 'NOTIFICATION',
  },
  referenceProfile: {
    rpcName: 'get_public_reference_realtime_channel',
    eventName: 'reference_profile_changed',
    topic: 'quillorant-reference-profile:',
    codes: 'NOTIFICATION',
  },
  companyProfile: {
    rpcName: 'get_company_profile_realtime_channel',
    eventName: 'company_profile_changed',
    topic: 'quillorant-company-profile:',
    codes: 'NOTIFICATION',
  },
  agenda: {
    rpcName: 'get_agenda_realtime_channel',
    eventName: 'agenda_changed',
    topic: 'quillorant-agenda:',
    codes: 'AGENDA',
  },
  chat: {
    rpcName: 'get_chat_realtime_channel',
    eventName: 'chat_changed',
    topic: 'quillorant-chat:',
    codes: 'CHAT',
  },
} as const satisfies Record<string, HintChannel>;

interface HintChannel {
  rpcName: string;
  eventName: string;
  topic: string;
  codes: string;
}

/** The answer to a channel's procedure. */
export interface RealtimeChannelDescriptor {
  topic: string;
  private: true;
  event: string;
}

export interface HintOptions {
  context_type: ContextType;
  context_id: string;
  expected_account_id?: string;
  /** Told of every failure while joining, and of every loss of the connection. */
  onError?(error: unknown): void;
  /** Told once, with the reason that ended the channel or with nothing after leaving it. */
  onClose?(reason?: unknown): void;
  /**
   * Told, after `onClose`, when a channel that could not be joined or was closed by the server stands again:
   * it can be subscribed to. It is tried for as long as somebody waits for this and has not called `Unsubscribe`.
   */
  onBack?(): void;
  signal?: AbortSignal;
}

/** For the hints about the references on a worker's public profile. */
export interface ReferenceHintOptions extends HintOptions {
  target_context_type: 'worker';
  target_context_id: string;
  preview_as_visitor?: boolean;
}

export interface HintDescriptor extends Pick<HintChannel, 'rpcName' | 'eventName' | 'codes'> {
  rpcPayload: object;
  /** What every hint carries. */
  eventData: RealtimeHintEvent;
  /** What else, beside account and context, makes two subscriptions differ. */
  key: readonly unknown[];
  acceptsTopic(topic: string): boolean;
  /** Its procedure need not say that the channel is private, nor name its event. */
  namesTopicOnly?: true;
  /** Its broadcasts say how things are, and have no `changed`. */
  carriesState?: true;
  /** What a hint takes over from its broadcast; null drops the broadcast. */
  projectPayload?(payload: PlainRecord): PlainRecord | null;
}

export interface RealtimeHintEvent {
  type: string;
  context_type: ContextType;
  context_id: string;
  /** Set when the hint was not sent by the backend: something may have been missed. */
  reason?: 'online' | 'reconnected';
  [extra: string]: unknown;
}

/** Leaves the channel; `ready` settles when it was joined or has ended first. */
export type Unsubscribe = (() => void) & { ready: Promise<void> };

export interface NotificationEvents {
  /** Something changed in the inbox of a context: a request came, or somebody accepted one. */
  subscribeNotificationEvents(
    listener: (hint: RealtimeHintEvent) => void,
    options: HintOptions,
  ): Unsubscribe;
}

const ids = list(text(1));
export const hintIds = (value: unknown) => (ids(value) ? value : null);

/** The posts that a hint of activity is about; null where it may be any. */
export const changedPosts = ({ post_ids }: Partial<RealtimeHintEvent>) => hintIds(post_ids);

/** Whether it is about this post. A repost shows another post too. */
export function concernsPost(
  hint: Partial<RealtimeHintEvent>,
  post: { id: string; original_post_id?: string | null },
): boolean {
  const changed = changedPosts(hint);
  return !changed || changed.some((id) => id === post.id || id === post.original_post_id);
}

/** A channel that belongs to one context and has an id of its own, such as the notifications'. */
export function contextHints(channel: HintChannel, options: HintOptions): HintDescriptor {
  const context = { context_type: options.context_type, context_id: options.context_id.trim() };
  return {
    ...channel,
    rpcPayload: context,
    eventData: { type: channel.eventName, ...context },
    key: [],
    acceptsTopic: (topic) =>
      topic.startsWith(channel.topic) && isUuid(topic.slice(channel.topic.length)),
  };
}
