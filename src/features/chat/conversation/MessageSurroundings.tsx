import { createContext } from 'react';
import type { PrivateMedia } from '../composer/usePrivateChatMedia.ts';
import type { ReferenceReader } from '../actions/useSharedReference.ts';
import type { ChatIdentity, ChatMessage } from '../sync/chat.records.ts';
import type { ChatSurroundings } from '../sync/chatWindow.records.ts';

/** What all bubbles of a conversation share. Every change renders them all: keep it the same object. */
export interface MessageSurroundings
  extends Pick<ChatSurroundings, 'postService' | 'postWorkflow' | 'jobService' | 'onOpenPost'> {
  me: ChatIdentity;
  other: ChatIdentity;
  privateMedia: PrivateMedia;
  live: boolean;
  canReply: boolean;
  isReadOnly: boolean;
  onReply(message: ChatMessage): void;
  onMenu(message: ChatMessage): void;
  onReport(messageId: string): void;
  /** Sends again what is still there unsent. */
  onRetry(): void;
}

export const MessageSurroundingsContext = createContext<MessageSurroundings | null>(null);

/** Apart from the rest, since it changes with every like of any post. */
export const ReferenceReaderContext = createContext<ReferenceReader | null>(null);
