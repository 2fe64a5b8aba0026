import type { FormFile } from './body.ts';
import type { Channel } from './channel.ts';
import type { Clock } from './clock.ts';
import type { Database } from './database.ts';
import type { Media } from './media.ts';

/** What every handler works with, inside one transaction. */
export interface Tools {
  db: Database;
  clock: Clock;
  /** The time of this command, the same for everything it writes. */
  now: string;
  media: Media;
  /** The files of a form that a server function received, by field name. */
  files: Record<string, FormFile>;
  /**
   * Tells everyone on the channel that something changed, once the command is committed. Returns the
   * hint's id: a reply that holds it as `change_id` spares its reader the hint.
   */
  hint(channel: Channel, key?: string, extra?: Record<string, unknown>): string;
}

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
