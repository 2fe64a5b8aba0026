import type { ReactNode } from 'react';
import type { PostRecord } from '../adapter/post.records.ts';
import { MentionLinkedText } from './pieces.tsx';

interface PostTextPreviewProps {
  children: ReactNode;
  /** Opens the whole post. Without it the text is never cut. */
  onOpen?: () => void;
  collapsed?: boolean;
  disabled?: boolean;
  mentions?: PostRecord['mentions'];
  onMentionOpen?: (href: string) => void;
}

/**
 * Shows the button after a text that is cut, also when the text grows with its font or its column. The
 * observer tells before the card is painted; to measure at once would lay the page out for every card.
 */
function offerRest(text: HTMLElement | null) {
  if (!text) return;
  const box = text.parentElement!;
  const measure = () => {
    // A parked page has no layout. Without its buttons it would come back shorter, and then jump.
    if (!text.offsetHeight) return;
    box.nextElementSibling?.toggleAttribute('hidden', text.offsetHeight <= box.clientHeight + 1);
  };
  if (typeof ResizeObserver === 'undefined') return measure();
  const observer = new ResizeObserver(measure);
  observer.observe(text);
  return () => observer.disconnect();
}

/** What a post says. In a list it ends after four lines, and "Altro" leads to the rest. */
export function PostTextPreview(props: PostTextPreviewProps) {
  const { children: text, onOpen, collapsed = true, disabled, mentions, onMentionOpen } = props;
  if (typeof text !== 'string' || !text) return null;
  const isCut = collapsed && onOpen !== undefined;
  return (
    <>
      <div className="ql-post-text" data-collapsed={isCut}>
        <p ref={isCut ? offerRest : undefined}>
          <MentionLinkedText content={text} mentions={mentions} onMentionOpen={onMentionOpen} />
        </p>
      </div>
      {isCut && (
        <button
          type="button"
          hidden
          data-interactive
          aria-label="Leggi il post completo"
          disabled={disabled}
          className="ql-post-text-more relative -my-3 self-start"
          onClick={(event) => {
            event.stopPropagation();
            onOpen();
          }}
        >
          Altro
        </button>
      )}
    </>
  );
}
