/*
 * Puts the composer above the list of comments in one section of the page. `useDiscussion` is
 * called once and supplies both, so the form and the rows belong to the same discussion. The
 * section is marked busy while the list is awaited.
 */
import { CommentComposer } from './CommentComposer.tsx';
import { CommentList } from './CommentList.tsx';
import type { DiscussionProps } from './useComments.ts';
import { useDiscussion } from './useDiscussion.ts';

/** The discussion below a post on its own page. */
export default function InlineComments(props: DiscussionProps) {
  const { list, composer } = useDiscussion(props);
  return (
    <section
      aria-label="Commenti del post"
      aria-busy={list.isAwaited}
      className="ql-post-comments-inline"
    >
      <header className="ql-post-comments-heading">
        <h2 className="text-lg font-semibold">Commenti</h2>
        <span className="text-xs text-muted">Più recenti</span>
      </header>
      <CommentComposer {...composer} presentation="inline" />
      <CommentList {...list} />
    </section>
  );
}
