import { useState } from 'react';
import { Avatar } from '#ui/Avatar.tsx';

interface ProfileAvatarProps {
  name: string;
  image: string | null;
}

/**
 * The portrait of whoever the person acts as. It says when its picture can be copied, because the
 * native shell's tab bar waits for it.
 */
export function ProfileAvatar({ name, image }: ProfileAvatarProps) {
  const [settled, setSettled] = useState<{ image: string; failed: boolean } | null>(null);
  const current = settled?.image === image ? settled : null;
  const settle = (failed: boolean) => image && setSettled({ image, failed });
  return (
    <span
      data-identity-media-ready={!image || current?.failed === false}
      data-presentation-media-error={current?.failed === true}
      onLoadCapture={() => settle(false)}
      onErrorCapture={() => settle(true)}
      onContextMenu={(event) => event.preventDefault()}
      className="block size-full [&>span]:size-full! [-webkit-touch-callout:none]"
    >
      <Avatar name={name} image={image} size={28} />
    </span>
  );
}
