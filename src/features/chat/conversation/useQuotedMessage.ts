/*
 * Takes the reader from an answer to the message it quotes. The history loads older pages until
 * the message turns up, the list scrolls to it, and a ring marks it for a moment. Pages are
 * committed before the search goes on, so a found message can be looked up in the DOM.
 */
import { useStable } from '#core/hooks/useStable.ts';
import { prefersReducedMotion } from '#core/page/motion.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { ChatMessage } from '../sync/chat.records.ts';
import type { MessageHistory } from './useMessageHistory.ts';

/**
 * The ring grows from 0 to 3 pixels and back, and the animation leaves no style behind.
 */
function pointOut(message: HTMLElement): void {
  if (prefersReducedMotion()) return;
  const ring = (width: number) => ({ boxShadow: `0 0 0 ${width}px var(--color-sky-1)` });
  const timing = { duration: 1300, easing: 'ease-out' };
  message.querySelector('[data-bubble]')?.animate([ring(0), ring(3), ring(0)], timing);
}

/** Leads from an answer to the message that it quotes, through whatever was said between the two. */
export function useQuotedMessage(
  history: MessageHistory,
  showMessage: (id: string) => HTMLElement | null,
) {
  return useStable({
    async show({ reply_to_id }: ChatMessage): Promise<void> {
      // A search that was given up returns a string without a toast: the reader has moved on, so
      // the list stays put.
      const end = reply_to_id ? await history.find(({ id }) => id === reply_to_id) : 'absent';
      if (end === 'absent') toast('Il messaggio originale non è più disponibile.');
      if (end === 'failed') toast.error('Messaggio originale non caricato. Riprova.');
      const message = typeof end === 'object' ? showMessage(end.id) : null;
      if (message) pointOut(message);
    },
  }).show;
}
