/*
 * Draws the middle of a post card, from the text down to the pictures. A repost shows its own
 * words and then the original in a frame, or a notice if the original is gone; any other post
 * shows its text directly. Both ways end in Additions, which puts the link, place, poll and
 * pictures below the text.
 */
import { PostPoll } from '../polls/PostPoll.tsx';
import { RepostFrame } from '../interactions/RepostFrame.tsx';
import { PostLinkLine, PostLocationLine } from './pieces.tsx';
import { PostActivityRow } from './PostActivityRow.tsx';
import { PostPictures } from './PostPictures.tsx';
import { PostTextPreview } from './PostText.tsx';
import type { PostCardModel } from './usePostCard.ts';

interface PostBodyProps {
  card: PostCardModel;
  /** Something keeps the card busy, such as the question whether to delete the post. */
  isBusy: boolean;
}

/** What the post says and shows, or the post that it reposts. */
export function PostBody({ card, isBusy }: PostBodyProps) {
  // The text is collapsed unless the card sets textPreview to false.
  const { post, isRepost, open, openMention, textPreview = true } = card;
  const { original_post: original } = post;
  // Inside the frame, a press opens the original and not the repost. Where the card has no open,
  // the handlers stay undefined instead of becoming functions that would fail.
  if (isRepost) {
    return (
      <div data-post-reveal-body className="ql-post-content flex flex-col gap-3">
        {post.repost_text && <p className="whitespace-pre-line">{post.repost_text}</p>}
        {original ? (
          <RepostFrame
            original={original}
            scope={card.scope}
            immersiveMedia={Boolean(original.media?.length)}
            onClick={open && (() => open(original))}
          >
            <PostTextPreview
              mentions={original.mentions}
              collapsed={textPreview}
              disabled={isBusy}
              onOpen={open && (() => open(original))}
              onMentionOpen={openMention}
            >
              {original.content}
            </PostTextPreview>
            <Additions card={card} post={original} />
          </RepostFrame>
        ) : (
          <p className="text-muted">Post originale non disponibile.</p>
        )}
      </div>
    );
  }
  // An editorial post is shown in full whatever textPreview says.
  return (
    <div data-post-reveal-body className="ql-post-content flex flex-col gap-3">
      <PostTextPreview
        mentions={post.mentions}
        collapsed={textPreview && !card.isEditorial}
        disabled={isBusy}
        onOpen={open}
        onMentionOpen={openMention}
      >
        {post.content}
      </PostTextPreview>
      <Additions card={card} post={post} />
    </div>
  );
}

/** What stands below the text, in a post as in the frame of one that is reposted. */
function Additions({ card, post }: Pick<PostCardModel, 'post'> & { card: PostCardModel }) {
  const { scope, postService, visit } = card;
  // A poll can be voted in with a scope or a visit; with neither it is read only. The activity
  // line needs the scope, so a visit alone does not bring it.
  return (
    <>
      <PostLinkLine value={post.external_link} />
      <PostLocationLine value={post.location} />
      {post.poll && (
        <PostPoll post={post} readOnly={!scope && !visit} service={postService} visit={visit} />
      )}
      <PostPictures
        card={card}
        post={post}
        activity={scope && <PostActivityRow post={card.post} presentation="photo" />}
      />
    </>
  );
}
