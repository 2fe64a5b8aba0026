/*
 * Reduces a connection reply to what an author's card needs, and picks from it the one command the
 * card offers. The validator lets a reply through whole or throws, so the choice of command can
 * rely on a consistent standing. That choice also weighs the state of the connection request,
 * which may concern another author, and the outcome of the last read.
 */
import { codeError } from '#core/data/errors.ts';
import { isRecord } from '#core/data/guards.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import {
  type ConnectionRequestState,
  connectionStatus,
  type ConnectionStatus,
} from '#features/network/connections/connection.records.ts';

/** How whoever acts stands towards an author. */
export interface AuthorConnection {
  readonly status: ConnectionStatus['status'];
  /** A request can be sent now. */
  readonly canRequest: boolean;
}

/** Takes the reply bare or in its `data`. */
export function validateAuthorConnection(reply: unknown): AuthorConnection {
  const found = isRecord(reply) && 'data' in reply ? reply.data : reply;
  // Also narrows `found`, which is unknown until here, so the members below can be read without a
  // cast.
  if (!connectionStatus(found)) throw codeError('INVALID_POST_AUTHOR_CONNECTION');
  const { status, write_access } = found;
  // Permission alone is not enough: an `accepted` connection with `can_manage` true still gives
  // `canRequest` false. Frozen because cards of the same author share the cached object.
  return Object.freeze({ status, canRequest: status === 'none' && write_access.can_manage });
}

/** The one command between whoever acts and the author, with its words. */
export interface AuthorCommand {
  /**
   * Null for a command that tells a state and has nothing to carry out.
   */
  readonly act: 'verify' | 'message' | 'answer' | 'retry' | 'connect' | null;
  readonly icon: 'retry' | 'waiting' | 'message' | 'network' | 'connect';
  readonly label: string;
  readonly title?: string;
}

/**
 * `satisfies` checks each entry against `AuthorCommand` while the literal values stay known.
 * `connect` and `busy` look alike on purpose of the table: they differ in `act` and `title`.
 */
const commands = {
  verify: {
    act: 'verify',
    icon: 'retry',
    label: 'Verifica richiesta di collegamento precedente',
    title: 'Verifica la richiesta precedente',
  },
  sending: { act: null, icon: 'waiting', label: 'Invio richiesta di collegamento' },
  message: { act: 'message', icon: 'message', label: 'Messaggio all’autore' },
  sent: {
    act: null,
    icon: 'waiting',
    label: 'Richiesta di collegamento inviata',
    title: 'Richiesta inviata',
  },
  answer: {
    act: 'answer',
    icon: 'network',
    label: 'Gestisci richiesta ricevuta in Network',
    title: 'Richiesta ricevuta',
  },
  retry: { act: 'retry', icon: 'retry', label: 'Riprova verifica collegamento' },
  connect: { act: 'connect', icon: 'connect', label: 'Collegati all’autore', title: 'Collegati' },
  busy: {
    act: null,
    icon: 'connect',
    label: 'Collegati all’autore',
    title: 'Completa prima la richiesta in corso',
  },
  reading: { act: null, icon: 'connect', label: 'Verifica collegamento', title: 'Collegati' },
} as const satisfies Record<string, AuthorCommand>;

interface Standing {
  target: ProfileTarget;
  request: ConnectionRequestState;
  /** Null while it is being read. */
  connection: AuthorConnection | null;
  hasFailed: boolean;
  canChat: boolean;
}

/** Null where there is nothing to do: no button is shown that could never work. */
export function authorCommandFor(standing: Standing): AuthorCommand | null {
  const { target, connection, hasFailed, canChat } = standing;
  const { mutation_status, mutation_target } = standing.request;
  const isForAuthor = isSameContext(target, mutation_target);
  // A request to this author goes before anything that was read, since a standing read earlier may
  // predate it.
  if (isForAuthor && mutation_status === 'uncertain') return commands.verify;
  if (isForAuthor && mutation_status === 'pending') return commands.sending;
  // Comes before the connection: after a failure an older standing may still be passed in, and it
  // must not be acted on.
  if (hasFailed) return commands.retry;
  if (!connection) return commands.reading;
  if (connection.status === 'accepted') return canChat ? commands.message : null;
  if (connection.status === 'pending_outgoing') return commands.sent;
  if (connection.status === 'pending_incoming') return commands.answer;
  // A blocked author ends here as well, since the validator grants `canRequest` to `none` alone.
  if (!connection.canRequest) return null;
  // One request at a time: with a request to another author pending or uncertain, this one gets
  // `busy`, whose `act` is null.
  return mutation_status === 'idle' ? commands.connect : commands.busy;
}
