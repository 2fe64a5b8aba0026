import { useState } from 'react';
import { errorCode } from '#core/data/errors.ts';
import { assertOnline } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { actingAs, type PostScope } from '#core/identity/actingScope.ts';
import type { PostService } from '../adapter/postService.records.ts';

interface PostReport {
  status: 'idle' | 'sending' | 'success' | 'error';
  message: string;
}

const unconfirmed =
  'Invio non confermato. Riprova: una segnalazione già ricevuta non verrà duplicata.';

/** Reports a post without asking why. Once it was received there is nothing more to send. */
export function useReportPost(postId: string, scope: PostScope | null, service?: PostService) {
  const [state, setState] = useState<PostReport>({ status: 'idle', message: '' });

  async function report(): Promise<void> {
    if (!scope || !service || state.status === 'sending' || state.status === 'success') return;
    setState({ status: 'sending', message: 'Invio della segnalazione…' });
    try {
      assertOnline();
      const details = 'Segnalato dal menu post';
      const command = { post_id: postId, ...actingAs(scope), reason: 'other', details } as const;
      const send = () => service.reportPost(command);
      const { already_reported } = await withWriteTimeout(send, undefined, unconfirmed);
      const message = already_reported
        ? 'Questo post è già stato segnalato da questo profilo.'
        : 'Segnalazione inviata.';
      setState({ status: 'success', message });
    } catch (error) {
      const reason =
        errorCode(error) === 'INVALID_REPORT_RECEIPT'
          ? unconfirmed
          : error instanceof Error && error.message;
      const message = reason || 'Invio non riuscito. Riprova dal menu del post.';
      setState({ status: 'error', message });
    }
  }

  return { ...state, report };
}
