import {
  also,
  type Checked,
  contextIdText,
  contextType,
  exact,
  flag,
  integer,
  nullable,
  oneOf,
  text,
  uuid,
} from '#core/data/exact.ts';
import { refusedWrite } from '#core/data/refusals.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isSameContext, type ProfileTarget } from '#core/routing/paths.ts';

/** Leaves room for the next one. */
const revision = integer(0, Number.MAX_SAFE_INTEGER - 1);
export const writeAccess = exact({ can_manage: flag, version: text(64, 64, /^[0-9a-f]+$/i) });
export type NetworkWriteAccess = Checked<typeof writeAccess>;

/** How the one who acts stands towards somebody, and what the next command must name. */
export const connectionStatus = also(
  exact({
    success: oneOf(true),
    status: oneOf('none', 'pending_outgoing', 'pending_incoming', 'accepted', 'blocked'),
    connection: nullable(
      exact({
        id: contextIdText,
        status: text(),
        direction: oneOf('incoming', 'outgoing'),
        conversation_id: nullable(contextIdText),
        revision,
      }),
    ),
    can_message: flag,
    revision,
    connection_id: nullable(contextIdText),
    write_access: writeAccess,
  }),
  ({ status, connection, ...reply }) =>
    status === 'none'
      ? connection === null && reply.connection_id === null && !reply.can_message
      : connection?.id === reply.connection_id &&
        connection.revision === reply.revision &&
        connection.status === status.replace(/_.*/, '') &&
        reply.can_message === (status === 'accepted'),
);
export type ConnectionStatus = Checked<typeof connectionStatus>;

/** What each command makes of a connection. */
export const connectionEnds = {
  request: 'pending',
  accept: 'accepted',
  reject: 'rejected',
  cancel: 'cancelled',
  remove: 'removed',
} as const;
export type ConnectionAction = keyof typeof connectionEnds;

/** How things must stand for each command. */
export const connectionStarts = {
  request: 'none',
  accept: 'pending_incoming',
  reject: 'pending_incoming',
  cancel: 'pending_outgoing',
  remove: 'accepted',
} as const satisfies Record<ConnectionAction, ConnectionStatus['status']>;

export const connectionReceipt = exact({
  ok: oneOf(true),
  context_type: contextType,
  context_id: contextIdText,
  connection_id: contextIdText,
  status: oneOf(...Object.values(connectionEnds)),
  revision: integer(1),
  mutation_id: uuid,
  /** The backend knew the command already. */
  already_applied: flag,
  write_access: writeAccess,
});
export type ConnectionReceipt = Checked<typeof connectionReceipt>;

export interface Target {
  target_context_type: ProfileTarget['context_type'];
  target_context_id: string;
}
/**
 * Carried out only while the pair and the rights are as they were read. The id is made once for each
 * wish, so that a command sent again is known.
 */
export type ConnectionCommand = Acting & {
  mutation_id: string;
  expected_revision: number;
  expected_write_version: string;
} & (
    | ({ action: 'request' } & Target)
    | { action: Exclude<ConnectionAction, 'request'>; connection_id: string }
  );

export interface ConnectionRequestState {
  /** `uncertain`: it may have arrived, and only the very same request can be sent. */
  readonly mutation_status: 'idle' | 'pending' | 'uncertain';
  /** Whom the request is for; null when there is none. */
  readonly mutation_target: ProfileTarget | null;
}

export interface ConnectionRequests {
  subscribe(listener: () => void): () => void;
  getSnapshot(): ConnectionRequestState;
  /** Whether the other was asked for sure. After an uncertain end it sends the same request. */
  request(target: ProfileTarget): Promise<boolean>;
}

/** The backend counts what is sent to others, and answers 429 before it carries anything out. */
export const isRefusedOnNetwork = refusedWrite({ also: [429] });

/** Who a command on the network acts for, and whether it has begun or ended. */
export interface NetworkChangeEvent extends Record<keyof Acting, unknown> {
  phase: 'pending' | 'settled';
}

/** Whether a command on the network was the account's, in this context. */
export const isOwnChange = (change: NetworkChangeEvent, acting: Acting) =>
  change.expected_account_id === acting.expected_account_id && isSameContext(change, acting);

export const asTarget = ({ context_type, context_id }: ProfileTarget): Target => ({
  target_context_type: context_type,
  target_context_id: context_id,
});
