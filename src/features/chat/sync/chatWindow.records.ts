import type { ActiveContext } from '#core/identity/scope.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import type { DiscoveryService } from '#features/jobs/discovery/discovery.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import type { MessageActions } from '../actions/messageActions.records.ts';
import type { ConversationState, ConversationSummary } from './chat.records.ts';
import type { ChatService, ChatSyncService } from './services.records.ts';

/** What the Messages page gets from the shell and hands on to the open conversation as it is. */
export interface ChatSurroundings {
  chatService: ChatService;
  chatSyncService: ChatSyncService;
  messageActionsService: MessageActions | null;
  postService: PostService;
  postWorkflow: PostWorkflow;
  accountId: string;
  authGeneration: number;
  scope: ActiveContext;
  /** Changes with the account, the session and the context. */
  actingKey: string;
  jobService?: DiscoveryService | null;
  onOpenPost?(post: { id: string }): void;
}

export interface ChatWindowRuntime extends ChatSurroundings {
  conversationId: string;
  conversationSummary: ConversationSummary | undefined;
  conversations: readonly ConversationSummary[];
  /** Of this conversation and context, or null. Every read brings a new object, equal or not. */
  snapshot: ConversationState | null;
  /** The window may act. It stays true through re-reads, also failed ones: typing must go on. */
  ready: boolean;
  presentationReady: boolean;
  /** A read or the channel failed. When it turns false, an unconfirmed message can go out again. */
  isReconnecting: boolean;
  unavailable: boolean;
  /** The role only reads the company's conversations; the backend refuses whatever it would write. */
  isReadOnly: boolean;
  /** The page is mounted, its route active and the document visible. */
  isInteractive(): boolean;
  /** Reads inbox and conversation again. */
  onChanged(): void;
}

export interface ChatWindowProps {
  runtime: ChatWindowRuntime;
  backLabel: string;
  onBack(): void;
  onProfile?: ((path: string) => void) | undefined;
}
