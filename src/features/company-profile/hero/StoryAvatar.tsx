/*
 * Shows an avatar in a round frame, with an optional button to create a story. One action is
 * chosen for a press on the avatar: the stories if there are some and a handler for them,
 * otherwise the picture. With neither, the avatar is drawn plain, without a button around it.
 */
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { CreateStoryButton } from '#features/profile/hero/AvatarMarks.tsx';

interface StoryAvatarProps {
  imageUrl?: string | null;
  fallbackName?: string | null;
  variant?: 'worker' | 'company';
  hasStories?: boolean;
  hasUnseenStories?: boolean;
  onOpenStories?: () => void;
  onOpenImage?: () => void;
  isOwner?: boolean;
  /** Unless given, an owner without stories may create one. */
  canCreateStory?: boolean;
  /**
   * Without it no creation button is drawn, whatever `canCreateStory` says.
   */
  onCreateStory?: () => void;
  creatingStory?: boolean;
  size?: number;
  protectNativeActions?: boolean;
}

/**
 * The frame's width on each side, in pixels. The picture gives up twice as much: a size of 96
 * leaves 90, and 92 leaves 86.
 */
const rim = 3;

/** An avatar in a frame whose colour tells of stories; it opens them, or else the picture. */
export function StoryAvatar(props: StoryAvatarProps) {
  const { fallbackName, variant = 'worker', hasStories, onCreateStory, size = 96 } = props;
  // Read apart from the other props because its default needs `hasStories`. Only undefined takes
  // the default; false stays false.
  const { canCreateStory = props.isOwner && !hasStories } = props;
  const openStories = hasStories ? props.onOpenStories : undefined;
  const open = openStories ?? props.onOpenImage;
  const avatar = (
    <AvatarImage
      src={props.imageUrl}
      name={fallbackName || (variant === 'company' ? 'Azienda' : 'Profilo')}
      label={fallbackName || 'Avatar'}
      type={variant}
      size={size - 2 * rim}
      protectNativeActions={props.protectNativeActions}
    />
  );
  // `data-stories` is left off when there are no stories. The creation button stands beside the
  // avatar's button, since HTML allows no button inside another.
  return (
    <span
      data-stories={hasStories ? (props.hasUnseenStories ? 'unseen' : 'seen') : undefined}
      className="ql-profile-story-frame relative flex shrink-0 items-center justify-center rounded-full"
      style={{ width: size, height: size }}
    >
      {open ? (
        <button
          type="button"
          aria-label={openStories ? 'Apri storie' : 'Apri immagine profilo'}
          onClick={() => open()}
          className="ql-press flex rounded-full"
        >
          {avatar}
        </button>
      ) : (
        avatar
      )}
      {canCreateStory && onCreateStory && (
        <CreateStoryButton label="Crea storia" busy={props.creatingStory} onClick={onCreateStory} />
      )}
    </span>
  );
}
