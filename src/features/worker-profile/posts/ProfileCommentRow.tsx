import { useState } from 'react';
import { useSignedAddresses } from '#core/hooks/useSignedAddresses.ts';
import { CommentFrame } from '#features/composer/comments/CommentRow.tsx';
import { POST_MEDIA_REFRESH_MS } from '#features/posts/media/postMedia.adapter.ts';
import { ImageViewerDialog } from '#features/posts/viewer/ImageViewerDialog.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Picture } from '#ui/surfaces/Picture.tsx';
import type { ProfileComment } from './profilePost.records.ts';

interface Shown {
  comment: ProfileComment;
  readImageAddress(comment: ProfileComment): Promise<{ signed_url: string }>;
}

interface ProfileCommentRowProps extends Shown {
  /** Says that it answers another comment: the list is flat. */
  note: string | null;
  canInteract: boolean;
  onReply: ((comment: ProfileComment) => void) | undefined;
  onDelete: ((id: string) => Promise<boolean>) | undefined;
}

const quiet = 'ql-press ql-reach font-semibold text-muted';

export function ProfileCommentRow(props: ProfileCommentRowProps) {
  const { comment, note, canInteract, onReply, onDelete } = props;
  const [isConfirming, setConfirming] = useState(false);
  return (
    <CommentFrame comment={comment} note={note}>
      {comment.image && <CommentImage {...props} />}
      <div className="mt-2 flex gap-5 text-xs empty:hidden">
        {onReply && (
          <Pressable className={quiet} disabled={!canInteract} onClick={() => onReply(comment)}>
            Rispondi
          </Pressable>
        )}
        {onDelete && (
          <Pressable
            className={quiet}
            aria-expanded={isConfirming}
            disabled={!canInteract}
            onClick={() => setConfirming(!isConfirming)}
          >
            Elimina
          </Pressable>
        )}
      </div>
      {onDelete && isConfirming && (
        <div className="mt-3 flex items-center gap-2 rounded-md bg-red-tint p-2 pl-3">
          <p className="grow text-xs font-semibold text-red-ink">Eliminare questo commento?</p>
          <Button
            size="sm"
            variant="filled"
            tone="red"
            disabled={!canInteract}
            onClick={() => void onDelete(comment.id)}
          >
            Sì
          </Button>
          <Button size="sm" variant="outline" onClick={() => setConfirming(false)}>
            Annulla
          </Button>
        </div>
      )}
    </CommentFrame>
  );
}

function CommentImage({ comment, readImageAddress }: Shown) {
  const [isViewing, setViewing] = useState(false);
  const { addresses: url, status } = useSignedAddresses({
    queryKey: ['profile-comment-image', comment.id, comment.image?.id],
    sign: async () => (await readImageAddress(comment)).signed_url,
    renewMs: POST_MEDIA_REFRESH_MS,
  });
  if (status === 'loading') return <Skeleton className="mt-2 h-36 w-48" />;
  return (
    <>
      <Pressable
        aria-label="Apri immagine del commento"
        disabled={!url}
        className="mt-2 block w-48 overflow-hidden rounded-md"
        onClick={() => setViewing(true)}
      >
        <Picture src={url} alt="Immagine allegata al commento" />
      </Pressable>
      <ImageViewerDialog imageUrl={url} open={isViewing} onOpenChange={setViewing} />
    </>
  );
}
