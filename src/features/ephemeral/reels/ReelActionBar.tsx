/*
 * Draws the column of buttons beside a Reel. It keeps no state: sound, likes and comment counts
 * come in as props, and presses go out through the callbacks. Whether the Reel belongs to the
 * acting scope decides between two sides: an owner who can create gets the menu of actions,
 * another viewer who can create may like it. Archiving and deleting pass through a confirmation
 * before their callback runs.
 */
import { formatReelCount } from '#core/display/format.ts';
import {
  ArchiveIcon,
  CommentIcon,
  DeleteIcon,
  ImageIcon,
  LikeIcon,
  MoreIcon,
  SoundOffIcon,
  SoundOnIcon,
} from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Menu, MenuItem } from '#ui/overlays/Menu.tsx';
import { ViewerButton } from '../presentation/ViewerPanel.tsx';
import type { FlashReelRecord, FlashReelViewerProps } from '../runtime/ephemeralRuntime.records.ts';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';
import { isOwnReel, type ReelLifecycleAction, reelLifecycleConfirmations } from './reel.records.ts';

interface ReelActionBarProps extends FlashReelViewerProps {
  reel: FlashReelRecord;
  muted: boolean;
  onToggleAudio(): void;
  onOpenComments(): void;
}

const counted = 'flex flex-col items-center gap-1 text-xs font-semibold tabular-nums';

export function ReelActionBar(props: ReelActionBarProps) {
  const { reel, muted, onToggleLike, pendingLikeIds } = props;
  const { binding, canCreate } = useContentRuntime();
  const isOwn = isOwnReel(reel, binding.scope);
  // Liking needs the right to create, someone else's Reel and a handler. A like under way is not
  // part of this: it sets only aria-disabled on the button, not disabled.
  const canLike = canCreate && !isOwn && Boolean(onToggleLike);
  // A missing viewer_has_liked counts as not liked, so the label then offers to add a like.
  const isLiked = reel.viewer_has_liked === true;
  const likeLabel = isLiked ? 'Rimuovi like' : 'Metti like';
  return (
    <div className="flex shrink-0 flex-col gap-3">
      {isOwn && canCreate && <ReelActionsMenu {...props} />}
      <ViewerButton
        icon={muted ? SoundOffIcon : SoundOnIcon}
        label={muted ? 'Attiva audio' : 'Disattiva audio'}
        onClick={props.onToggleAudio}
      />
      <div className={counted}>
        <ViewerButton
          icon={CommentIcon}
          label="Apri commenti"
          // The creator's preview: the backend does not know this Reel yet.
          disabled={Boolean(reel.media?.src)}
          onClick={props.onOpenComments}
        />
        {formatReelCount(reel.comments_count)}
      </div>
      <div className={counted}>
        <ViewerButton
          icon={LikeIcon}
          label={isOwn ? 'Non puoi mettere like al tuo Reel' : likeLabel}
          data-liked={isLiked}
          disabled={!canLike}
          aria-disabled={pendingLikeIds?.includes(reel.id)}
          onClick={() => onToggleLike?.(reel)}
        />
        {formatReelCount(reel.likes_count)}
      </div>
    </div>
  );
}

/**
 * Gets the props of the whole bar. The cover item appears only with its handler, which
 * HostedReelViewer passes to owners while a cover session is available.
 */
function ReelActionsMenu(props: ReelActionBarProps) {
  const { reel, onArchiveReel, onDeleteReel, onRegenerateCover } = props;
  // With no handler at all there is nothing to carry out, so the trigger is left out too.
  if (!onArchiveReel && !onDeleteReel && !onRegenerateCover) return null;

  async function ask(action: ReelLifecycleAction): Promise<void> {
    const act = action === 'archive' ? onArchiveReel : onDeleteReel;
    // The callback runs only after a truthy answer, so dismissing the question leaves the Reel
    // untouched. The action also picks the text of the question.
    if (await confirm(reelLifecycleConfirmations[action])) act?.(reel);
  }

  return (
    <Menu side="top" trigger={<ViewerButton icon={MoreIcon} label="Azioni Reel" />}>
      {onRegenerateCover && (
        <MenuItem icon={ImageIcon} onSelect={() => onRegenerateCover(reel)}>
          Rigenera copertina
        </MenuItem>
      )}
      <MenuItem icon={ArchiveIcon} onSelect={() => void ask('archive')}>
        Archivia Reel
      </MenuItem>
      <MenuItem icon={DeleteIcon} tone="red" onSelect={() => void ask('delete')}>
        Elimina Reel
      </MenuItem>
    </Menu>
  );
}
