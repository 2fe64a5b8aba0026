/*
 * Renders the text of a message and the line of marks and time beside it. Text that looks like
 * Markdown is handed to a renderer loaded on demand; until that has arrived, and during a search,
 * it is shown plain with the found pieces marked.
 */
import type { ReactNode } from 'react';
import { splitAtFound } from '#core/data/plain.ts';
import { formatDate } from '#core/display/format.ts';
import { createLazyPart } from '#core/page/lazyPart.ts';
import { CheckIcon, DeliveredIcon, ErrorIcon, PinIcon, StarIcon, TimeIcon } from '#ui/icons.ts';
import { type ChatMessage, chatTimestampDate } from '../sync/chat.records.ts';

/** Signs alone, such as "***" or "#", would leave an empty bubble. */
const isMarkdownText = (text: string) => /[`*_#>[\]]/.test(text) && /[a-z\d]|[^ -~\s]/i.test(text);

const useMarkdown = createLazyPart(() => import('./MessageMarkdown.tsx'));

/**
 * Pieces at odd indexes are the found ones: for "Ciao Anna" and the term "Anna", index 0 holds
 * "Ciao " and index 1 the marked "Anna".
 */
function HighlightedText({ text, searchTerm }: { text: string; searchTerm: string }) {
  return splitAtFound(text, searchTerm).map((piece, index) =>
    // oxlint-disable-next-line react/no-array-index-key
    index % 2 === 1 ? <mark key={index}>{piece}</mark> : piece,
  );
}

interface MessageTextProps {
  text: string;
  searchTerm: string;
  meta: ReactNode;
}

export function MessageText({ text, searchTerm, meta }: MessageTextProps) {
  // A search term switches Markdown off, since only the plain path can mark what was found. A term
  // of spaces does not count.
  const isMarkdown = !searchTerm.trim() && isMarkdownText(text);
  // Called at each render, as a hook must be; the flag tells whether the part is needed. It gives
  // null until loaded.
  const markdown = useMarkdown(isMarkdown);
  const isRendered = isMarkdown && markdown !== null;
  return (
    <div className="ql-chat-text">
      {isRendered ? (
        <markdown.MessageMarkdown text={text} />
      ) : (
        <HighlightedText text={text} searchTerm={searchTerm} />
      )}
      {meta}
    </div>
  );
}

/**
 * Needs an entry for each status a message can have, since MessageMeta takes the pair apart
 * without a check.
 */
const deliveryMarks = {
  error: [ErrorIcon, 'Non inviato'],
  sending: [TimeIcon, 'In invio'],
  sent: [CheckIcon, 'Inviato'],
  delivered: [DeliveredIcon, 'Consegnato'],
  read: [DeliveredIcon, 'Letto'],
} as const;

interface MessageMetaProps {
  message: ChatMessage;
  isMine: boolean;
  isPinned?: boolean | undefined;
  isImportant?: boolean | undefined;
}

export function MessageMeta({ message, isMine, isPinned, isImportant }: MessageMetaProps) {
  const date = chatTimestampDate(message.created_date);
  // A message without a status counts as sent. The mark is drawn for own messages only.
  const status = message.status ?? 'sent';
  const [Mark, label] = deliveryMarks[status];
  return (
    <span className="ql-chat-meta">
      {isPinned && <PinIcon role="img" aria-label="Fissato" />}
      {isImportant && <StarIcon role="img" aria-label="Importante" />}
      {date && <time dateTime={date.toISOString()}>{formatDate(date, 'time')}</time>}
      {isMine && <Mark role="img" aria-label={label} data-status={status} />}
    </span>
  );
}
