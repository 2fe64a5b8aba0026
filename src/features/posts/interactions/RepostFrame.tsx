import type { MouseEvent, ReactNode } from 'react';
import { isCount } from '#core/data/guards.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { CommentIcon, LikeIcon } from '#ui/icons.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import { usePicturedAuthor } from '../author/usePicturedAuthor.ts';
import { postAuthorOf } from '../card/card.records.ts';

interface RepostFrameProps {
  original: NonNullable<PostRecord['original_post']>;
  /** Who reads, for a picture that the post does not bring. */
  scope?: PostScope | null;
  /** Text, place, poll and pictures of the original. */
  children: ReactNode;
  /** Opens the original. */
  onClick?(): void;
  /** Its pictures reach the edges of the card. */
  immersiveMedia?: boolean;
}

const audiences: Readonly<Record<string, string>> = {
  public: 'Post pubblico',
  followers: 'Visibile ai collegamenti',
  private: 'Post privato',
};

const control = 'button, a, input, textarea, select, [role=menuitem]';

/** A post inside the one that reposts it. */
export function RepostFrame(props: RepostFrameProps) {
  const { original, scope = null, children, onClick, immersiveMedia } = props;
  const author = usePicturedAuthor(postAuthorOf(original), scope);
  const name = original._author?.name || original.creator_full_name || 'Autore originale';

  /** A press on a poll or picture in the frame means that, not the whole post. */
  function open(event: MouseEvent<HTMLElement>): void {
    const target = event.target as Element;
    // React also brings the presses in what opens over the page from here, such as the viewer.
    if (!event.currentTarget.contains(target)) return;
    const pressed = target.closest(control);
    if (!pressed || pressed.hasAttribute('data-open-original')) onClick?.();
  }

  return (
    // The keyboard reaches the same through the button in the frame's head.
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-noninteractive-element-interactions
    <section
      aria-label={`Post di ${name}`}
      data-interactive
      data-repost-frame={immersiveMedia ? 'immersive-media' : undefined}
      className="ql-repost-frame"
      onClick={open}
    >
      <header className="flex items-center gap-2 font-semibold">
        <AvatarImage
          identity={author}
          src={author.avatar}
          name={name}
          initialsLimit={1}
          size={28}
        />
        {onClick ? (
          <button
            type="button"
            data-open-original
            aria-label={`Apri post di ${name}`}
            className="ql-reach ql-cut min-w-0 text-left"
          >
            {name}
          </button>
        ) : (
          <span className="min-w-0 truncate">{name}</span>
        )}
      </header>
      {children}
      {!immersiveMedia && (
        <footer className="flex items-center gap-3 text-xs text-muted">
          <span className="grow">{audiences[original.privacy ?? ''] ?? 'Contenuto originale'}</span>
          <Figure icon={LikeIcon} label="Mi piace" value={original.likes_count} />
          <Figure icon={CommentIcon} label="Commenti" value={original.comments_count} />
        </footer>
      )}
    </section>
  );
}

interface FigureProps {
  icon: typeof LikeIcon;
  label: string;
  value: unknown;
}

function Figure({ icon: Icon, label, value }: FigureProps) {
  return (
    isCount(value) && (
      <span className="flex items-center gap-1 tabular-nums">
        <Icon aria-label={label} className="size-3.5" />
        {value}
      </span>
    )
  );
}
