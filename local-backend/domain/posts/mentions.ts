import {
  normalizeCommentMentions,
  type PostMention,
  replaceMentions,
} from '#features/posts/adapter/mentions.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { ownerOfAlias } from '../aliases.ts';
import type { Party } from '../contexts.ts';
import { isApart } from '../network.ts';

export interface StoredMention {
  context_type: Party['type'];
  context_id: string;
  token_alias: string;
}

/**
 * The profiles that a text names. Those of `kept`, which it named before, stay even if they changed
 * their alias since; anybody else must bear it now and be within reach of the writer.
 */
export function resolveMentions(
  db: Database,
  writer: Party,
  mentions: readonly PostMention[],
  kept: readonly StoredMention[] = [],
): StoredMention[] {
  return mentions.map(({ alias, context_type, context_id }) => {
    const before = kept.find(
      (one) => one.token_alias === alias && one.context_id === (context_id ?? one.context_id),
    );
    if (before) return before;
    const owner = ownerOfAlias(db, alias);
    const isMeant =
      owner?.context_type === context_type && owner.context_id === (context_id ?? owner.context_id);
    if (!isMeant || isApart(db, writer.id, owner.context_id)) refuse(404, 'mention_not_available');
    return { context_type, context_id: owner.context_id, token_alias: alias };
  });
}

/** Comments may name people by their alias alone, and only such as stand in the text. */
export function resolveCommentMentions(
  db: Database,
  writer: Party,
  { mentions = [], content }: { mentions?: readonly PostMention[]; content: string },
): StoredMention[] {
  try {
    normalizeCommentMentions(mentions, content);
  } catch {
    refuse(400, 'invalid_mentions');
  }
  return resolveMentions(db, writer, mentions);
}

/** Others keep their posts and comments; where they named the worker, `instead` stands. */
export function forgetMentions(db: Database, workerId: string, instead: string): void {
  for (const table of ['post', 'post_comment']) {
    const naming = db.all<{ id: string; content: string; mentions: string }>(
      `SELECT id, content, mentions FROM ${table} WHERE instr(mentions, ?)`,
      workerId,
    );
    for (const { id, content, mentions } of naming) {
      const all: StoredMention[] = JSON.parse(mentions);
      const aliases = all.flatMap((one) => (one.context_id === workerId ? one.token_alias : []));
      db.update(table, id, {
        content: replaceMentions(content, aliases, instead),
        mentions: all.filter((one) => one.context_id !== workerId),
      });
    }
  }
}
