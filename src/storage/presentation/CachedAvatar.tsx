import { cx } from '#ui/cx.ts';
import { PersonIcon } from '#ui/icons.ts';
import { initials } from '#ui/marks/initials.ts';
import { portraitFit } from '#ui/marks/portraitFit.ts';

interface CachedAvatarProps {
  name: string;
  /** An address of this device; anything else would have to be loaded first. */
  image: string | undefined;
  type: string | null | undefined;
  /** In pixels; without it the picture fills the bubble of a story, which may grow with the text. */
  size?: number;
}

/** The decoded picture at once, without the fade of one that arrives. */
export function CachedAvatar({ name, image, type, size }: CachedAvatarProps) {
  return (
    <span
      className="ql-avatar shrink-0"
      style={{
        width: size ?? '100%',
        height: size ?? '100%',
        fontSize: size ? Math.round(size * 0.36) : '1.17rem',
      }}
    >
      {image?.startsWith('blob:') ? (
        <img src={image} alt="" decoding="sync" className={cx('size-full', portraitFit(type))} />
      ) : (
        initials(name, 1) || <PersonIcon className="size-[42%]" />
      )}
    </span>
  );
}
