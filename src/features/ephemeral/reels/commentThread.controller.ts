/*
 * Holds the comments of one Reel in a snapshot that the sheet subscribes to. Sending adds a
 * pending row, and removing or blocking takes rows out, before the service replies; the reply then
 * confirms or reverses this. The total is tracked apart from the rows, since a page may not hold
 * them all. Text on its way is recorded in the sent comments under the draft key, and page reads
 * settle what became of it. A send whose outcome is unknown must be settled before another goes
 * out.
 */
import { characterCount } from '#core/data/guards.ts';
import { hasStatus, isRefusedWrite } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { isBlank } from '#core/data/visible.ts';
import { commentDraftOf } from '#features/composer/comments/commentDrafts.controller.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  type CommentRow,
  type FlashReelComment,
  toFlashReelComment,
} from '../adapter/content.records.ts';
import type { ReelUiService } from '../adapter/uiServices.controller.ts';
import { createSentComments } from './sentComments.controller.ts';

/**
 * The flag marks a row that exists only here. It sorts last and cannot be deleted until the saved
 * comment takes its place.
 */
export type ShownComment = FlashReelComment & { local_pending?: true };

export interface CommentThread {
  /** What never came stays `failed` while it is asked for again. */
  phase: 'loading' | 'ready' | 'failed';
  reading: boolean;
  comments: readonly ShownComment[];
  sending: boolean;
}

interface ThreadOptions {
  service: ReelUiService;
  reelId: string;
  /** Under which the text is kept, so that it outlives the sheet. */
  draftKey: string;
  /** Of all comments, also those beyond the page that is shown. */
  count: number;
  writer: Pick<CommentRow, 'context_type' | 'context_id' | 'author'>;
  onCountChange(count: number): void;
  onBlocked(): void;
  tell(kind: 'success' | 'error', text: string): void;
}

/**
 * The message in send spells out the same number, so the two have to change together.
 */
export const longestComment = 500;
const failedText = 'Impossibile inviare il commento.';

