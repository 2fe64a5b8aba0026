import type { AccountRecord } from '#core/identity/auth.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import type { ChatService } from '#features/chat/sync/services.records.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import type { PostCallbacks } from '../services/postNavigation.records.ts';

export interface PostDetailRuntime extends ScreenRuntime, PostCallbacks {
  user: AccountRecord;
  /** Null when the address names no post. */
  postId: string | null;
  service: PostService;
  commentService: PostService;
  postWorkflow: PostWorkflow;
  chatService: ChatService;
  resourceKey: string;
  /** The session and context of this page, and those under which the post was opened. */
  origin: string | null;
  requestOrigin: string | null;
  isCurrent(): boolean;
  onClose(): void;
}
