/*
 * Writes and sends one message: text, at most one file, and whatever it answers or refers to. The
 * text and the prepared file live in a form kept under draftKey, while the attachment controller
 * holds the live state with its preview; changes of the kept file are passed on to the controller.
 * A chosen file goes through attach into both, and submit hands text and file to onSend. The
 * outcome comes back later through the message prop, so nothing is cleared on sending.
 */
import { type KeyboardEvent, type PointerEvent, useEffect, useRef } from 'react';
import { characterCount } from '#core/data/guards.ts';
import { isBlank } from '#core/data/visible.ts';
import { useController } from '#core/hooks/useController.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { useTextLimit } from '#ui/forms/FieldLine.tsx';
import { useFitToText } from '#ui/forms/useFitToText.ts';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { ReplyIcon, SendIcon } from '#ui/icons.ts';
import { withoutAddress } from '../actions/sharedJob.records.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import { maxMessageLength } from '../sync/chatCalls.records.ts';
import type { ChatSendState } from '../sync/sender.controller.ts';
import { type Attachables, AttachMenu } from './AttachMenu.tsx';
import {
  type Attachment,
  type AttachmentState,
  createAttachment,
} from './attachment.controller.ts';
import { fromKeptAttachment, toKeptAttachment } from './attachmentDraft.records.ts';
import { ChatAttachmentPreview } from './ChatAttachmentPreview.tsx';
import { ComposerStrip } from './ComposerStrip.tsx';
import { nothingWritten } from './messageDraft.controller.ts';

interface ChatComposerProps extends Attachables {
  draftKey: string;
  disabled: boolean;
  disabledReason?: string;
  /** A command of the conversation has not ended. */
  locked: boolean;
  /** The last one that was sent. */
  message: ChatSendState;
  /** A post or an announcement goes with the message, which then needs no text. */
  hasReference: boolean;
  replyTo: ChatMessage | null;
  onCancelReply(): void;
  onTyping(text: string): void;
  /** Tells whether the message could be sent, not how that ends. */
  onSend(text: string, file: File | null): boolean;
}

const hasPointer = (kind: 'fine' | 'coarse') => window.matchMedia(`(pointer: ${kind})`).matches;
/**
 * Text comes first; a message left without any is named by its media type, and everything that is
 * not audio becomes Allegato.
 */
const quoteOf = ({ content, media_type }: ChatMessage) =>
  withoutAddress(content) || (media_type === 'audio' ? 'Messaggio audio' : 'Allegato');

