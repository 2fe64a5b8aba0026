/*
 * Shows the form for a comment or an answer, or a short note to whoever may not author posts. The
 * draft is kept by `useCommentDraft` under a key made of the acting scope and the post; attaching
 * an image and dropping the answer go through its `write`. `send` hands the draft to `onSend` and
 * clears it once that answers true. A comment that turns out to have arrived, as `hasArrived`
 * tells, clears the draft too.
 */
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { isBlank } from '#core/data/visible.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { postScopeKey } from '#core/identity/actingScope.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { maxCommentLength } from '#features/posts/adapter/comments.records.ts';
import {
  checkCommentImage,
  createPostMediaDraft,
} from '#features/posts/adapter/postCommands.records.ts';
import { usePostServices } from '#features/posts/services/PostServicesContext.tsx';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { useTextLimit } from '#ui/forms/FieldLine.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { canAuthorPosts } from '../drafts/postDraft.records.ts';
import type { CommentDraft } from './commentDrafts.controller.ts';
import { refusedImageText } from './comments.records.ts';
import {
  CommentAttachmentPreview,
  CommentComposerLayout,
  CommentImageAttachButton,
  CommentSendButton,
} from './composerPieces.tsx';
import { useCommentDraft } from './useCommentDraft.ts';
import { useCommentMentions } from './useCommentMentions.tsx';
import type { DiscussionProps } from './useComments.ts';

interface CommentComposerProps
  extends Pick<DiscussionProps, 'post' | 'scope'>,
    Partial<Pick<DiscussionProps, 'workflow'>> {
  presentation: 'sheet' | 'inline' | 'profile';
  isGone(commentId: string): boolean;
  hasArrived(clientId: string): boolean;
  /** Answers whether the comment was written. */
  onSend(draft: CommentDraft): Promise<boolean>;
  /** What became of the last one, with a way to send the same again. */
  renderNotice?(sendAgain: () => void): ReactNode;
  /** Nothing can be changed before another command has ended. */
  isLocked?: boolean;
  /**
   * True unless given. False blocks sending alone, while the text can still be edited; `isLocked`
   * makes the field read-only as well.
   */
  canSend?: boolean;
}

interface Wording {
  label: string;
  placeholder: string;
  answerPlaceholder(name: string): string;
  /** What is being answered, where the name does not say it. */
  answered?: string;
  cancelAnswer: string;
}

/**
 * `sheet` and `inline` differ in nothing but the placeholder. Neither has `answered`, so the form
 * names the person there, while the profile's wording leaves the name out.
 */
const onPost = {
  label: 'Scrivi un commento',
  answerPlaceholder: (name: string) => `Rispondi a ${name}...`,
  cancelAnswer: 'Annulla',
};
const wordings: Record<CommentComposerProps['presentation'], Wording> = {
  sheet: { ...onPost, placeholder: 'Partecipa alla conversazione...' },
  inline: { ...onPost, placeholder: 'Scrivi un commento…' },
  profile: {
    label: 'Testo del commento',
    placeholder: 'Partecipa alla conversazione…',
    answerPlaceholder: () => 'Scrivi una risposta…',
    answered: 'Risposta a un commento',
    cancelAnswer: 'Annulla risposta',
  },
};

export function CommentComposer(props: CommentComposerProps) {
  const { activeContext } = useUserContext();
  // The check stands in a component of its own, so the draft and its hooks are set up only for
  // whoever may write, and no hook is called conditionally.
  if (canAuthorPosts(activeContext)) return <OpenComposer {...props} />;
  return <Note className="w-full">Accesso in sola lettura.</Note>;
}

