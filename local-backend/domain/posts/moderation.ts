/*
 * Shows moderators the posts and reports that await them and carries out their verdicts. A verdict
 * starts either from a waiting post (`decideWaitingPost`) or from a report (`decideReport`); where
 * a post's fate is at stake both end in `decidePost`. Revisions passed in by the caller must match
 * the stored ones, so nobody decides about something that changed meanwhile. A rejected post keeps
 * its row under another status, while a comment is deleted.
 */
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { announceOnPagesWithPost } from '../companies/announce.ts';
import { clipped, notify } from '../notifications.ts';
import type { PostRow } from './access.ts';
import { commentRecords, findComment } from './comments.ts';
import { postRecords } from './records.ts';

export interface ReportRow {
  id: string;
  content_type: 'post' | 'comment';
  content_id: string;
  reason: string;
  details: string | null;
  status: string;
  revision: number;
  created_at: string;
}

type ReportStatus = 'reviewed' | 'dismissed' | 'actioned';

/** Posts as moderators see them: whoever may read them otherwise. */
export function postsUnderReview(tools: Tools, ids: string[]) {
  // The status is set to 'pending' whatever the row says, so the ids must be those of waiting
  // posts.
  return postRecords(tools, null, ids).map((post) => ({ ...post, status: 'pending' }));
}

/** Reports with what they are about, as it is now; null when that is gone. */
export function reportRecords(tools: Tools, rows: readonly ReportRow[]) {
  const idsOf = (type: string) =>
    rows.filter(({ content_type }) => content_type === type).map(({ content_id }) => content_id);
  // Rejected posts still have a row and must be filtered out to count as gone; removed comments
  // have none, so they need no such filter.
  const there = tools.db.all<{ id: string }>(
    "SELECT id FROM post WHERE status <> 'rejected' AND id IN (SELECT value FROM json_each(?))",
    idsOf('post'),
  );
  const posts = postRecords(
    tools,
    null,
    there.map(({ id }) => id),
  );
  const comments = commentRecords(tools, null, idsOf('comment'));
  return rows.map(({ content_id, created_at, ...report }) => {
    const post = posts.find(({ id }) => id === content_id);
    const content = post ?? comments.find(({ id }) => id === content_id) ?? null;
    // Undefined for a comment, which has no revision; `decideReport` asks for one just when the
    // content is a post.
    return { ...report, created_date: created_at, content, content_revision: post?.revision };
  });
}

/** Whoever reported the same content has their answer too. */
function settleReports({ db }: Tools, contentId: string, status: ReportStatus): void {
  // The raised revision makes a moderator who still holds the earlier one fail with
  // `report_changed`.
  db.run(
    `UPDATE post_report SET status = ?, revision = revision + 1
     WHERE content_id = ? AND status = 'pending'`,
    status,
    contentId,
  );
}

/** Whoever was deciding about the earlier text is refused, and reads the new one. */
export function renewReports({ db }: Tools, postId: string): void {
  // The status stays 'pending': the reports still wait for an answer, but one based on the old
  // revision no longer passes.
  db.run(
    `UPDATE post_report SET revision = revision + 1
     WHERE content_id = ? AND status = 'pending'`,
    postId,
  );
}

/** A verdict leaves the revision, so only the state tells a second moderator that they are late. */
export function decideWaitingPost(
  tools: Tools,
  id: string,
  revision: number,
  status: 'approved' | 'rejected',
): void {
  if (!tools.db.get("SELECT 1 FROM post WHERE id = ? AND status = 'pending'", id)) {
    refuse(409, 'post_already_decided');
  }
  decidePost(tools, id, revision, status);
}

/** Only its author is told, who has to know which one it was: a photo alone is named by its day. */
function namedContent({ content, created_at }: Pick<PostRow, 'content' | 'created_at'>): string {
  // Whitespace alone counts as no words. Longer text is cut to 119 characters and an ellipsis.
  const words = clipped(content.replace(/\s+/g, ' ').trim(), 120);
  // The day is the one in Rome: a photo posted at 23:30 UTC in January is named by the next day.
  const day = { timeZone: 'Europe/Rome', dateStyle: 'long' } as const;
  return words ? `«${words}»` : `del ${new Date(created_at).toLocaleDateString('it', day)}`;
}

function decidePost(
  tools: Tools,
  id: string,
  revision: number,
  status: 'approved' | 'rejected',
): void {
  const post = tools.db.get<PostRow>('SELECT * FROM post WHERE id = ?', id);
  if (!post) refuse(404, 'post_not_found');
  if (post.revision !== revision) refuse(409, 'post_changed');
  tools.db.update('post', id, { status });
  // Approving a post means that its reporters were not followed, hence 'dismissed'; rejecting it
  // grants what they asked.
  settleReports(tools, id, status === 'approved' ? 'dismissed' : 'actioned');
  if (status === 'rejected') {
    announceOnPagesWithPost(tools, id);
    // Without `by`, the test for blocks does not apply, and 'system' has no switch in
    // `preferenceOf`, so no setting holds this notice back.
    notify(tools, {
      to: { type: post.author_type, id: post.author_id },
      type: 'system',
      title: 'Post rimosso',
      message: `Il tuo post ${namedContent(post)} non rispetta le regole della community e non è più visibile.`,
      entity: { type: 'post', id },
    });
  }
}

export function decideReport(
  tools: Tools,
  id: string,
  status: ReportStatus,
  expected: { revision: number; contentRevision?: number },
): void {
  const report = tools.db.get<ReportRow>('SELECT * FROM post_report WHERE id = ?', id);
  if (!report) refuse(404, 'report_not_found');
  if (report.revision !== expected.revision) refuse(409, 'report_changed');
  // Written before the content is dealt with: a pending report has then left that state, so
  // `settleReports` passes it over and its revision rises once, say from 3 to 4, not twice.
  tools.db.update('post_report', id, { status, revision: report.revision + 1 });
  // 'reviewed' and 'dismissed' close this one report; the content and other reports about it stay
  // as they are.
  if (status !== 'actioned') return;

  const { content_type, content_id } = report;
  if (content_type === 'post') {
    if (!expected.contentRevision) refuse(400, 'content_revision_required');
    decidePost(tools, content_id, expected.contentRevision, 'rejected');
  } else {
    // Read before the deletion, because the notice still needs its author, text and post.
    const comment = findComment(tools, content_id) ?? refuse(404, 'comment_not_found');
    tools.db.run('DELETE FROM post_comment WHERE id = ?', content_id);
    settleReports(tools, content_id, status);
    // The notice points to the post, since the comment itself can no longer be opened.
    notify(tools, {
      to: { type: comment.author_type, id: comment.author_id },
      type: 'comment_removed',
      title: 'Commento rimosso',
      message: `Il tuo commento ${namedContent(comment)} non rispetta le regole della community ed è stato eliminato.`,
      entity: { type: 'post', id: comment.post_id },
    });
  }
}
