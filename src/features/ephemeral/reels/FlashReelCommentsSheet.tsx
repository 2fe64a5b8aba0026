/*
 * Shows the comments of one Reel in a sheet, with a field for writing a new one. A thread
 * controller holds the phase, the rows and the sending state; the sheet loads it once mounted,
 * renders what it reports and passes the user's actions back to it. The text being written lives
 * in a separate draft hook, tied to the thread by a shared key. Each row asks which actions the
 * acting profile may take and calls the same controller, with a question first for hiding and
 * blocking.
 */
import { type KeyboardEvent, use, useEffect, useRef } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { isBlank } from '#core/data/visible.ts';
import { formatDate, parseInstant } from '#core/display/format.ts';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import { UserContext } from '#core/identity/userContext.ts';
import {
  CommentComposerLayout,
  CommentSendButton,
} from '#features/composer/comments/composerPieces.tsx';
import { useCommentDraft } from '#features/composer/comments/useCommentDraft.ts';
import { actingName } from '#features/posts/home/home.records.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { BlockIcon, CommentIcon, DeleteIcon, HideIcon, MoreIcon, ReportIcon } from '#ui/icons.ts';
import { useTextLimit } from '#ui/forms/FieldLine.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Menu, MenuItem } from '#ui/overlays/Menu.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { blockQuestion } from '../lists/blockQuestion.records.ts';
import { useRereadAfterBlock } from '../lists/useRereadAfterBlock.ts';
import type { FlashReelRecord } from '../runtime/ephemeralRuntime.records.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import {
  type CommentThread,
  type CommentThreadController,
  createCommentThread,
  longestComment,
  reelCommentPermissions,
  type ShownComment,
} from './commentThread.controller.ts';

interface FlashReelCommentsSheetProps {
  reel: FlashReelRecord;
  /**
   * Handed on to the thread controller; the sheet itself never calls it.
   */
  onCountChange(count: number): void;
  onClose(): void;
}

export function FlashReelCommentsSheet({ reel, onClose, ...props }: FlashReelCommentsSheetProps) {
  const { reelUiService, binding, lifetimeKey, canCreate } = useContentRuntime();
  const { context_type, context_id } = binding.scope;
  const contexts = use(UserContext);
  // These go into the controller's factory, which is not run again for each render, so they must
  // not be tied to the callbacks of the first one.
  const { onCountChange, onBlocked } = useStable({
    onCountChange: props.onCountChange,
    onBlocked: useRereadAfterBlock(),
  });
  // Falsy while there is no user context; the thread then gets a writer without author details.
  const author = contexts && {
    context_type,
    context_id,
    name: actingName(contexts),
    avatar_asset_id: contexts.activeContext.avatar_asset_id,
  };
  // Account, acting context and Reel together, so that switching profile or Reel does not bring up
  // a text begun elsewhere. The draft hook and the thread must receive the same key, because
  // `send` passes no text along.
  const draftKey = `${contextScopeKey(binding.accountId, binding.scope)} ${reel.id}`;
  const { draft, write } = useCommentDraft(draftKey);
  // The second argument names the life of the controller: a different `lifetimeKey` or Reel asks
  // for a new thread. Values that the factory captures but the key leaves out do not by themselves
  // ask for one.
  const [{ phase, reading, comments, sending }, thread] = useController<
    CommentThread,
    CommentThreadController
  >(
    () =>
      createCommentThread({
        service: reelUiService,
        reelId: reel.id,
        draftKey,
        count: reel.comments_count ?? 0,
        writer: { context_type, context_id, author },
        onCountChange,
        onBlocked,
        // `kind` is the name of the `toast` method to call, so the thread can only use kinds that
        // exist there.
        tell: (kind, text) => toast[kind](text),
      }),
    `${lifetimeKey} ${reel.id}`,
  );
  // `void` makes the effect return undefined; React would otherwise take the promise for a cleanup
  // function. A new thread loads again.
  useEffect(() => void thread.load(), [thread]);

  // Measured with `characterCount` and not with the string's `length`, against the limit that
  // comes from the thread's own module.
  const limit = useTextLimit(draft.text, longestComment, characterCount);
  const field = useRef<HTMLTextAreaElement>(null);
  const list = useRef<HTMLUListElement>(null);
  // Runs when `sending` changes and acts when it turns on, bringing the last row into view.
  // `nearest` moves the list no further than needed, and the optional calls cover an empty list
  // and environments without `scrollIntoView`.
  useEffect(() => {
    if (sending) list.current?.lastElementChild?.scrollIntoView?.({ block: 'nearest' });
  }, [sending]);

  // Focus returns to the field before sending, so that after a click on the button the user can go
  // on typing.
  function send(): void {
    field.current?.focus();
    void thread.send();
  }

  function sendOnEnter(event: KeyboardEvent): void {
    // Shift+Enter stays a line break. During IME composition Enter confirms the candidate, and
    // sending then would cut a word short.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    // Without this the textarea would also add a line break to the draft.
    event.preventDefault();
    send();
  }

  // Without the right to create, a note takes the place of the composer. The send button is
  // disabled for a blank or too long text, but not while sending, when `busy` marks it instead.
  // Enter does not pass through the button, so this check does not cover it.
  const footer = canCreate ? (
    <CommentComposerLayout
      onSend={send}
      limit={limit}
      input={{
        ref: field,
        'aria-label': 'Commento',
        placeholder: 'Scrivi un commento...',
        value: draft.text,
        onChange: ({ target }) => write({ text: target.value }),
        onKeyDown: sendOnEnter,
      }}
      actions={
        <CommentSendButton
          disabled={!sending && (isBlank(draft.text) || limit.isTooLong)}
          busy={sending}
        />
      }
    />
  ) : (
    <Note className="w-full">Accesso in sola lettura.</Note>
  );
  return (
    <Sheet
      editor
      height={72}
      title="Commenti"
      description="Risposte professionali al Reel"
      footer={footer}
      onClose={onClose}
    >
      {phase === 'loading' && <Loading />}
      {phase === 'failed' && (
        <ErrorBox busy={reading} onRetry={() => void thread.load()}>
          Impossibile caricare i commenti.
        </ErrorBox>
      )}
      {phase === 'ready' && !comments.length && (
        <Empty icon={CommentIcon} title="Nessun commento ancora" text="Apri tu la conversazione." />
      )}
      <ul ref={list}>
        {comments.map((comment) => (
          <CommentRow
            key={comment.id}
            comment={comment}
            viewerKey={`${context_type}:${context_id}`}
            thread={thread}
          />
        ))}
      </ul>
    </Sheet>
  );
}

