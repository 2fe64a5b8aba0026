import type { FormFile } from './body.ts';
import type { Clock } from './clock.ts';
import type { Database } from './database.ts';
import type { Media } from './media.ts';

/** What every handler works with, inside one transaction. */
export interface Tools {
  db: Database;
  clock: Clock;
  /** The time of this command, the same for everything it writes. */
  now: string;
  /** Where the caller reached this server, for addresses in replies; empty in seeds and tasks. */
  origin: string;
  media: Media;
  /** The files of a form that a server function received, by field name. */
  files: Record<string, FormFile>;
  /**
   * Tells everyone on the channel that something changed, once the command is committed. Returns the
   * hint's id: a reply that holds it as `change_id` spares its reader the hint.
   */
  hint(channel: Channel, key?: string, extra?: Record<string, unknown>): string;
  /** The ids of the accounts that have joined the channel and may still hear it. */
  joined(channel: Channel, key?: string): ReadonlySet<string>;
  /** Who is signed in with an access token that came in a payload; null when nobody is. */
  accountOf(token: string): Account | null;
}

/**
 * A private channel that carries hints. Its topic is its name, or name and key joined by a colon.
 * `mayHear` is asked at the join and again before every hint, so lost rights end a subscription.
 */
export interface Channel {
  name: string;
  event: string;
  mayHear(db: Database, account: Account, key: string): boolean;
  /**
   * For a channel that everybody hears: each of them gets what happened within a while at once, as
   * fewer hints. The more there are, the longer the while, or their reads would leave no time for others.
   */
  bundle?(payloads: readonly HintPayload[]): HintPayload[];
  /** Runs when the first listener has come, and when the last has stayed away for some seconds. */
  attended?(tools: Tools, key: string): void;
}

export type HintPayload = Record<string, unknown>;

export interface Account {
  id: string;
  email: string;
  role: string;
  sessionId: string;
}

/** Timed work, such as closing what has expired: run every half minute, by the backend's clock. */
export interface Task {
  name: string;
  run(tools: Tools): void;
}

export const defineTask = (task: Task): Task => task;

/** A new lower-case version-4 UUID. */
export const newId = (): string => crypto.randomUUID();
