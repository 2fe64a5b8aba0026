/*
 * Shows the posts of a profile to one visitor, with placeholders, an error, an empty notice or the
 * list, depending on how far the reading has come. The host turns everything that identifies the
 * visit into a React key, and the inner section builds its reader once per key. A new read of the
 * profile changes only the resource key, so the section stays mounted and its posts remain on
 * screen.
 */
import { useState } from 'react';
import { objectKey } from '#core/data/keyedRuns.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import type { ProfilePostService } from '#features/posts/adapter/profilePosts.records.ts';
import { PostCardSkeleton } from '#features/posts/card/PostCard.tsx';
import { NewsIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { ProfilePostCard } from './ProfilePostCard.tsx';
import { type ProfileVisitor, postsPageSize } from './profilePost.records.ts';
import { useProfilePosts } from './useProfilePosts.ts';
import { createVisitorPosts } from './visitorPosts.adapter.ts';

interface ProfilePostsProps extends ProfileVisitor {
  service: ProfilePostService;
  localImages?: LocalImageCache | null;
  authGeneration?: number;
  previewAsVisitor?: boolean;
  /** Changes with every read of the profile: the posts are read again, and stay meanwhile. */
  resourceKey: string;
  /** Nothing is read in the background. */
  foreground?: boolean;
  /** False while the profile is being read again: commands are off. */
  interactive?: boolean;
}

/** Another visitor, session or profile starts afresh, so that late answers have nowhere to land. */
export default function ProfilePostsSectionHost(props: ProfilePostsProps) {
  const { accountId, authGeneration, viewerContextType, viewerContextId } = props;
  const viewer = [accountId, authGeneration, viewerContextType, viewerContextId];
  // Undefined members leave an empty place when joined: service 's', account 'a', no generation,
  // worker 'g1', target 'g2' and no preview give "s:a::worker:g1:g2:". Whatever the reader is
  // built from has to be part of this list.
  const identity = [objectKey(props.service), ...viewer, props.targetId, props.previewAsVisitor];
  return <ProfilePostsSection key={identity.join(':')} {...props} />;
}

function ProfilePostsSection(props: ProfilePostsProps) {
  const { accountId, targetId, viewerContextType, viewerContextId } = props;
  const { resourceKey, previewAsVisitor = false, foreground = true } = props;
  // A missing value counts as true, but a page in the background takes no commands whatever the
  // caller says.
  const interactive = foreground && props.interactive !== false;
  const visitor = { accountId, targetId, viewerContextType, viewerContextId };
  // Built once per mount. The service and the visitor cannot change under it, because the host's
  // key contains them all.
  const [posts] = useState(() => createVisitorPosts(props.service, visitor));
  const { query, items, busy, isAwaited, more, stream } = useProfilePosts(posts, {
    resourceKey,
    foreground,
  });

  if (isAwaited) {
    return (
      <div className="flex flex-col gap-2.5 px-2.5">
        <PostCardSkeleton />
        <PostCardSkeleton />
      </div>
    );
  }
  // Reached when nothing is awaited and there is still no list. An empty list passes on to the
  // notice below.
  if (!items) {
    return (
      <ErrorBox unasked retryLabel="Riprova post" busy={busy} onRetry={() => void query.refetch()}>
        Post non disponibili.
      </ErrorBox>
    );
  }
  // A worker 'giulia' on target 'giulia' is at home. The same id under another context type is
  // not, and the preview always counts as one's own profile.
  const isOwnProfile =
    previewAsVisitor || (viewerContextType === 'worker' && viewerContextId === targetId);
  // Inert keeps focus and clicks out of the section while it is in the background.
  return (
    <section aria-label="Post del profilo" inert={!foreground} className="flex flex-col gap-2.5">
      {items.length === 0 && (
        <Card flush>
          <Empty
            icon={NewsIcon}
            title="Nessun post da mostrare"
            text={
              previewAsVisitor
                ? 'In questa anteprima compaiono solo i post visibili a chi visita il profilo.'
                : 'Qui trovi gli aggiornamenti che questo profilo condivide con te.'
            }
          />
        </Card>
      )}
      {items.map((post) => (
        <ProfilePostCard
          key={post.id}
          localImages={props.localImages}
          {...{ post, posts, stream, visitor, isOwnProfile, interactive }}
        />
      ))}
      {more?.failed && (
        <ErrorBox>Non è stato possibile caricare altri post. Puoi riprovare.</ErrorBox>
      )}
      {more && <LoadMore {...more}>Carica altri {postsPageSize} post</LoadMore>}
    </section>
  );
}
