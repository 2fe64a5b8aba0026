import {
  type KeyboardEvent,
  type PointerEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { isBlank } from '#core/data/visible.ts';
import { useController } from '#core/hooks/useController.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { ReplyIcon, SendIcon } from '#ui/icons.ts';
import { withoutAddress } from '../actions/sharedJob.records.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import { maxMessageLength } from '../sync/chatCalls.records.ts';
import { type Attachables, AttachMenu } from './AttachMenu.tsx';
import {
  type Attachment,
  type AttachmentState,
  createAttachment,
} from './attachment.controller.ts';
import { ChatAttachmentPreview } from './ChatAttachmentPreview.tsx';
import { ComposerStrip } from './ComposerStrip.tsx';

interface ChatComposerProps extends Attachables {
  disabled: boolean;
  disabledReason?: string;
  /** A command of the conversation has not ended. */
  locked: boolean;
  isSending: boolean;
  /** A post or an announcement goes with the message, which then needs no text. */
  hasReference: boolean;
  /** Rises with every confirmed message. */
  confirmationKey: number;
  replyTo: ChatMessage | null;
  onCancelReply(): void;
  onTyping(text: string): void;
  /** True once confirmed; never rejects. */
  onSend(text: string, file: File | null): Promise<boolean>;
}

const hasPointer = (kind: 'fine' | 'coarse') => window.matchMedia(`(pointer: ${kind})`).matches;
const quoteOf = ({ content, media_type }: ChatMessage) =>
  withoutAddress(content) || (media_type === 'audio' ? 'Messaggio audio' : 'Allegato');

/** The text lives here and nowhere above, so that a keystroke never renders the messages. */
export function ChatComposer(props: ChatComposerProps) {
  const { disabled, locked, isSending, replyTo, mediaAllowed } = props;
  const { disabledReason = 'Messaggistica non disponibile' } = props;
  const [text, setText] = useState('');
  const [held, attachment] = useController<AttachmentState, Attachment>(createAttachment, '');
  const field = useRef<HTMLTextAreaElement>(null);
  const submitted = useRef('');
  const typingTimer = useRef<number>(undefined);
  const { onTyping } = useStable({ onTyping: props.onTyping });

  const file = held.draft?.file ?? null;
  const isBusy = held.status === 'preparing' || held.status === 'uploading' || isSending;
  const hasContent = !isBlank(text) || Boolean(file || props.hasReference);
  const canSubmit = !disabled && !locked && !isBusy && hasContent && (mediaAllowed || !held.draft);

  function focusField(): void {
    const area = field.current;
    area?.focus({ preventScroll: true });
    area?.setSelectionRange(area.value.length, area.value.length);
  }

  useLayoutEffect(() => {
    const area = field.current!;
    area.style.height = '';
    if (text) area.style.height = `${Math.min(area.scrollHeight, 128)}px`;
  }, [text]);
  useEffect(() => {
    if (!disabled) return () => clearTimeout(typingTimer.current);
  }, [disabled]);
  useOnChange(props.confirmationKey, () => {
    attachment.drop();
    // What was typed while the message was on its way is the beginning of the next.
    const sent = submitted.current;
    setText((now) => (now.startsWith(sent) ? now.slice(sent.length).trimStart() : now));
  });
  useOnChange(replyTo?.id, () => replyTo && requestAnimationFrame(focusField));

  function change(next: string): void {
    setText(next);
    clearTimeout(typingTimer.current);
    typingTimer.current = window.setTimeout(() => onTyping(next), 220);
  }

  function submit(): void {
    if (!canSubmit) return;
    clearTimeout(typingTimer.current);
    submitted.current = text;
    const send = () => props.onSend(text, file);
    void (file ? attachment.upload(send) : send());
    focusField();
  }

  function onKeyDown(event: KeyboardEvent): void {
    const isEnter = event.key === 'Enter' && !event.shiftKey && !event.nativeEvent.isComposing;
    if (!isEnter || !hasPointer('fine')) return;
    event.preventDefault();
    submit();
  }

  /** Left to itself, a phone scrolls the whole page to the field. */
  function onPointerDown(event: PointerEvent): void {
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
        // A held message is sent again by its own button, not by "Invia" as the file's error says.
        error={locked && file ? null : held.error}
        disabled={disabled || locked}
        onRemove={attachment.drop}
      />
      <div className="flex items-end gap-2">
        <AttachMenu
          mediaAllowed={mediaAllowed}
          onPickPost={props.onPickPost}
          onPickJob={props.onPickJob}
          disabled={disabled || locked}
          busy={isBusy}
          onFile={async (chosen) => (await attachment.choose(chosen)) && focusField()}
        />
        <textarea
          ref={field}
          rows={1}
          aria-label="Messaggio"
          data-chat-composer-input="true"
          maxLength={maxMessageLength}
          placeholder={disabled ? disabledReason : placeholder}
          value={text}
          disabled={disabled}
          // A disabled field would lose the focus, and the keyboard would close after every message.
          readOnly={locked && !isSending}
          className="min-w-0 grow resize-none rounded-xl bg-sunken px-4 py-2.5 text-base outline-offset-0 disabled:opacity-60"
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
