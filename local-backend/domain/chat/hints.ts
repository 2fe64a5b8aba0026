import chat from '../../channels/chat.ts';
import type { Tools } from '../../core/tools.ts';

/** These contexts read their conversations again. */
export function announceChat({ hint }: Tools, ...contextIds: string[]): void {
  for (const id of contextIds) hint(chat, id);
}
