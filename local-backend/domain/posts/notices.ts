import postActivity from '../../channels/postActivity.ts';
import type { Channel, Tools } from '../../core/tools.ts';
import { contextsOf, type Party } from '../contexts.ts';
import { identityCard } from '../identities.ts';
import { notify } from '../notifications.ts';
import { findReadablePost, isReadable, type PostRow } from './access.ts';
import type { CommentRow } from './comments.ts';
import type { StoredMention } from './mentions.ts';

/** None quotes the post or comment: whoever may read it finds it there. */
const notices = {
  post_like: ['Nuovo Mi piace', 'ha messo Mi piace al tuo post.'],
  post_repost: ['Post ripubblicato', 'ha ripubblicato il tuo post.'],
  post_comment: ['Nuovo commento', 'ha commentato il tuo post.'],
  comment_reply: ['Nuova risposta', 'ha risposto al tuo commento.'],
  post_mention: ['Nuova menzione', 'ti ha menzionato.'],
} as const;

/**
 * Whoever shows these posts reads them again after the commit; without ids, whoever shows any. With
 * `has_new` a feed may also have gained one. Gives the id of the hint that says so.
 */
export function announce(
  { hint }: Pick<Tools, 'hint'>,
  about: { post_ids?: readonly string[]; has_new?: true } = {},
): string {
  return hint(postActivity, '', { domain: 'post_activity', ...about });
}

const isSharedBetween = `SELECT 1 FROM post JOIN post shown ON shown.id = post.original_id
  WHERE post.author_id IN (?1, ?2) AND shown.author_id IN (?1, ?2) AND post.author_id <> shown.author_id`;

/**
 * Which posts two read of each other has changed. They alone are told, unless one shares a post of the other:
 * that repost may rest now, or be back, for everybody.
 */
export function announceBetween(
  { db, hint }: Pick<Tools, 'db' | 'hint'>,
  ...parties: [Party, Party]
): void {
  const theirs: Channel = {
    ...postActivity,
    mayHear: (now, account) =>
      contextsOf(now, account.id).some(({ id }) => parties.some((party) => party.id === id)),
  };
  const isForEverybody = db.get(isSharedBetween, parties[0].id, parties[1].id);
  hint(isForEverybody ? postActivity : theirs, '', { domain: 'post_activity' });
}

/** Read by nobody in particular, and held back from nobody by a block of whoever wrote or reposted it. */
const isForAll = `SELECT 1 FROM post WHERE id = ?2 AND ${isReadable} AND NOT EXISTS
  (SELECT 1 FROM post shown JOIN network_wall ON context_id = shown.author_id
    WHERE shown.id IN (post.id, post.original_id))`;

/**
 * The same for what others did with a post. Whoever knows its id from a time when they could read it
 * would learn that it still moves people: only those who may read it are told.
 */
export function announceActivity(
  { db, hint }: Pick<Tools, 'db' | 'hint'>,
  postId: string,
  more: { post_ids?: readonly string[]; has_new?: true } = {},
): string {
  const readers: Channel = {
    ...postActivity,
    mayHear: (now, account) =>
      contextsOf(now, account.id).some((reader) => findReadablePost(now, reader, postId)),
  };
  const about = { domain: 'post_activity', post_ids: [postId], ...more };
  return hint(db.get(isForAll, null, postId) ? postActivity : readers, '', about);
}

/** On the same topic, but only moderators hear it. */
const moderation: Channel = {
  ...postActivity,
  mayHear: (_db, { role }) => role === 'admin',
};

/** Their queues have changed. Asked before a post or comment changes, it tells only if one holds it. */
export function tellModerators({ db, hint }: Pick<Tools, 'db' | 'hint'>, contentId?: string): void {
  const inQueue = `SELECT 1 FROM post WHERE id = ?1 AND status = 'pending'
    UNION ALL SELECT 1 FROM post_report WHERE content_id = ?1 AND status = 'pending'`;
  if (!contentId || db.get(inQueue, contentId)) hint(moderation, '', { domain: 'post_moderation' });
}

interface PostNews {
  to: Party;
  by: Party;
  postId: string;
  once?: true;
}

/** Tells somebody what `by` did with a post, if they may read that post. */
export function tellOfPost(
  tools: Tools,
  type: keyof typeof notices,
  { to, by, postId, once }: PostNews,
): void {
  if (!findReadablePost(tools.db, to, postId)) return;
  const [title, did] = notices[type];
  const message = `${identityCard(tools.db, by.type, by.id)!.name} ${did}`;
  notify(tools, { to, by, type, title, message, entity: { type: 'post', id: postId }, once });
}

interface NewComment {
  by: Party;
  post: PostRow;
  /** The comment that it answers. */
  parent?: CommentRow;
  mentions: readonly StoredMention[];
}

/** One notice each, for the most personal of the reasons. */
export function tellOfComment(tools: Tools, { by, post, parent, mentions }: NewComment): void {
  const told = new Set<string>();
  const tell = (type: keyof typeof notices, to: Party) => {
    if (!told.has(to.id)) tellOfPost(tools, type, { to, by, postId: post.id });
    told.add(to.id);
  };
  if (parent) tell('comment_reply', { type: parent.author_type, id: parent.author_id });
  for (const { context_type: type, context_id: id } of mentions) tell('post_mention', { type, id });
  tell('post_comment', { type: post.author_type, id: post.author_id });
}
