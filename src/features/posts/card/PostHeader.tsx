/*
 * Draws the head of a card: picture, name, role, date and audience, plus shortcuts to the author.
 * One transparent button lies under the controls and opens the post, while picture and name lead
 * to the author's profile when there is one to open. A repost keeps the author's line but loses
 * the audience picker and the shortcuts.
 */
import { PostAuthorSpotifyLink } from '#features/music/shared/TrackLinks.tsx';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { cx } from '#ui/cx.ts';
import { RepostIcon } from '#ui/icons.ts';
import { authorTarget } from '../author/authorTarget.records.ts';
import { AuthorStoriesButton } from '../author/AuthorStoriesButton.tsx';
import { PostAuthorShortcuts } from '../author/PostAuthorShortcuts.tsx';
import { AudiencePicker } from './AudiencePicker.tsx';
import { postDateLabel, roleOf } from './card.records.ts';
import type { PostCardModel } from './usePostCard.ts';

interface PostHeaderProps {
  card: PostCardModel;
  /** No press opens the post: on a repost, one beside the answers to a question would. */
  isBusy: boolean;
}

/** Who, when and for whom. Around its controls, a press opens the post. */
export function PostHeader({ card, isBusy }: PostHeaderProps) {
  // Both open and openProfile may be missing. Without open there is no press area for the post,
  // and without openProfile the name and picture are plain content.
  const { post, author, open, openProfile } = card;
  // The visible name falls back to "Profilo", while the labels for screen readers fall back to
  // "autore", which fits their sentences better.
  const name = author.name || 'Profilo';
  // An empty label removes the dot before it as well, so the line never ends in a lone separator.
  const date = postDateLabel(post);
  // Only a repost by a worker shows the professional label. In all other cases, and when that
  // label is empty, the line below uses roleOf(author).
  const profession = card.isRepost && author.context_type === 'worker' && author.professional_label;
  const target = authorTarget(author);
  // Falsy unless there is both a way to open profiles and a target for this author. Picture and
  // name test this same value, so they become buttons together or not at all.
  const openAuthor = openProfile && target && (() => openProfile(target));
  // Built once because it is drawn in one of two places: inside the profile button, or bare when
  // no profile can be opened.
  const picture = (
    <AvatarImage
      identity={author}
      src={author.avatar}
      name={name}
      type={author.context_type}
      initialsLimit={1}
      size={44}
    />
  );
  // The button that opens the post is absolute with inset-0, so it fills the nearest positioned
  // ancestor: the header itself on a normal post, something further out on a repost, where the
  // header is not relative. It comes first in the tree, and the name and picture buttons are
  // relative so that they lie above it; without that class it would take their presses. For the
  // Spotify link, an isViewActive that is undefined counts as active.
  return (
    <header className={cx('ql-post-header', !card.isRepost && 'relative')}>
      {open && !card.isEditorial && !isBusy && (
        <button
          type="button"
          data-post-open-detail
          aria-label={`Apri post di ${author.name || 'autore'}`}
          className="absolute inset-0"
          onClick={() => open()}
        />
      )}
      {openAuthor ? (
        <AuthorStoriesButton author={author} isCurrent={card.isCurrent}>
          <button
            type="button"
            data-interactive
            // The name beside it is the same command, and always there.
            tabIndex={-1}
            aria-hidden
            className="ql-press relative flex shrink-0 rounded-full"
            onClick={openAuthor}
          >
            {picture}
          </button>
        </AuthorStoriesButton>
      ) : (
        picture
      )}
      <div className="min-w-0 grow">
        <p className="flex items-center gap-1.5 font-semibold">
          {card.isRepost && <RepostIcon className="size-4 shrink-0 text-muted" />}
          {openAuthor ? (
            <button
              type="button"
              data-interactive
              aria-label={`Apri profilo di ${author.name || 'autore'}`}
              className="relative min-w-0 truncate text-left"
              onClick={openAuthor}
            >
              {name}
            </button>
          ) : (
            <span className="truncate">{name}</span>
          )}
          {card.isRepost && <span className="shrink-0 font-normal text-muted">ha repostato</span>}
        </p>
        <p className="flex items-center text-xs text-muted">
          <span className="truncate">
            {profession || roleOf(author)}
            {date && ' · '}
            {date && <time dateTime={post.created_date ?? undefined}>{date}</time>}
          </span>
          {!card.isRepost && post.privacy && (
            <>
              <span aria-hidden className="-mr-0.75 ml-1">
                ·
              </span>
              <AudiencePicker
                plainTrigger
                triggerIconClassName="size-3.5"
                author={author.context_type}
                value={post.privacy}
                disabled={post._optimistic}
                isCurrent={card.isCurrent}
                onEdit={card.editAudience}
              />
            </>
          )}
        </p>
        {card.scope && (
          <PostAuthorSpotifyLink
            author={author}
            enabled={card.isViewActive !== false}
            isCurrent={card.isCurrent}
            className={card.isRepost ? '-top-0.5' : '-top-2'}
          />
        )}
      </div>
      {!card.isRepost && (
        <PostAuthorShortcuts
          author={author}
          chatService={card.chatService}
          scope={card.activeContext}
          accountId={card.scope?.accountId}
          isCurrent={card.isCurrent}
          enabled={card.scope !== null}
        />
      )}
    </header>
  );
}