/** The comments of one Reel. Every change shows at once, and a failure undoes only that change. */
export function createCommentThread(options: ThreadOptions) {
  const { service, reelId: flashReelId, draftKey, tell } = options;
  const state = createSnapshot<CommentThread>({
    phase: 'loading',
    reading: false,
    comments: [],
    sending: false,
  });
  const sent = createSentComments(draftKey);
  // Ids of comments whose report is under way, so that a second press sends nothing.
  const reporting = new Set<string>();
  let { count } = options;
  let isDisposed = false;

  function setCount(next: number): void {
    count = Math.max(0, next);
    options.onCountChange(count);
  }

  // Rows are replaced by id, so adding one twice leaves a single row. The order is oldest first,
  // with pending rows at the end; a date that cannot be parsed counts as 0 and comes first.
  function add(added: readonly ShownComment[]): void {
    const others = state.getSnapshot().comments.filter(({ id }) => !added.some((c) => c.id === id));
    const time = (comment: ShownComment) =>
      comment.local_pending ? Number.MAX_SAFE_INTEGER : Date.parse(comment.created_date) || 0;
    state.patch({ comments: [...others, ...added].sort((one, other) => time(one) - time(other)) });
  }

  // Returns what it took out, so that a failed command can hand exactly those rows back to add.
  function take(test: (comment: ShownComment) => boolean): ShownComment[] {
    const { comments } = state.getSnapshot();
    state.patch({ comments: comments.filter((comment) => !test(comment)) });
    return comments.filter(test);
  }

  /** Null when nobody can say what became of the comments that were sent. */
  async function readPage() {
    const page = await service.listFlashReelComments({ flashReelId }).catch(() => null);
    if (page) sent.settle(page.comments);
    return page;
  }

  // Only a page without a next cursor proves the total. With more to come, the count that was
  // given stays.
  function show(comments: readonly ShownComment[], areAll: boolean): void {
    add(comments);
    if (areAll) setCount(state.getSnapshot().comments.length);
  }

  // The phase does not go back to loading, so rows already shown stay usable during another read.
  // The sent comments are settled even if the thread was disposed meanwhile, because the kept text
  // outlives it.
  async function load(): Promise<void> {
    state.patch({ reading: true });
    const page = await readPage();
    if (isDisposed) return;
    state.patch({ phase: page ? 'ready' : 'failed', reading: false });
    if (page) show(page.comments, !page.next_cursor);
  }

  async function send(): Promise<void> {
    if (state.getSnapshot().sending || isBlank(commentDraftOf(draftKey).text)) return;
    if (tellOffline()) return;
    // An earlier comment may have arrived without its answer being heard. The page is read first,
    // and if that fails nothing is sent, since the text could go out twice.
    if (sent.hasDoubt()) {
      state.patch({ sending: true });
      const page = await readPage();
      state.patch({ sending: false });
      if (!page) return tell('error', failedText);
      show(page.comments, !page.next_cursor);
    }
    // Read again after the wait: settling can remove words that turn out to have arrived, and the
    // writer may have typed on. Nothing may be left, hence the second blank check.
    const draft = commentDraftOf(draftKey);
    const { clientId } = draft;
    const content = draft.text.trim();
    if (isBlank(content)) return;
    if (characterCount(content) > longestComment) {
      return tell('error', 'Commento troppo lungo. Massimo 500 caratteri.');
    }
    const pending = buildPendingReelComment(options, content, clientId);
    // Recorded before the request leaves, so the text is not lost if no answer is ever heard.
    sent.begin(draft, content);
    state.patch({ sending: true });
    add([pending]);
    setCount(count + 1);
    let isRefused = false;
    const reply = await service
      .createFlashReelComment({ flashReelId, clientId, content })
      .catch((error: unknown) => {
        isRefused = isRefusedWrite(error);
        return null;
      });
    sent.end(clientId);
    // A refused write did not arrive, so no read is needed. After any other failure the page is
    // searched for the client id, because the comment may be saved though its reply was lost.
    const page = reply || isRefused ? null : await readPage();
    const comment = reply?.comment ?? page?.comments.find((row) => row.client_id === clientId);
    // Compared by reference, which holds because add and take move the same objects around.
    take((shown) => shown === pending);
    state.patch({ sending: false });
    if (comment) {
      sent.forget(clientId);
      add([comment]);
      // The pending row is already counted. From 3 the count went to 4, and it stays 4 unless the
      // reply states a total, such as 9.
      return setCount(reply?.comments_count ?? count);
    }
    sent.giveBack(clientId, isRefused);
    setCount(count - 1);
    tell('error', failedText);
  }

  // Works with differences, not with a saved copy of the list, so two removals can overlap. From
  // 70, a block of 2 rows and a hiding of 1 give 67; if only the block fails, its 2 return and the
  // count is 69.
  async function removeWhile(
    test: (comment: ShownComment) => boolean,
    command: () => Promise<{ comments_count?: number | null } | void>,
    texts: { done?: string; failed: string },
  ): Promise<void> {
    const removed = take(test);
    if (!removed.length) return;
    setCount(count - removed.length);
    try {
      const reply = await command();
      setCount(reply?.comments_count ?? count);
      if (texts.done) tell('success', texts.done);
    } catch {
      add(removed);
      setCount(count + removed.length);
      tell('error', texts.failed);
    }
  }

  /** Somebody removed it first. Where the Reel itself is out of sight, others may still read it. */
  async function unlessGone(error: unknown): Promise<void> {
    if (!hasStatus(404)(error)) throw error;
    // If this read fails as well, the error reaches removeWhile and the comment comes back. If it
    // succeeds, the removal counts as done.
    await service.listFlashReelComments({ flashReelId, limit: 1 });
  }

  async function report({ id: commentId }: ShownComment): Promise<void> {
    if (reporting.has(commentId)) return;
    reporting.add(commentId);
    const reply = await service.reportFlashReelComment({ commentId }).catch(() => null);
    reporting.delete(commentId);
    if (!reply) tell('error', 'Impossibile inviare la segnalazione.');
    else
      tell('success', reply.already_reported ? 'Commento già segnalato.' : 'Segnalazione inviata.');
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    load,
    send,
    report,
    // Deleting one's own comment and hiding another's are the same service call; the mode chooses
    // only the messages.
    remove: ({ id: commentId }: ShownComment, mode: keyof typeof removalTexts) =>
      removeWhile(
        ({ id }) => id === commentId,
        () => service.deleteFlashReelComment({ commentId }).catch(unlessGone),
        removalTexts[mode],
      ),
    // The command names one comment, but all shown rows of its author leave together, matched by
    // creator_context_key.
    block: ({ id: commentId, creator_context_key: author }: ShownComment) =>
      removeWhile(
        (comment) => comment.creator_context_key === author,
        () => service.blockFlashReelCommentAuthor({ commentId }).then(options.onBlocked),
        { done: 'Autore bloccato.', failed: "Impossibile bloccare l'autore." },
      ),
    // Only load looks at this. A send under way runs to its end, so that its words still return to
    // the draft if it fails.
    dispose() {
      isDisposed = true;
    },
  });
}
export type CommentThreadController = ReturnType<typeof createCommentThread>;

const removalTexts = {
  delete: { failed: 'Impossibile eliminare il commento.' },
  hide: { done: 'Commento nascosto dal Reel.', failed: 'Impossibile nascondere il commento.' },
};

/**
 * Goes through the same conversion as saved rows. The client id is both in the temporary id and
 * the request_id, which keeps it unique per attempt.
 */
function buildPendingReelComment(
  { reelId, writer }: ThreadOptions,
  text: string,
  clientId: string,
): ShownComment {
  const row = { id: `temp-${clientId}`, content_id: reelId, revision: 1, request_id: clientId };
  const created_at = new Date().toISOString();
  return { ...toFlashReelComment({ ...writer, ...row, text, created_at }), local_pending: true };
}

/**
 * Deleting and hiding need can_delete to be exactly true, while reporting and blocking are refused
 * only by an explicit false, so a missing flag allows them.
 */
export function reelCommentPermissions(comment: ShownComment, viewerKey: string) {
  const isOwn = comment.creator_context_key === viewerKey;
  const isSaved = !comment.local_pending;
  return {
    delete: isSaved && isOwn && comment.can_delete === true,
    hide: !isOwn && comment.can_delete === true,
    report: !isOwn && comment.can_report !== false,
    block: !isOwn && comment.can_block !== false,
  };
}
