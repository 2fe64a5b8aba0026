import type { Acting } from '#core/identity/actingScope.ts';
import type { AgendaSnapshot, AgendaWindow } from '../adapter/agenda.records.ts';
import type { AgendaChange } from '../adapter/agendaCalls.records.ts';

export type MutationStatus =
  'idle' | 'pending' | 'complete' | 'conflict' | 'invalid' | 'uncertain' | 'forbidden';

export interface AgendaStoreSnapshot {
  /** A command given while it is read waits for that read. */
  status: 'loading' | 'ready' | 'error';
  /** Also after an `error`, which stays until there is an agenda. */
  isReading: boolean;
  /** Stays while it is read again, and through an outage. */
  agenda: AgendaSnapshot | null;
  range: AgendaWindow;
  /** The read failed for good: a saved copy must not be shown either. */
  cacheDenied: boolean;
  /** Some window has been read live. */
  wasRead: boolean;
  mutation: MutationStatus;
  /** The agenda was read after the last command ended. */
  isReadBack: boolean;
}

/** Under it waits what is being written, also while the session is checked anew. */
export const formKeyOf = ({ expected_account_id, context_type, context_id }: Acting) =>
  `agenda ${expected_account_id} ${context_type} ${context_id}`;
/** What is being written or deleted, and its fields. */
export const draftKeysOf = (formKey: string) =>
  ({ draft: `${formKey} draft`, fields: `${formKey} fields` }) as const;

export const isLocked = (status: MutationStatus) => status === 'pending' || status === 'uncertain';
export const isRefused = (status: MutationStatus) => status === 'conflict' || status === 'invalid';

export interface Target {
  action: AgendaChange['action'];
  event_id?: string;
}

export const mayManage = ({ write_access }: AgendaSnapshot, action: Target['action']) =>
  action === 'save_schedule' ? write_access.can_manage_schedule : write_access.can_manage_events;

/** The revision that a command must expect; null when its event is gone or read-only. */
export function revisionFor(agenda: AgendaSnapshot, { action, event_id }: Target): number | null {
  if (action === 'create_event') return 0;
  if (action === 'save_schedule') return agenda.schedule_revision;
  return agenda.events.find(({ id, can_edit }) => id === event_id && can_edit)?.revision ?? null;
}
