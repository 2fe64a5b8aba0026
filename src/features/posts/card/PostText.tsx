import type { ReactNode } from 'react';
import { offerRest } from '#core/page/offerRest.ts';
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
