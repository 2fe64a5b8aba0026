/*
 * Shows a chat's pinned messages in a section that opens and closes. Opening mounts the list,
 * which reads pages of up to 50 through the binding's guard and follows each page's cursor to the
 * next; closing unmounts it. Pressing an entry hands the whole message to the owner.
 */
import { useId, useState } from 'react';
import { useLongList } from '#core/hooks/useLongList.ts';
import { cx } from '#ui/cx.ts';
import { ExpandIcon, PinIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { ChatMessage } from '../sync/chat.records.ts';
import { isPinnedCursorOf, type MessageActions } from './messageActions.records.ts';
import { type ActionBinding, guardOf } from './messageCommands.controller.ts';
import { withoutAddress } from './sharedJob.records.ts';

interface PinnedProps {
  service: MessageActions;
  binding: ActionBinding;
  onOpenMessage(message: ChatMessage): void;
}

export function PinnedMessagesPanel(props: PinnedProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <section aria-label="Messaggi fissati">
      <button
        type="button"
        aria-expanded={isOpen}
        className="ql-chat-entry"
        onClick={() => setOpen(!isOpen)}
      >
        <PinIcon className="shrink-0 text-muted" />
        Messaggi fissati
        <ExpandIcon className={cx('ml-auto text-muted', isOpen && 'rotate-180')} />
      </button>
      {isOpen && <PinnedList {...props} />}
    </section>
  );
}

function PinnedList({ service, binding, onOpenMessage }: PinnedProps) {
  const { chat, accountId } = binding;
  const { query, pages, hasFailed, busy, more } = useLongList({
    // Every opening reads its own list, and none outlives the panel.
    queryKey: ['pinnedMessages', useId()],
    gcTime: 0,
    initialPageParam: undefined as unknown,
    async queryFn({ pageParam: cursor }) {
      // The first page has no cursor, and the key is then left out of the command instead of being
      // sent as undefined.
      const command = { ...chat, limit: 50, ...(cursor !== undefined && { cursor }) };
      const page = await service.listPinnedMessages(command, guardOf(binding, 'PINNED_RETIRED'));
      // A page that promises more must bring a cursor for this very chat and account. Otherwise
      // the whole page fails here, before its items are shown or its cursor is used for another
      // read. The last page's cursor is not checked, since nothing follows it.
      if (page.has_more && !isPinnedCursorOf(page.next_cursor, chat, accountId)) {
        throw new Error('INVALID_PINNED_CURSOR');
      }
      return page;
    },
    // Undefined tells the query that there is no further page.
    getNextPageParam: (page) => (page.has_more ? page.next_cursor : undefined),
  });
  // The error box replaces the list only when no page was read. If a later page fails, the earlier
  // ones stay on screen.
  if (hasFailed && !pages) {
    return (
      <ErrorBox busy={busy} onRetry={() => void query.refetch()}>
        Messaggi fissati non disponibili.
      </ErrorBox>
    );
  }
  const items = pages?.flatMap((page) => page.items) ?? [];
  return (
    <div className="mb-1.5 flex flex-col rounded-md bg-sunken p-1">
      {items.map(({ message }) => (
        <button
          key={message.id}
          type="button"
          className="ql-chat-entry"
          onClick={() => onOpenMessage(message)}
        >
          <span className="truncate">
            {withoutAddress(message.content) || 'Apri messaggio fissato'}
          </span>
        </button>
      ))}
      <output className="px-3 py-2 text-muted empty:hidden">
        {pages ? items.length === 0 && 'Nessun messaggio fissato.' : 'Caricamento…'}
      </output>
      {more && <LoadMore {...more} variant="plain" size="sm" />}
    </div>
  );
}