/**
 * A date that cannot be parsed reads `ora`; otherwise the label joins day and month with the time.
 */
const reelCommentDateLabel = (date: string) =>
  parseInstant(date) ? `${formatDate(date, 'dayMonth')}, ${formatDate(date, 'time')}` : 'ora';

interface CommentRowProps {
  comment: ShownComment;
  /**
   * The acting context as `type:id`, from which `reelCommentPermissions` works out the actions of
   * the row.
   */
  viewerKey: string;
  thread: CommentThreadController;
}

function CommentRow({ comment, viewerKey, thread }: CommentRowProps) {
  const name = comment.creator_display_name || 'Profilo';
  // The menu appears only if at least one of these permissions is exactly `true`, so a row without
  // actions gets no empty menu.
  const may = reelCommentPermissions(comment, viewerKey);
  // Asks first, since the text tells the user that this cannot be undone. Deleting and reporting
  // go straight to the thread from their menu items.
  async function hide(): Promise<void> {
    const question = {
      title: `Nascondere il commento di ${name}?`,
      text: 'Sparisce dal Reel per tutti, e non potrai farlo tornare.',
      confirm: 'Nascondi',
      tone: 'red',
    } as const;
    if (await confirm(question)) await thread.remove(comment, 'hide');
  }
  // Uses the question shared with the activity lists; nothing happens unless the user agrees.
  async function block(): Promise<void> {
    if (await confirm(blockQuestion)) await thread.block(comment);
  }
  return (
    <li className={cx('flex items-start gap-3 py-2', comment.local_pending && 'opacity-60')}>
      <AvatarImage
        identity={comment.author}
        src={comment.author?.avatar_url}
        name={name}
        size={36}
      />
      <div className="min-w-0 grow">
        <p className="flex items-baseline gap-2">
          <span className="truncate font-semibold">{name}</span>
          <span className="shrink-0 text-xs text-muted">
            {reelCommentDateLabel(comment.created_date)}
          </span>
        </p>
        <p className="wrap-anywhere whitespace-pre-line">{comment.content}</p>
      </div>
      {Object.values(may).includes(true) && (
        <Menu
          trigger={
            <IconButton icon={MoreIcon} label="Azioni commento" className="-mr-2.5 text-muted" />
          }
        >
          {may.delete && (
            <MenuItem
              icon={DeleteIcon}
              tone="red"
              onSelect={() => thread.remove(comment, 'delete')}
            >
              Elimina
            </MenuItem>
          )}
          {may.hide && (
            <MenuItem icon={HideIcon} onSelect={() => void hide()}>
              Nascondi
            </MenuItem>
          )}
          {may.report && (
            <MenuItem icon={ReportIcon} onSelect={() => thread.report(comment)}>
              Segnala
            </MenuItem>
          )}
          {may.block && (
            <MenuItem icon={BlockIcon} onSelect={() => void block()}>
              Blocca autore
            </MenuItem>
          )}
        </Menu>
      )}
    </li>
  );
}
