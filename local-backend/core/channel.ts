import { exact, oneOf, text } from '#core/data/exact.ts';
import type { Database } from './database.ts';
import type { Account } from './tools.ts';

/**
 * A private channel that carries hints. Its topic is its name, or name and key joined by a colon.
 * `mayHear` is asked at the join and again before every hint, so lost rights end a subscription.
 */
export interface Channel {
  name: string;
  event: string;
  mayHear(db: Database, account: Account, key: string): boolean;
}

export const defineChannel = (channel: Channel): Channel => channel;

export function topicOf(channel: Channel, key = ''): string {
  return key ? `${channel.name}:${key}` : channel.name;
}

/** The reply of every procedure that hands out a channel. */
export function channelReply(channel: Channel, key = '') {
  return { topic: topicOf(channel, key), private: true, event: channel.event };
}

export const channelRule = exact({ topic: text(1), private: oneOf(true), event: text(1) });
