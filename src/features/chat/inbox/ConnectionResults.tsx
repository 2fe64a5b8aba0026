/*
 * Renders the connections part of an inbox search: a heading, the rows that start a conversation,
 * a button for more, and the loading or error state. It holds no state of its own; phase, items
 * and the busy key come from the connection search, and a tap goes back through `onOpen`. The
 * heading and the loading rows are exported for the conversation list too.
 */
import type { ReactNode } from 'react';
import { IdentityAvatar } from '#storage/images/IdentityAvatar.tsx';
import { BusyIcon, MessagesIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { ConnectionRow } from './connectionSearch.records.ts';
import { conversationKey } from './inbox.records.ts';
import { kindLabel, PartyLine } from './PartyLine.tsx';
import type { ConnectionSearch } from './useConnectionSearch.ts';

export function ConversationSectionHeader({ children }: { children: ReactNode }) {
  return <h2 className="px-4 pt-4 pb-1 text-xs font-semibold text-muted">{children}</h2>;
}

/**
 * Mirrors the padding, gap and avatar column of a real row, so that little moves when the rows
 * replace it.
 */
function ConversationRowSkeleton() {
  return (
    <div className="flex items-center gap-3 px-4 py-2.5">
      <Skeleton round className="size-13.5 shrink-0" />
      <div className="grid grow gap-2">
        <Skeleton className="h-3.5 w-2/5" />
        <Skeleton className="h-3 w-4/5" />
      </div>
      <Skeleton className="h-3 w-8" />
    </div>
  );
}

/**
 * The index will do as a key, since the rows are identical and hold no state.
 */
export function LoadingRows({ count }: { count: number }) {
  return (
    <Loading>
      {Array.from({ length: count }, (_, index) => (
        <ConversationRowSkeleton key={index} />
      ))}
    </Loading>
  );
}

/**
 * `busy` belongs to the one row whose conversation is being opened and shows a spinner, while
 * `disabled` comes from the parent and applies to the whole list. Either one blocks the tap.
 */
interface StartRowProps {
  connection: ConnectionRow;
  busy: boolean;
  disabled: boolean;
  onOpen(connection: ConnectionRow): void;
}

function ConnectionStartRow({ connection, busy, disabled, onOpen }: StartRowProps) {
  const { other } = connection;
  // An empty name falls back to the label of its kind, as `||` also catches an empty string. The
  // avatar and the name line share this object, so they agree on the fallback.
  const party = { ...other, name: other.name || kindLabel(other.context_type) };
  return (
    <li>
      <button
        type="button"
        disabled={busy || disabled}
        className="ql-row flex w-full items-center gap-3 px-4 py-2.5 text-left -outline-offset-2"
        onClick={() => onOpen(connection)}
      >
        <IdentityAvatar identity={party} size={54} />
        <span className="min-w-0 grow">
          <PartyLine party={party} />
          <span className="block truncate text-muted">
            {other.alias && `@${other.alias} · `}Inizia conversazione
          </span>
        </span>
        {busy ? (
          <BusyIcon className="shrink-0 animate-spin text-muted" />
        ) : (
          <MessagesIcon className="shrink-0 text-accent" />
        )}
      </button>
    </li>
  );
}

/** Connections with whom a conversation can begin. */
export function ConnectionResults(props: ConnectionSearch & { disabled: boolean }) {
  // Items and phase are independent: rows found earlier stay in view above the loading rows or the
  // error. While loading with no items, the heading stands over two placeholder rows; an error
  // with no items shows its box without a heading.
  const { phase, items, more, busyKey, disabled, onOpen } = props;
  const isLoading = phase === 'loading';
  return (
    <>
      {(isLoading || items.length > 0) && (
        <ConversationSectionHeader>Connessioni</ConversationSectionHeader>
      )}
      <ul>
        {items.map((connection) => (
          <ConnectionStartRow
            key={connection.id}
            {...{ connection, disabled, onOpen }}
            busy={conversationKey(connection.other) === busyKey}
          />
        ))}
      </ul>
      {more && (
        <LoadMore
          {...more}
          size="sm"
          disabled={disabled}
          className="mx-3 my-2 max-w-[calc(100%-1.5rem)]"
        >
          Altre connessioni
        </LoadMore>
      )}
      {isLoading && <LoadingRows count={2} />}
      {phase === 'error' && (
        <ErrorBox
          unasked
          className="m-3"
          retryLabel="Riprova ricerca"
          busy={props.busy}
          onRetry={props.onRetry}
        >
          Ricerca delle connessioni non disponibile.
        </ErrorBox>
      )}
    </>
  );
}
