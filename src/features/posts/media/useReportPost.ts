/*
 * Sends a report of a post and keeps the status and message that its control shows. The outcome is
 * stored with the revision it was made for, and each render compares that with the current one.
 * `report` moves the state from sending to success or error; only an error leaves the way open for
 * another try.
 */
import { useState } from 'react';
import { errorCode } from '#core/data/errors.ts';
import { assertOnline } from '#core/data/refusals.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import type { PostService } from '../adapter/postService.records.ts';

interface PostReport {
  revision?: number | null;
  status: 'idle' | 'sending' | 'success' | 'error';
  message: string;
}

const idle: PostReport = { status: 'idle', message: '' };

/**
 * Reports a post without asking why. Once it was received there is nothing more to send, until its author
 * rewrites it.
 */
export function useReportPost(
  postId: string,
  scope: PostScope | null,
  service?: PostService,
  revision?: number | null,
) {
  const [last, setLast] = useState(idle);
  // A success stored for revision 1 reads as idle once the post is at 2. A reply arriving after
  // the rewrite carries the revision of its beginning, so it does not mark the new text as
  // reported.
  const state = last.revision === revision ? last : idle;
  const setState = (next: PostReport) => setLast({ ...next, revision });

  async function report(): Promise<void> {
    if (!scope || !service || state.status === 'sending' || state.status === 'success') return;
    setState({ status: 'sending', message: 'Invio della segnalazione…' });
    try {
      // Inside the `try`, so that its message reaches the user the same way as a failed call.
      assertOnline();
      const { already_reported } = await service.reportPost({
        post_id: postId,
        ...actingAs(scope),
        reason: 'other',
        details: 'Segnalato dal menu post',
      });
      const message = already_reported
        ? 'Questo post è già stato segnalato da questo profilo.'
        : 'Segnalazione inviata.';
      setState({ status: 'success', message });
    } catch (error) {
      // The unconfirmed receipt comes first because it has its own advice. Otherwise the error's
      // own message is shown, and a thrown value without one falls through to the general text.
      const reason =
        errorCode(error) === 'INVALID_REPORT_RECEIPT'
          ? 'Invio non confermato. Riprova: una segnalazione già ricevuta non verrà duplicata.'
          : error instanceof Error && error.message;
      const message = reason || 'Invio non riuscito. Riprova dal menu del post.';
      setState({ status: 'error', message });
    }
  }

  return { status: state.status, message: state.message, report };
}
