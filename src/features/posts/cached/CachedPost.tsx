/*
 * Draws a saved post as a still card: header, text, link, place, poll, first picture and a closed
 * dock. CachedPost decides what is there and hands the picture and the dock to helpers of its own.
 * Picture addresses come from the images map, by names built from the author or from the post and
 * the picture. Whatever could be pressed is disabled, a plain span, or given a handler that does
 * nothing.
 */
import { POST_AUDIENCE_OPTIONS } from '../card/audiences.tsx';
import { postDateLabel, roleOf } from '../card/card.records.ts';
import { PostLinkLine, PostLocationLine } from '../card/pieces.tsx';
import { PostTextPreview } from '../card/PostText.tsx';
import { PostCount } from '../counts/PostCount.tsx';
import { pictureShapes } from '../media/pictureShapes.records.ts';
import { PollView } from '../polls/PollView.tsx';
import { CommentIcon, type Icon, LikeIcon, NextIcon, RepostIcon } from '#ui/icons.ts';
import type { HomePostItem } from '../adapter/savedPost.records.ts';
import { avatarName, postImageName } from '#storage/presentation/pageImages.ts';
import { CachedAvatar } from '#storage/presentation/CachedAvatar.tsx';

interface CachedPostProps {
  post: HomePostItem;
  images: ReadonlyMap<string, string>;
}

const ignore = () => {};
/**
 * Spread into PollView in place of real voting state: no counts, no choice of the viewer and no
 * results, so the poll shows its options without claiming any outcome.
 */
const withoutVotes = {
  counts: [],
  totalVotes: 0,
  viewerOption: null,
  showResults: false,
  disabled: true,
  canChange: false,
  onVote: ignore,
};

/** A post as its live card draws it, to the pixel, with nothing behind it. */
export function CachedPost({ post, images }: CachedPostProps) {
  const { author, media = [] } = post;
  // The privacy of the post has to be among the option values, because the icon is read from the
  // result without a check.
  const audience = POST_AUDIENCE_OPTIONS.find(({ value }) => value === post.privacy)!;
  const date = postDateLabel(post);
  // Decides between two shapes of the card: with pictures the first one is drawn, without them an
  // empty activity row fills that line above the dock.
  const hasPictures = media.length > 0;
  return (
    <div data-post-layout="immersive" className="-mx-2.5">
      <article className="ql-post-card">
        <header className="ql-post-header">
          <CachedAvatar
            name={author.name}
            image={images.get(avatarName(author))}
            type={author.context_type}
            size={44}
          />
          <div className="min-w-0 grow">
            <p className="truncate font-semibold">{author.name || 'Profilo'}</p>
            <p className="flex items-center text-xs text-muted">
              <span className="truncate">
                {roleOf(author)}
                {date && ` · ${date}`}
              </span>
              <span className="-mr-0.75 ml-1">·</span>
              <span className="inline-flex size-7 items-center justify-center">
                <audience.icon className="size-3.5" />
              </span>
            </p>
          </div>
        </header>
        <div className="ql-post-content flex flex-col gap-3">
          <PostTextPreview disabled onOpen={ignore}>
            {post.content}
          </PostTextPreview>
          <PostLinkLine value={post.external_link} />
          <PostLocationLine value={post.location} />
          {post.poll && <PollView poll={post.poll} {...withoutVotes} />}
          {hasPictures && <FirstPicture post={post} images={images} />}
        </div>
        {!hasPictures && <div className="ql-post-activity-row" />}
        <ClosedDock post={post} />
      </article>
    </div>
  );
}

/**
 * Needs at least one entry in the post's media, which CachedPost checks before it draws this; both
 * non-null assertions rest on that. Of three pictures the first is shown with the count 1/3, while
 * a single one gets no count.
 */
function FirstPicture({ post, images }: CachedPostProps) {
  const media = post.media!;
  const { id } = media[0]!;
  // May be undefined when the copy holds no such picture. The box is drawn all the same, with the
  // known shape or 4 / 3, so that its height does not depend on the image.
  const image = images.get(postImageName(post.id, id));
  return (
    <div className="ql-post-media">
      <div className="ql-post-media-single" style={{ aspectRatio: pictureShapes.get(id) ?? 4 / 3 }}>
        {image && <img src={image} alt="" decoding="sync" className="ql-post-image" />}
      </div>
      {media.length > 1 && <p className="ql-post-media-count">1/{media.length}</p>}
    </div>
  );
}

/**
 * Repeats the class names of the live InteractionDock without its state, its toggle handler or its
 * extras.
 */
function ClosedDock({ post }: Pick<CachedPostProps, 'post'>) {
  return (
    <div className="ql-post-dock">
      <div className="ql-post-dock-usual">
        <span className="ql-post-like">
          <span>
            <LikeIcon />
          </span>
          <span>
            <PostCount value={post.likes_count} scopeKey={null} />
          </span>
        </span>
        <InertIconButton icon={CommentIcon} count={post.comments_count} />
        <InertIconButton icon={RepostIcon} count={post.reposts_count} />
      </div>
      <span className="ql-post-tool ql-post-dock-toggle">
        <NextIcon />
      </span>
    </div>
  );
}

/**
 * The prop is renamed to Icon because JSX takes a tag in lower case for an HTML element.
 */
function InertIconButton({ icon: Icon, count }: { icon: Icon; count: number }) {
  return (
    <button type="button" disabled className="ql-post-action-counted">
      <Icon />
      <PostCount value={count} scopeKey={null} />
    </button>
  );
}
