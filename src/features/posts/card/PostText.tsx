import { type ReactNode, useCallback, useState } from 'react';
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

/** Measured before the first paint, and again when the text grows: with its font, or its column. */
function useOverflow() {
  const [overflows, setOverflows] = useState(false);
  const watch = useCallback((text: HTMLElement | null) => {
    if (!text) return;
    const measure = () =>
      setOverflows(text.offsetHeight > (text.parentElement?.clientHeight ?? 0) + 1);
    measure();
    if (typeof ResizeObserver === 'undefined') return;
    const observer = new ResizeObserver(measure);
    observer.observe(text);
    return () => observer.disconnect();
  }, []);
  return [overflows, watch] as const;
}

/** What a post says. In a list it ends after four lines, and "Altro" leads to the rest. */
export function PostTextPreview(props: PostTextPreviewProps) {
  const { children: text, onOpen, collapsed = true, disabled, mentions, onMentionOpen } = props;
  const [overflows, watch] = useOverflow();
  if (typeof text !== 'string' || !text) return null;
  const isCut = collapsed && onOpen !== undefined;
  return (
    <>
      <div className="ql-post-text" data-collapsed={isCut}>
        <p ref={isCut ? watch : undefined}>
          <MentionLinkedText content={text} mentions={mentions} onMentionOpen={onMentionOpen} />
        </p>
      </div>
      {isCut && overflows && (
        <button
          type="button"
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
