/*
 * Creates, changes and deletes posts for the acting context. The handler first collects the posts
 * that a change touches, then writes, then announces, and finally reads the post back for the
 * reply. Creating and updating share one path: a patch is laid over a blank or an existing post,
 * the row is stored and then settled. For a repeated command only the post's id is remembered, and
 * the reply is built again from what the database holds by then.
 */
import { type Checked, either, exact, flag, integer, oneOf, uuid } from '#core/data/exact.ts';
import { postWritten } from '#features/posts/adapter/post.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { announceOnCompanyPage, announceOnPagesWithPost } from '../../domain/companies/announce.ts';
import { actingMembers, type Context } from '../../domain/contexts.ts';
import { deletablePost, ownPost, readablePost } from '../../domain/posts/access.ts';
import { renewReports } from '../../domain/posts/moderation.ts';
import { announce, tellModerators } from '../../domain/posts/notices.ts';
import { postRecords } from '../../domain/posts/records.ts';
import { blankPost, patchPost, postPatch, settlePost } from '../../domain/posts/writing.ts';

const existing = { ...actingMembers, post_id: uuid, expected_revision: integer(1) };
const create = exact({
  ...actingMembers,
  action: oneOf('create'),
  request_id: uuid,
  patch: postPatch,
});
const update = exact({ ...existing, action: oneOf('update'), patch: postPatch });
const remove = exact({ ...existing, action: oneOf('delete') });
const command = either(either(create, update), remove);

const removed = exact({ success: oneOf(true), post_id: uuid, already_applied: flag });
const reply = either(postWritten, removed);

type Call = Tools & { account: Account; context: Context };

function createPost(call: Call, { patch }: Checked<typeof create>): string {
  const { db, context, now } = call;
  const id = newId();
  // A new post is a patch over `blankPost`, so what the patch leaves out falls back to the blank
  // values, just as an update falls back to the stored ones.
  const post = patchPost(call, blankPost, patch);
  db.insert('post', {
    id,
    author_type: context.type,
    author_id: context.id,
    created_at: now,
    updated_at: now,
    ...post,
  });
  settlePost(call, id, post);
  return id;
}

function updatePost(call: Call, command: Checked<typeof update>): string {
  const { db, context, now } = call;
  const { post_id: id, expected_revision, patch } = command;
  const before = ownPost(db, context, id, expected_revision);
  const post = patchPost(call, before, patch);
  // The revision goes up by exactly one. A change written for revision 3 stores 4, so a second one
  // written for 3 no longer fits.
  db.update('post', id, { ...post, revision: expected_revision + 1, updated_at: now });
  renewReports(call, id);
  // A vote holds only the index of its option, so under a new poll the old votes would count for
  // answers that nobody chose.
  if (post.poll_key !== before.poll_key) db.run('DELETE FROM post_vote WHERE post_id = ?', id);
  settlePost(call, id, post);
  return id;
}

/** The post, its reposts, which show it and go with it, and the one that it reposts, which counts it. */
const shownWith = (db: Call['db'], id: string) =>
  db
    .all<{ id: string }>(
      `SELECT id FROM post WHERE id = ?1 OR original_id = ?1
       UNION ALL SELECT original_id FROM post WHERE id = ?1 AND original_id IS NOT NULL`,
      id,
    )
    .map((post) => post.id);

/**
 * A change names the revision that it was written for, which makes it as good as an id: sent again
 * it changes nothing more, and another change of the same revision is a conflict.
 */
export default defineProcedure({
  name: 'manage_post',
  actor: 'context',
  accepts: command,
  // The action is part of the key, so deleting a post at revision 3 is not taken for a repeat of
  // the update sent for revision 3.
  idempotency: (sent) =>
    sent.action === 'create'
      ? sent.request_id
      : `${sent.action}:${sent.post_id}:${sent.expected_revision}`,
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    // This has to be read before the delete, because afterwards the query finds neither the post
    // nor its link to an original.
    const changed = payload.action === 'create' ? [] : shownWith(db, payload.post_id);
    if (payload.action === 'create') announceOnCompanyPage(call, context, 'posts');
    else {
      // Both calls go by the post's id and so run while its row is still there.
      tellModerators(call, payload.post_id);
      announceOnPagesWithPost(call, payload.post_id);
    }
    if (payload.action === 'delete') {
      const { id } = deletablePost(db, context, payload.post_id, payload.expected_revision);
      db.run('DELETE FROM post WHERE id = ?', id);
      announce(call, { post_ids: changed });
      return { success: true as const, post_id: id, already_applied: false };
    }
    const id = payload.action === 'create' ? createPost(call, payload) : updatePost(call, payload);
    // Also a change may have opened it to more people.
    announce(call, { post_ids: changed, has_new: true });
    const [post] = postRecords(call, context, [id]);
    return { success: true as const, post: post!, already_applied: false };
  },
  // The reply to a delete carries no post, only its id, so the id is taken from whichever shape
  // the first reply had.
  remember: (first) => ({ post_id: 'post' in first ? first.post.id : first.post_id }),
  again({ db, context, payload, first: { post_id } }) {
    const done = { success: true as const, already_applied: true };
    // A deleted post cannot be read again, so its id is the whole answer. For the other actions
    // the right to read is checked anew, and a post that has gone since is refused.
    if (payload.action === 'delete') return { ...done, post_id };
    readablePost(db, context, post_id);
    return { ...done, post: postRecords({ db }, context, [post_id])[0]! };
  },
});
