/*
 * Draws one message with its avatar, quote, shared cards, attachment, text and side buttons. What
 * differs per message comes in as props, while identities, services and handlers come from the
 * surroundings context. Gestures and buttons share the same two functions, one opening the menu
 * and one starting a reply. The exported component is memoised on its props, but a change of the
 * context still renders each bubble, so the context value has to stay stable.
 */
import { memo, use, useState } from 'react';
import { IdentityAvatar } from '#storage/images/IdentityAvatar.tsx';
import { BusyIcon, MoreIcon, ReplyIcon, ReportIcon } from '#ui/icons.ts';
import {
  parseSharedJobLink,
  withoutAddress,
  withoutJobLink,
} from '../actions/sharedJob.records.ts';
import { PrivateChatAttachment } from '../composer/PrivateChatAttachment.tsx';
import { type ChatMessage, isMessageMine, isSameRecord } from '../sync/chat.records.ts';
import { MessageReferences } from './MessageReferences.tsx';
import { MessageSurroundingsContext } from './MessageSurroundings.tsx';
import { MessageMeta, MessageText } from './MessageText.tsx';
import { useMessageActionTarget, useSwipeToReply } from './useMessageGestures.ts';

interface MessageBubbleProps {
  message: ChatMessage;
  /**
   * The place in a run of messages. A message without these flags counts as a group of its own,
   * and the avatar is drawn beside the last of a group.
   */
  isFirstInGroup?: boolean;
  isLastInGroup?: boolean;
  isPinned?: boolean | undefined;
  isImportant?: boolean | undefined;
  searchTerm?: string;
  /** Leads to the message that another one answers. */
  onQuoted?: (message: ChatMessage) => Promise<void>;
}

function Bubble(props: MessageBubbleProps) {
  const { message, isFirstInGroup = true, isLastInGroup = true, searchTerm = '' } = props;
  // There is no fallback: a bubble must be rendered inside the provider, or the next line throws
  // on null.
  const around = use(MessageSurroundingsContext)!;
  const { live, privateMedia } = around;
  const { media_asset_id: assetId, media_type: mediaType, shared_post_id: postId } = message;
  // Decides side, avatar and delivery mark. The report button asks instead for is_mine to be
  // exactly false, so a message that does not say whose it is cannot be reported.
  const isMine = isMessageMine(message, privateMedia.chat);
  // Either sign is enough. A reply whose original text is missing still gets its quote, with a
  // text saying that the original is not available.
  const isReply = Boolean(message.has_reply || message.reply_to_content);
  // Gives the bubble its retry button. onRetry is not told which message was pressed, as it
  // concerns all that is still unsent.
  const hasFailed = isMine && message.status === 'error';
  // Without a service there is no card to show, so the link is not parsed and stays in the text.
  // With a job the card takes its place and the link is cut from the text.
  const job = around.jobService ? parseSharedJobLink(message.content) : null;

  const openMenu = () => around.onMenu(message);
  // The check stands here because the swipe calls this too; hiding the reply button for an
  // optimistic message would not stop a swipe.
  const reply = () => !message.optimistic && around.onReply(message);
  // These handlers go on the whole row, those of the swipe on the bubble alone. When the
  // conversation is not live no opener is passed, just as the menu button is not drawn.
  const target = useMessageActionTarget(live ? openMenu : undefined);
  const swipe = useSwipeToReply(reply);

  return (
    <div
      {...target}
      data-message-id={message.id}
      data-own={isMine}
      data-first={isFirstInGroup}
      data-last={isLastInGroup}
      className="ql-chat-message ql-chat-pressable"
    >
      <span aria-hidden className="flex w-7 shrink-0">
        {isLastInGroup && (
          <IdentityAvatar identity={isMine ? around.me : around.other} size={28} isOnline={false} />
        )}
      </span>
      <div
        {...swipe}
        data-bubble
        data-reply={isReply}
        data-failed={hasFailed}
        className="ql-chat-bubble touch-pan-y"
      >
        <span className="sr-only">{isMine ? 'Tu' : around.other.name || 'Utente'}: </span>
        {isReply && <ReplyQuote message={message} onOpen={props.onQuoted} />}
        {(postId || job) && <MessageReferences postId={postId} job={job} />}
        {assetId && mediaType && (
          <PrivateChatAttachment key={assetId} {...privateMedia} {...{ assetId, mediaType }} />
        )}
        <MessageText
          text={job ? withoutJobLink(message.content) : message.content}
          searchTerm={searchTerm}
          meta={<MessageMeta {...props} isMine={isMine} />}
        />
        {hasFailed && (
          <button type="button" className="ql-reach text-xs font-semibold" onClick={around.onRetry}>
            Non inviato · Riprova
          </button>
        )}
      </div>
      <div className="ql-chat-aside">
        {message.is_mine === false && !around.isReadOnly && (
          <button
            type="button"
            aria-label="Segnala messaggio"
            title="Segnala messaggio"
            disabled={!live}
            onClick={() => around.onReport(message.id)}
          >
            <ReportIcon />
          </button>
        )}
        {around.canReply && !message.optimistic && (
          <button type="button" data-hover aria-label="Rispondi" title="Rispondi" onClick={reply}>
            <ReplyIcon />
          </button>
        )}
        {live && (
          <button type="button" data-hover aria-label="Azioni messaggio" onClick={openMenu}>
            <MoreIcon />
          </button>
        )}
      </div>
    </div>
  );
}

/** Every re-read brings new objects: only a message that says something else is rendered again. */
export const MessageBubble = memo(Bubble, isSameRecord);

interface ReplyQuoteProps {
  message: ChatMessage;
  onOpen: MessageBubbleProps['onQuoted'];
}

/**
 * Leads to the quoted message. Without onOpen the quote is still readable, but its button is
 * disabled.
 */
function ReplyQuote({ message, onOpen }: ReplyQuoteProps) {
  // Kept per quote, so the spinner turns only in the one that was pressed.
  const [isOpening, setOpening] = useState(false);
  async function open(): Promise<void> {
    setOpening(true);
    // The original may have to be fetched first, so the quote stays marked as busy until the
    // promise resolves.
    await onOpen?.(message);
    setOpening(false);
  }
  return (
    <button
      type="button"
      className="ql-chat-quote"
      aria-busy={isOpening}
      disabled={!onOpen}
      onClick={() => void open()}
    >
      <span className="flex items-center justify-between gap-2 font-semibold">
        <span className="truncate">{message.reply_to_sender}</span>
        {isOpening && <BusyIcon className="size-3.5 shrink-0 animate-spin" />}
      </span>
      <span className="line-clamp-2">
        {withoutAddress(message.reply_to_content || 'Messaggio originale non disponibile')}
      </span>
    </button>
  );
}
