import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CommentComposer } from './CommentComposer.tsx';
import { CommentList } from './CommentList.tsx';
import type { DiscussionProps } from './useComments.ts';
import { useDiscussion } from './useDiscussion.ts';

interface CommentsSheetProps extends DiscussionProps {
  open: boolean;
  onClose(): void;
}

/**
 * The same discussion over the page, for a post in a list. It stays open while the page is hidden:
 * a phone's camera hides it to take the comment's photo.
 */
export default function CommentsSheet({ onClose, ...props }: CommentsSheetProps) {
  const { list, composer } = useDiscussion(props);
  return (
    <Sheet
      editor
      title="Commenti"
      closeLabel="Chiudi commenti"
      height={75}
      open={props.open}
      onClose={onClose}
      // A mention leads to another page, which the sheet would cover.
      onClickCapture={({ target }) => (target as Element).closest('a[href]') && onClose()}
      footer={<CommentComposer {...composer} presentation="sheet" />}
    >
      <CommentList {...list} />
    </Sheet>
  );
}
