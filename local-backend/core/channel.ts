/*
 * Names the topic of a channel and builds the reply that hands it out, with a rule for that
 * reply's form.
 */
import { exact, oneOf, text } from '#core/data/exact.ts';
import type { Channel } from './tools.ts';

export type { Channel };

export const defineChannel = (channel: Channel): Channel => channel;

/**
 * Name `chat` and key `7` give `chat:7`; an empty key gives `chat`.
 */
export function topicOf(channel: Channel, key = ''): string {
  return key ? `${channel.name}:${key}` : channel.name;
}

/** The reply of every procedure that hands out a channel. */
export function channelReply(channel: Channel, key = '') {
  return { topic: topicOf(channel, key), private: true, event: channel.event };
}

export const channelRule = exact({ topic: text(1), private: oneOf(true), event: text(1) });
