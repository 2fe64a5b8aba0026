import type { Services } from '#backend/services.records.ts';
import { buildPostScope, postScopeKey } from '#core/identity/actingScope.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { InfoIcon } from '#ui/icons.ts';
import type { PostCallbacks } from '../services/postNavigation.records.ts';
import { PostDetailView } from './PostDetailView.tsx';

export interface PostDetailRuntime
  extends ScreenRuntime,
    PostCallbacks,
    Pick<Services, 'postWorkflow' | 'chatService'> {
  user: AccountRecord;
  /** Null when the address names no post. */
  postId: string | null;
  service: Services['postService'];
  commentService: Services['postService'];
  foreground: boolean;
  visibilityEpoch: number;
  resourceKey: string;
  /** The session and context of this page, and those under which the post was opened. */
  origin: string | null;
  requestOrigin: string | null;
  isCurrent(): boolean;
  onClose(): void;
}

/** One post in full. A link that was opened in another session or context shows nothing. */
export default function PostDetailPage({ runtime }: { runtime: PostDetailRuntime }) {
  const { user, scope: context, postId, origin, requestOrigin } = runtime;
  const scope = buildPostScope(user, context);
  const isHere = origin !== null && (requestOrigin ?? origin) === origin && runtime.foreground;
  if (!scope || !postId || !isHere) {
    return (
      <div role="status" data-persistent-page-ready="true" data-ui-navigation-ready="true">
        <Empty isPage icon={InfoIcon} title="Post non disponibile nel profilo attivo." />
      </div>
    );
  }
  const place = [postScopeKey(scope, postId), runtime.resourceKey, runtime.visibilityEpoch];
  const rights = [origin, context.role, context.authority_version];
  const key = [...place, ...rights].join();
  return <PostDetailView key={key} runtime={runtime} scope={scope} postId={postId} />;
}