/** Nothing above reads the text, so that a keystroke never renders the messages. */
export function ChatComposer(props: ChatComposerProps) {
  const { disabled, locked, message, replyTo, mediaAllowed } = props;
  const { disabledReason = 'Messaggistica non disponibile' } = props;
  const form = useKeptForm(props.draftKey, nothingWritten);
  const { text } = form.values;
  const [held, attachment] = useController<AttachmentState, Attachment>(
    () => createAttachment(fromKeptAttachment(form.values), props.draftKey),
    props.draftKey,
  );
  const field = useRef<HTMLTextAreaElement>(null);
  const typingTimer = useRef<number>(undefined);
  const { onTyping } = useStable({ onTyping: props.onTyping });

  // Null while the file is being prepared and after that failed, so such a draft alone does not
  // count as content.
  const file = held.draft?.file ?? null;
  const isSending = message.status === 'sending';
  const isBusy = held.status === 'preparing' || isSending;
  const hasContent = !isBlank(text) || Boolean(file || props.hasReference);
  const limit = useTextLimit(text, maxMessageLength, characterCount);
  const isReady = !disabled && !locked && !isBusy && !limit.isTooLong;
  // A draft that is already there blocks sending once media is no longer allowed, even with text
  // beside it; it has to be removed first. An error status does not block, so a refused file can
  // be sent again.
  const canSubmit = isReady && hasContent && (mediaAllowed || !held.draft);

  // Puts the caret at the end of the text and leaves the page where it is, as a plain focus may
  // scroll.
  function focusField(): void {
    const area = field.current;
    area?.focus({ preventScroll: true });
    area?.setSelectionRange(area.value.length, area.value.length);
  }

  useFitToText(field, text);
  // The cleanup runs when the composer becomes disabled or unmounts, so no typing report goes out
  // after that.
  useEffect(() => {
    if (!disabled) return () => clearTimeout(typingTimer.current);
  }, [disabled]);
  // Brings in a file restored with the form and drops one that was taken out of it. After attach
  // or detach the controller already holds the same file, or none, and take returns at once; that
  // also leaves the error of a failed preparation on screen.
  useOnChange(form.values.file, () => attachment.take(fromKeptAttachment(form.values)));
  // Only a refused message that carried a file marks the attachment; the draft keeps its file for
  // another try.
  useOnChange(message.status, () => message.status === 'refused' && file && attachment.fail());
  // Waits for the next frame, so that the field is focused after the render that shows the
  // answered message.
  useOnChange(replyTo?.id, () => replyTo && requestAnimationFrame(focusField));

  function change(next: string): void {
    form.change({ text: next });
    clearTimeout(typingTimer.current);
    // Each keystroke restarts the wait, so typing is reported once, with the latest text, after
    // 220 ms of quiet.
    typingTimer.current = window.setTimeout(() => onTyping(next), 220);
  }

  function submit(): void {
    if (!canSubmit) return;
    // A report still waiting would otherwise announce typing after the message has gone.
    clearTimeout(typingTimer.current);
    // Notes which text went out and leaves the field as it is. The note is made only if onSend
    // accepted the message.
    if (props.onSend(text, file)) form.change({ sent: text });
    focusField();
  }

  async function attach(chosen: File): Promise<void> {
    const ready = await attachment.choose(chosen);
    // Undefined means that the file was removed or replaced meanwhile, and the form must not be
    // touched. Null means that preparing failed: it is written as no file, which also removes the
    // one kept before.
    if (ready === undefined) return;
    form.change(toKeptAttachment(ready));
    if (ready) focusField();
  }

  function detach(): void {
    // The controller goes first: this also retires a preparation still under way, whose result
    // would otherwise be written back into the form.
    attachment.drop();
    form.change(toKeptAttachment(null));
  }

  function onKeyDown(event: KeyboardEvent): void {
    // An Enter that confirms a word in an input method must not send, and Shift+Enter stays a line
    // break.
    const isEnter = event.key === 'Enter' && !event.shiftKey && !event.nativeEvent.isComposing;
    // Where the main pointer is a finger, Enter keeps its line break and sending is left to the
    // button.
    if (!isEnter || !hasPointer('fine')) return;
    // Also when submit then refuses, so that Enter adds no line break to a message that cannot go
    // yet.
    event.preventDefault();
    submit();
  }

  /** Left to itself, a phone scrolls the whole page to the field. */
  function onPointerDown(event: PointerEvent): void {
    // Once the field has the focus, a tap keeps its default and can place the caret.
    if (!hasPointer('coarse') || document.activeElement === field.current) return;
    event.preventDefault();
    focusField();
  }

  const placeholder = held.draft ? 'Aggiungi una didascalia' : 'Messaggio';
  return (
    <>
      {replyTo && !disabled && (
        <ComposerStrip
          icon={ReplyIcon}
          title={replyTo.is_mine ? 'Tu' : 'Messaggio'}
          text={quoteOf(replyTo)}
          removeLabel="Annulla risposta"
          disabled={locked}
          onRemove={props.onCancelReply}
        />
      )}
      <ChatAttachmentPreview
        {...held}
        status={file && isSending ? 'uploading' : held.status}
        disabled={disabled || locked}
        onRemove={detach}
      />
      {limit.line}
      <div className="flex items-end gap-2">
        <AttachMenu
          mediaAllowed={mediaAllowed}
          onPickPost={props.onPickPost}
          onPickJob={props.onPickJob}
          disabled={disabled || locked}
          busy={isBusy}
          onFile={attach}
        />
        <textarea
          ref={field}
          rows={1}
          aria-label="Messaggio"
          data-chat-composer-input="true"
          {...limit.control}
          placeholder={disabled ? disabledReason : placeholder}
          value={text}
          // What was being written as the connection ended can still be copied.
          disabled={disabled && text === ''}
          // A disabled field would lose the focus, and the keyboard would close after every message.
          readOnly={disabled || (locked && !isSending)}
          className="field-sizing-content max-h-32 min-w-0 grow resize-none rounded-xl bg-sunken px-4 py-2.5 text-base outline-offset-0 disabled:opacity-60"
          onChange={({ target }) => change(target.value)}
          onKeyDown={onKeyDown}
          onPointerDown={onPointerDown}
        />
        <IconButton
          icon={SendIcon}
          label="Invia messaggio"
          variant="filled"
          busy={isBusy}
          disabled={!canSubmit}
          onPointerDown={(event) => canSubmit && event.preventDefault()}
          onClick={submit}
        />
      </div>
    </>
  );
}
