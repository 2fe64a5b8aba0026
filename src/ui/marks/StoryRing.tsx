import { restUnseen } from '#core/page/onScreen.ts';

interface StoryRingProps {
  /** At least one story has not been seen: the ring turns. */
  active?: boolean;
  /** The thin form of small avatars. */
  compact?: boolean;
  /** Does not turn: in lists, where many stand together. */
  still?: boolean;
}

/** Lies behind an avatar, in a box that is a few pixels larger on every side. */
export function StoryRing(props: StoryRingProps) {
  const { active = false, compact, still } = props;
  return (
    <span
      ref={active && !still ? restUnseen : undefined}
      aria-hidden
      className="ql-ring"
      data-active={active}
      data-compact={compact}
      data-still={still}
    />
  );
}
