/*
 * Draws the conversations a post can be shared to, or what takes their place while they load, are
 * refused or could not be read. The phase decides first, then the search, then how many rows are
 * shown. The choice is not kept here: a press goes to the controller, and the mark comes back with
 * the next snapshot.
 */
import { useState } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { BlockIcon, CheckIcon, MessagesIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { PostShareController } from './share.controller.ts';
import { filterShareRows, type PostShareSnapshot } from './share.records.ts';

interface ShareConversationsProps {
  state: PostShareSnapshot;
  share: PostShareController;
  search: string;
}

/**
 * Rows shown at first and added by each request for more: of 120 matches 50 appear, then 100, then
 * 120.
 */
const step = 50;

export function ShareConversations({ state, share, search }: ShareConversationsProps) {
  const [shown, setShown] = useState(step);
  if (state.phase === 'loading') {
    return (
      <Loading label="Caricamento conversazioni" className="flex flex-col gap-4 p-2">
        {[0, 1, 2, 3].map((place) => (
          <div key={place} className="flex items-center gap-3">
            <Skeleton round className="size-10" />
            <Skeleton className="h-3.5 w-40" />
          </div>
        ))}
      </Loading>
    );
  }
  if (state.phase === 'forbidden') {
    return <Empty icon={BlockIcon} title="Condivisione non disponibile nel profilo attivo." />;
  }
  // Retrying reads the whole inventory again. The phases not handled up to here, such as
  // `checking` or `selection_error`, go on to the list, so the choice stays in sight.
  if (state.phase === 'inventory_error') {
    return <ErrorBox onRetry={share.load}>Impossibile verificare le conversazioni.</ErrorBox>;
  }
  // Filtered before it is cut, so a match beyond the first 50 rows is found too. A selected row
  // that the search hides remains selected.
  const rows = filterShareRows(state.conversations, search);
  if (rows.length === 0) return <Empty icon={MessagesIcon} title="Nessuna conversazione" />;
  // Rows are disabled while a share is pending, because its conversation is fixed. During other
  // work they can still be pressed, and the controller ignores the press.
  return (
    <>
      {rows.slice(0, shown).map(({ id, name, subtitle, other }) => (
        <Pressable
          key={id}
          aria-pressed={id === state.selectedId}
          disabled={state.pending}
          className="ql-row flex w-full items-center gap-3 rounded-md p-2 text-left aria-pressed:bg-sky-tint"
          onClick={() => void share.select(id)}
        >
          <AvatarImage
            identity={other}
            src={other?.photo || other?.avatar}
            name={name || 'U'}
            label=""
            size={40}
          />
          <span className="min-w-0 grow">
            <span className="block truncate font-semibold">{name}</span>
            <span className="block truncate text-xs text-muted">{subtitle}</span>
          </span>
          {id === state.selectedId && <CheckIcon className="shrink-0 text-sky-ink" />}
        </Pressable>
      ))}
      {rows.length > shown && (
        <LoadMore onLoad={() => setShown(shown + step)}>Altre conversazioni</LoadMore>
      )}
    </>
  );
}
