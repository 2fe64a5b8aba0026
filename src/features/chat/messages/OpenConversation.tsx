/*
 * Shows a back button and, below it, the plain text of the snapshot's messages in their given
 * order; without a snapshot only the button remains.
 */
import type { ChatWindowProps } from '#features/chat/sync/chatWindow.records.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { BackIcon } from '#ui/icons.ts';

export function OpenConversation({ runtime, backLabel, onBack }: ChatWindowProps) {
  return (
    <div className="h-full overflow-y-auto p-2">
      <IconButton icon={BackIcon} label={backLabel} onClick={onBack} />
      {runtime.snapshot?.messages.map(({ id, content }) => (
        <p key={id}>{content}</p>
      ))}
    </div>
  );
}
