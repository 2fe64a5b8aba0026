import { Avatar, type AvatarProps } from '#ui/marks/Avatar.tsx';
import { cx } from '#ui/cx.ts';
import { StoryRing } from '#ui/marks/StoryRing.tsx';
import { identityImageTarget, type PicturedIdentity } from './identityImage.records.ts';
import { useIdentityImageUrl } from './identityImageContext.ts';

const initialsHost =
  typeof __BUILD_SETTINGS__ === 'undefined' ? undefined : __BUILD_SETTINGS__.INITIALS_AVATAR_HOST;

/** Null for what no picture can be shown from; also where a service would draw what we draw. */
export function safeAvatarUrl(value: unknown, refusedHost = initialsHost): string | null {
  const address = typeof value === 'string' ? value.trim() : '';
  const url = address ? URL.parse(address, location.origin) : null;
  if (!url || !['http:', 'https:', 'blob:', 'data:'].includes(url.protocol)) return null;
  return refusedHost && url.hostname.replace(/^www\./, '') === refusedHost ? null : address;
}

interface AvatarImageProps extends Omit<AvatarProps, 'name' | 'image' | 'awaited'> {
  identity?: PicturedIdentity | null;
  /** The address that records without an asset have. */
  src?: string | null;
  name?: string | null;
  /** Named to screen readers when there is no name. */
  alt?: string;
}

/** The round picture of a worker or company, or their initials. */
export function AvatarImage(props: AvatarImageProps) {
  const { identity, src, name, alt, label = name || alt, ...avatar } = props;
  const { url, status } = useIdentityImageUrl(identity, src);
  const image = safeAvatarUrl(url);
  const awaited = status === 'error' ? status : 'pending';
  const { type, asset } = identityImageTarget(identity);
  return (
    <Avatar
      {...avatar}
      type={avatar.type ?? type}
      name={name}
      image={image}
      awaited={asset ? awaited : null}
      label={label}
    />
  );
}

interface ChatIdentity extends PicturedIdentity {
  name?: string | null;
  alias?: string | null;
  photo?: string | null;
  avatar?: string | null;
  has_active_story?: boolean | null;
  hasStories?: boolean | null;
  has_unseen_story?: boolean | null;
  hasUnseenStories?: boolean | null;
  is_online?: boolean | null;
}

interface IdentityAvatarProps {
  identity: ChatIdentity;
  size?: number;
  /** Wins over what the identity says of itself. */
  isOnline?: boolean | null;
  className?: string;
}

/** The avatar of chats, with its story ring and whether somebody is online. */
export function IdentityAvatar({ identity, size = 52, isOnline, className }: IdentityAvatarProps) {
  const name = identity.name || identity.alias || 'Utente';
  const avatar = {
    identity,
    name,
    src: identity.photo || identity.avatar,
    type: identityImageTarget(identity).type,
    online: isOnline ?? identity.is_online === true,
  };
  if (!identity.has_active_story && !identity.hasStories) {
    return <AvatarImage {...avatar} size={size} className={className} />;
  }
  return (
    <span
      className={cx('relative inline-flex shrink-0 items-center justify-center', className)}
      style={{ width: size, height: size }}
    >
      <StoryRing
        compact
        still
        active={Boolean(identity.has_unseen_story || identity.hasUnseenStories)}
      />
      <AvatarImage {...avatar} size={size - 10} label={`${name} ha una storia attiva`} />
    </span>
  );
}
