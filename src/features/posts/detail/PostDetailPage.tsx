/*
 * Decides whether a post may be shown at all: that takes a scope built from user and context, a
 * post id and a matching origin. Otherwise a notice is returned and the view, which does the
 * reading, is not mounted.
 */
import { buildPostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { InfoIcon } from '#ui/icons.ts';
import type { PostDetailRuntime } from './postDetail.records.ts';
import { PostDetailView } from './PostDetailView.tsx';

/** One post in full. A link that was opened in another session or context shows nothing. */
export default function PostDetailPage({ runtime }: { runtime: PostDetailRuntime }) {
  const { user, scope: context, postId, origin, requestOrigin } = runtime;
  const scope = buildPostScope(user, context);
  // Without a `requestOrigin` the page's own origin stands in for it, but a null `origin` fails in
  // any case.
  const isHere = origin !== null && (requestOrigin ?? origin) === origin;
  if (!scope || !postId || !isHere) {
    return (
      <div role="status" data-persistent-page-ready="true" data-ui-navigation-ready="true">
        <Empty isPage icon={InfoIcon} title="Post non disponibile nel profilo attivo." />
      </div>
    );
  }
  // A change in any of these parts remounts the view, so it starts without the post shown before.
  const key = [postScopeKey(scope, postId), runtime.resourceKey, origin].join();
  return <PostDetailView key={key} runtime={runtime} scope={scope} postId={postId} />;
}
