import type { Services } from '#backend/services.records.ts';
import type { AccountRecord } from '#core/identity/auth.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { PostCallbacks } from '../services/postNavigation.records.ts';

export interface PostDetailRuntime
  extends ScreenRuntime,
    PostCallbacks,
    Pick<Services, 'postWorkflow' | 'chatService'> {
  user: AccountRecord;
  /** Null when the address names no post. */
  postId: string | null;
  service: Services['postService'];
  commentService: Services['postService'];
  resourceKey: string;
  /** The session and context of this page, and those under which the post was opened. */
  origin: string | null;
  requestOrigin: string | null;
  isCurrent(): boolean;
  onClose(): void;
}
