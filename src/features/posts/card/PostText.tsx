import { type ReactNode, useState } from 'react';
import { offerRest } from '#core/page/offerRest.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { MentionLinkedText } from './pieces.tsx';

interface PostTextPreviewProps {
  children: ReactNode;
  /** Opens the whole post. Where nothing does, as on a profile that somebody visits, the text unfolds. */
  onOpen?: () => void;
  collapsed?: boolean;
  disabled?: boolean;
  mentions?: PostRecord['mentions'];
  onMentionOpen?: (href: string) => void;
}

/** What a post says. In a list it ends after four lines, and "Altro" leads to the rest. */
export function PostTextPreview(props: PostTextPreviewProps) {
  const { children: text, onOpen, collapsed = true, disabled, mentions, onMentionOpen } = props;
  const [isUnfolded, setUnfolded] = useState(false);
  if (typeof text !== 'string' || !text) return null;
  const isCut = collapsed && !isUnfolded;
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
            if (onOpen) onOpen();
            else setUnfolded(true);
          }}
        >
          Altro
        </button>
      )}
    </>
  );
}
