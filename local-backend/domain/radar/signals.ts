import type { RadarPath } from '#core/routing/notificationLinks.ts';
import {
  hiddenCompanyNames,
  type OpportunityTarget,
  type SignalKind,
  type SignalSource,
  type SignalStatus,
} from '#features/network/signals/signal.records.ts';
import type { Database } from '../../core/database.ts';
import type { Party } from '../contexts.ts';
import type { Moment } from '../jobs/announcements.ts';
import { radarConsentOf } from '../radarConsent.ts';
import { findOpportunity } from './opportunities.ts';
import { findTalent, reachableTalent } from './talents.ts';

/** What decides whether a signal may pass between the two. */
export interface Approach {
  company_id: string;
  worker_id: string;
  opportunity_scope: RadarPath;
  signal_type: SignalKind;
  identity_mode: 'visible' | 'limited' | 'anonymous';
}

export interface SignalRow extends Approach {
  id: string;
  status: SignalStatus;
  revision: number;
  source: string | null;
  sent_at: string;
  viewed_at: string | null;
}

/** Asked when a signal is sent and whenever it is read: a withdrawn consent hides it from both. */
export function isConsented(db: Database, approach: Approach): boolean {
  const { company_id, worker_id, opportunity_scope, signal_type, identity_mode } = approach;
  const { preference } = radarConsentOf(db, { type: 'worker', id: worker_id });
  return (
    preference.signal_permissions[signal_type] &&
    (identity_mode === 'visible' || preference.allow_anonymous_signals) &&
    reachableTalent(db, company_id, worker_id, opportunity_scope) !== undefined
  );
}

/** Those of both paths that a context has sent or received, and may see now. */
export const signalsOf = (db: Database, { id }: Party) =>
  db
    .all<SignalRow>('SELECT * FROM radar_signal WHERE company_id = ?1 OR worker_id = ?1', id)
    .filter((signal) => isConsented(db, signal));

/** How many wait for this context's answer. */
export const openSignalCount = (db: Database, party: Party) =>
  party.type === 'worker'
    ? signalsOf(db, party).filter(({ status }) => status === 'sent' || status === 'viewed').length
    : 0;

/** The linked opportunity as it is now. Of one that was withdrawn only the title is left. */
export function sourceOf(moment: Moment, signal: SignalRow): SignalSource | null {
  if (!signal.source) return null;
  const { company_id, opportunity_scope } = signal;
  const linked: OpportunityTarget & { title: string } = JSON.parse(signal.source);
  const found = findOpportunity(moment, company_id, opportunity_scope, linked);
  const { revision, title, description } = found?.isPublic
    ? found
    : { revision: 'withdrawn', title: linked.title, description: '' };
  return {
    ...{ type: linked.type, id: linked.id, revision, opportunity_scope },
    title: title.trim().slice(0, 200),
    description: description.slice(0, 5000),
    changed: revision !== linked.revision,
  };
}

function senderOf(db: Database, { identity_mode, company_id }: SignalRow) {
  if (identity_mode !== 'visible') return { name: hiddenCompanyNames[identity_mode] };
  const { name } = db.get<{ name: string }>('SELECT name FROM company WHERE id = ?', company_id)!;
  return { name: name.slice(0, 200), context_type: 'company', context_id: company_id };
}

export function signalRecord(moment: Moment, viewer: Party, signal: SignalRow) {
  const { company_id, worker_id, ...shown } = signal;
  return {
    ...shown,
    source: sourceOf(moment, signal),
    ...(viewer.type === 'company'
      ? { worker: findTalent(moment.db, company_id, worker_id, signal.opportunity_scope) }
      : { company: senderOf(moment.db, signal) }),
  };
}
