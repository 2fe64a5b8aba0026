import type { IsCurrent } from '#core/data/currency.ts';
import { createLazyPart } from '#core/page/lazyPart.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { isSameContext } from '#core/routing/paths.ts';
import type { ChatOpener } from '#features/chat/open/chatOpen.controller.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { cx } from '#ui/cx.ts';
import { useInViewport } from '../feed/useInViewport.ts';
import { authorTarget, type PostAuthorRef } from './authorTarget.records.ts';

const useAuthorBar = createLazyPart(() => import('./AuthorBar.tsx'));

interface PostAuthorShortcutsProps {
  author: PostAuthorRef;
  chatService?: ChatOpener | null;
  scope: ScopeRef;
  accountId: string | null | undefined;
  /** Whether the card is live and on screen. */
  isCurrent: IsCurrent;
  enabled?: boolean;
}

/**
 * What one can do with the author without leaving the feed. Until the card is seen it is an empty
 * place of the right size: neither its code nor anything about the author is asked for.
 */
export function PostAuthorShortcuts(props: PostAuthorShortcutsProps) {
  const { author, scope, enabled = false } = props;
  const runtime = useEphemeralRuntime();
  const target = authorTarget(author);
  const { elementRef, isVisible, hasBeenVisible } = useInViewport({ margin: '0px', threshold: 0 });
  const Bar = useAuthorBar(isVisible)?.default;
  const isOwn = target && isSameContext(target, authorTarget(scope));
  if (!enabled || !runtime || !target || (isOwn && !runtime.media)) return null;
  const hasTwo = !isOwn && runtime.media !== null;
  return (
    <div
      ref={elementRef}
      data-interactive
      className={cx('ql-post-shortcuts tap justify-end', hasTwo && 'min-w-23!')}
    >
      {Bar && hasBeenVisible && (
        <Bar
          {...props}
          runtime={runtime}
          target={target}
          isOwn={isOwn === true}
          isSeen={isVisible && runtime.foreground}
        />
      )}
    </div>
  );
}