function OpenComposer(props: CommentComposerProps) {
  const { post, scope, workflow, presentation, isLocked = false, canSend = true } = props;
  const { activeContext: author } = useUserContext();
  const writing = useCommentDraft(postScopeKey(scope, post.id));
  const { draft, write } = writing;
  const { text, image } = draft;
  // An answered comment that is gone is left out here, not in the stored draft: the form and
  // `send` then go on as for a comment on the post itself.
  const replyTo = draft.replyTo && props.isGone(draft.replyTo.id) ? null : draft.replyTo;
  const wording = wordings[presentation];
  const services = usePostServices();
  // Nobody can be mentioned on a profile.
  const service = workflow && services?.mentionService;
  const mentions = useCommentMentions(writing, { service, workflow, scope });
  const [sending, setSending] = useState(false);
  // An image without text is enough to send; blank text without an image is not.
  const isEmpty = isBlank(text) && !image;
  const limit = useTextLimit(text, maxCommentLength, characterCount);
  const { isTooLong } = limit;
  const isInline = presentation === 'inline';
  // Makes the field read-only and disables the buttons that change the draft, so that it stays as
  // it was handed to `onSend`.
  const isHeld = sending || isLocked;

  // A blank draft has an empty `clientId`, which is not looked up. During a send its own answer
  // decides. Afterwards this catches a comment that was written although `onSend` answered false:
  // once it is found under the draft's `clientId`, the text need not be sent again.
  const isOver = !sending && draft.clientId !== '' && props.hasArrived(draft.clientId);
  // An effect event sees the draft of the latest render, so the effect can depend on `isOver`
  // alone and does not run again for other changes to the draft.
  const finish = useEffectEvent(() => writing.clear(draft));
  useEffect(() => {
    if (isOver) finish();
  }, [isOver]);

  const field = useRef<HTMLTextAreaElement>(null);
  useOnChange(replyTo, () => {
    // Dropping the answer leaves the focus where it is. When one is chosen, the focus itself must
    // not scroll; the inline form, which stands above the list, is then brought to the middle on
    // purpose.
    if (!replyTo) return;
    field.current?.focus({ preventScroll: true });
    if (isInline) field.current?.scrollIntoView({ block: 'center' });
  });

  async function send(): Promise<void> {
    // The layout's `onSend` and the notice's retry also end here, so these conditions cannot be
    // left to the disabled button.
    if (sending || isEmpty || isTooLong || !canSend) return;
    setSending(true);
    // `replyTo` takes the place of the draft's own, so an answer to a comment known to be gone is
    // sent without it. `clear` gets the draft as it was when sending began. If the answer is
    // false, nothing is cleared and the text remains for another try.
    if (await props.onSend({ ...draft, replyTo })) writing.clear(draft);
    setSending(false);
  }

  function attach(file: File): void {
    try {
      // A refused file throws before `write` is reached, so an image that was attached earlier
      // stays in the draft.
      write({ image: createPostMediaDraft(checkCommentImage(file)) });
    } catch {
      toast.error(refusedImageText);
    }
  }

  const name = author.displayName ?? '';
  // The notice is hidden during a send. Its retry runs the ordinary `send`, with the draft as it
  // stands at that moment.
  return (
    <div className="flex w-full min-w-0 flex-col gap-2 *:border-t-0">
      {!isInline && mentions.list}
      {!sending && props.renderNotice?.(() => void send())}
      <CommentComposerLayout
        onSend={() => void send()}
        avatar={
          isInline && <AvatarImage identity={author} src={author.imageUrl} name={name} size={32} />
        }
        attachmentPreview={
          image && (
            <CommentAttachmentPreview
              file={image.file}
              disabled={isHeld}
              onRemove={() => write({ image: null })}
            />
          )
        }
        reply={
          replyTo && (
            <>
              {wording.answered ?? (
                <span className="min-w-0 truncate">
                  Rispondi a <b className="font-semibold text-text">{replyTo.name}</b>
                </span>
              )}
              <Pressable
                className="ql-press ql-reach font-semibold text-accent"
                disabled={isHeld}
                onClick={() => write({ replyTo: null })}
              >
                {wording.cancelAnswer}
              </Pressable>
            </>
          )
        }
        limit={limit}
        input={{
          ...mentions.input,
          ref: field,
          'aria-label': wording.label,
          placeholder: replyTo ? wording.answerPlaceholder(replyTo.name) : wording.placeholder,
          value: text,
          readOnly: isHeld,
        }}
        attachment={
          <CommentImageAttachButton
            disabled={isHeld}
            uploading={sending && image !== null}
            onSelect={attach}
          />
        }
        actions={
          <CommentSendButton
            disabled={isEmpty || isTooLong || (!sending && (isLocked || !canSend))}
            busy={sending}
          />
        }
      />
      {isInline && mentions.list}
    </div>
  );
}
