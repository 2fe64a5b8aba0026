import { createHash } from 'node:crypto';
import { either, oneOf, text } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import type { ProfileVisitor } from '#features/profile/posts/profilePost.records.ts';
import type { Procedure } from '../../../core/procedure.ts';
import { refuse } from '../../../core/refusal.ts';
import type { Account, Tools } from '../../../core/tools.ts';
import { type Context, mayAct } from '../../contexts.ts';
import { requireSight } from '../../workers/sight.ts';
import { isReadable, type PostRow } from '../access.ts';

/*
 * The post procedures have a second side, for the visitors of a worker's profile. It asks what the
 * profile shares, leaves the work to the usual side, and answers with receipts of its own.
 */

export type Call = Tools & { account: Account };

/** A form sends the flag as a text. */
export const visitorMark = { profile_visitor: oneOf(true, 'true') };
export const visitMembers = { ...visitorMark, profile_context_id: text(1, 120) };

/** Runs the usual side of a procedure, and gives its reply. */
export type Usual = <Reply>(call: Call, payload: PlainRecord) => Reply;

export const visitorSide =
  (define: (name: string, usual: Usual) => Procedure) =>
  (procedure: Procedure): Procedure => {
    const side = define(procedure.name, (call, payload) =>
      JSON.parse(procedure.run(call, call.account, payload)),
    );
    return {
      ...procedure,
      accepts: either(procedure.accepts, side.accepts),
      run: (tools, account, payload) =>
        ('profile_visitor' in payload ? side : procedure).run(tools, account, payload),
    };
  };

/**
 * A condition on `post`: the visitor `?1` finds it on the profile of `?2`. `?3` is the narrowest
 * audience shown there, so that the author's preview holds public posts only.
 */
export const isOnProfile = `${isReadable} AND author_id = ?2 AND privacy IN ('public', ?3)
  AND NOT EXISTS (SELECT 1 FROM post o WHERE o.id = post.original_id AND o.privacy NOT IN ('public', ?3))`;

type Kind = 'like' | 'save' | 'vote';

/** Refuses unless the worker shares their posts with this context. */
export function openVisit({ db, account }: Call, context: Context, workerId: string) {
  const isSelf = context.id === workerId;
  if (!requireSight(db, context, workerId, isSelf).sections.posts) refuse(404, 'posts_not_shared');
  const onProfile = [context.id, workerId, isSelf ? 'public' : 'followers'];
  const canWrite = mayAct(context) && !isSelf;
  const visitor: ProfileVisitor = {
    accountId: account.id,
    targetId: workerId,
    viewerContextType: context.type,
    viewerContextId: context.id,
  };

  const post = (id: string): PostRow =>
    db.get<PostRow>(`SELECT * FROM post WHERE id = ?4 AND ${isOnProfile}`, ...onProfile, id) ??
    refuse(404, 'post_not_found');

  /** Another one whenever the account's rights over the context change. */
  const grantOf = (postId: string) =>
    createHash('md5')
      .update(`${context.authorityVersion} ${postId}`)
      .digest('hex')
      .replace(/(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');

  const revisionOf = (kind: Kind, postId: string) =>
    db.get<{ revision: number }>(
      'SELECT revision FROM post_visitor_revision WHERE post_id = ? AND context_id = ? AND kind = ?',
      postId,
      context.id,
      kind,
    )?.revision ?? 0;

  return {
    visitor,
    onProfile,
    canWrite,
    acting: { context_type: context.type, context_id: context.id },
    post,
    grantOf,
    revisionOf,
    writablePost(id: string, grant: string): PostRow {
      const found = post(id);
      if (!canWrite) refuse(403, 'not_allowed');
      return grant === grantOf(id) ? found : refuse(409, 'grant_changed');
    },
    advance(kind: Kind, postId: string, expected: number): number {
      if (revisionOf(kind, postId) !== expected) refuse(409, 'revision_changed');
      const sql = 'INSERT OR REPLACE INTO post_visitor_revision VALUES (?, ?, ?, ?)';
      db.run(sql, postId, context.id, kind, expected + 1);
      return expected + 1;
    },
  };
}
