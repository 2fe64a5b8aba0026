import type { Operations } from '#backend/call.records.ts';
import type { IsCurrent } from '#core/data/currency.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type {
  ConnectionAction,
  ConnectionCommand,
  ConnectionReceipt,
  NetworkChangeEvent,
  NetworkWriteAccess,
} from './connection.records.ts';
import type { followCalls } from '../follows/follows.records.ts';
import type { blockCalls } from './block.records.ts';
import type { connectionCalls } from './connectionCalls.records.ts';
import type {
  NetworkConnection,
  NetworkSummary,
  NetworkView,
  networkListCalls,
} from './networkList.records.ts';

type Calls = Operations<typeof connectionCalls>;

/** Connections, blocks and radar as screens reach them: `networkService` of the services. */
export interface NetworkService
  extends Omit<Calls, 'getNetworkCommandStatus'>,
    Operations<typeof networkListCalls>,
    Operations<typeof blockCalls>,
    Operations<typeof followCalls> {
  getConnectionStatus: Calls['getNetworkCommandStatus'];
  subscribeChanges(listener: (change: NetworkChangeEvent) => void): () => void;
}

export interface NetworkStoreOptions {
  service: Pick<
    NetworkService,
    'getNetworkCommands' | 'getConnectionStatus' | 'manageNetworkCommand'
  >;
  acting: Acting;
  /** False once the owner is gone: late answers are dropped. */
  isCurrent?: IsCurrent;
  /** False while the owner is out of sight: nothing new is begun. */
  canAct?: IsCurrent;
  mutationId?(): string;
  /** Called after a confirmed command, in place of reading the list again. */
  onMutationSettled?(settled: { command: ConnectionCommand; receipt: ConnectionReceipt }): unknown;
}

export interface NetworkStoreSnapshot {
  readonly view: NetworkView;
  readonly search: string;
  readonly status: 'idle' | 'loading' | 'refreshing' | 'ready' | 'error';
  readonly items: readonly NetworkConnection[];
  readonly has_more: boolean;
  readonly loadingMore: boolean;
  readonly summary: NetworkSummary | null;
  readonly write_access: NetworkWriteAccess | null;
  readonly error:
    | 'NETWORK_UNAVAILABLE'
    | 'NETWORK_CONFLICT'
    | 'NETWORK_REJECTED'
    | 'NETWORK_UNCERTAIN'
    | 'NETWORK_STATUS_UNAVAILABLE'
    | null;
  /** After `uncertain` only `retry` leads on, after `conflict` only `refresh`. */
  readonly mutation_status: 'idle' | 'pending' | 'uncertain' | 'conflict' | 'forbidden';
  /** Forbidden since nobody is signed in any more: asking again leads to the sign-in form. */
  readonly isSessionClosed: boolean;
  readonly mutation_action: ConnectionAction | null;
  readonly mutation_connection_id: string | null;
  /** Whom a request is for. */
  readonly mutation_target: ProfileTarget | null;
}

export const emptyList = {
  items: [],
  has_more: false,
  loadingMore: false,
  summary: null,
  write_access: null,
} as const;

export const noMutation = {
  mutation_status: 'idle',
  mutation_action: null,
  mutation_connection_id: null,
  mutation_target: null,
} as const;

/** Whoever may not see the network gets the same answer however often they ask. */
export const mayReadAgain = ({ mutation_status, isSessionClosed }: NetworkStoreSnapshot) =>
  mutation_status !== 'forbidden' || isSessionClosed;

/** A command is on its way or has not been cleared up: the view cannot be changed. */
export const isMutationOpen = ({ mutation_status }: NetworkStoreSnapshot) =>
  mutation_status !== 'idle' && mutation_status !== 'forbidden';
