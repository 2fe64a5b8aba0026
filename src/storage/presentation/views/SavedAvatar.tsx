import { Avatar } from '#ui/Avatar.tsx';

interface SavedAvatarProps {
  name: string;
  /** An address of this device; anything else would have to be loaded first. */
  image: string | undefined;
  size: number;
}

/** The decoded picture at once, without the fade of one that arrives. */
export function SavedAvatar({ name, image, size }: SavedAvatarProps) {
  if (!image?.startsWith('blob:')) return <Avatar name={name} initialsLimit={1} size={size} />;
  return (
    <img
      src={image}
      alt=""
      decoding="sync"
      width={size}
      height={size}
      className="shrink-0 rounded-full bg-sunken object-cover"
    />
  );
}
