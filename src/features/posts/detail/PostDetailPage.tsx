import type { Services } from '#backend/services.records.ts';
import type { AccountRecord } from '#core/auth.ts';
import type { ScreenRuntime } from '#core/screenRuntime.ts';
import { UnavailableSection } from '#ui/UnavailableSection.tsx';
import type { PostCallbacks } from '../services/postNavigation.records.ts';

export interface PostDetailRuntime
  extends ScreenRuntime,
    PostCallbacks,
    Pick<
      Services,
      'postWorkflow' | 'chatService' | 'chatSyncService' | 'postShareAttempts' | 'mentionService'
    > {
  authGeneration: number;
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

export default function PostDetailPage(_props: { runtime: PostDetailRuntime }) {
  return <UnavailableSection />;
}
