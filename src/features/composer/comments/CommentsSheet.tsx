import { useWhenHidden } from '#features/posts/card/useWhenHidden.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CommentComposer } from './CommentComposer.tsx';
import { CommentList } from './CommentList.tsx';
import type { DiscussionProps } from './useComments.ts';
import { useDiscussion } from './useDiscussion.ts';

interface CommentsSheetProps extends DiscussionProps {
  open: boolean;
  onClose(): void;
}

/** The same discussion over the page, for a post in a list. */
export default function CommentsSheet({ onClose, ...props }: CommentsSheetProps) {
  const { list, composer } = useDiscussion(props);
  useWhenHidden(onClose);
  return (
    <Sheet
      editor
      title="Commenti"
      height={75}
      open={props.open}
      onClose={onClose}
      footer={<CommentComposer {...composer} placeholder="Partecipa alla conversazione..." />}
    >
      <CommentList {...list} />
    </Sheet>
  );
}
