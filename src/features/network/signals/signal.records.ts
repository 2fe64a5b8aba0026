/*
 * Defines what a signal from the service must look like and turns a page of them into what the
 * screens show. `parseSignalPage` first checks the whole reply against the request it answers,
 * then `readSignal` checks each signal for the side that is looking and narrows the other side to
 * a few members. A mismatch throws and is not skipped, so one bad signal fails its whole page. The
 * label tables also supply the kinds and statuses that are accepted, and `signalTimeline` orders
 * the stamps of a signal for display.
 */
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  distinct,
  exact,
  flag,
  having,
  ifGiven,
  integer,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  text,
  uuidString,
  wholeList,
  dateTime,
} from '#core/data/exact.ts';
import {
  answering,
  type Cursor,
  filledText,
  identityMode,
  leadsOn,
  type OnPath,
  pageEnd,
  radarPageSize,
} from '../radar/radar.records.ts';
import { checkRadarWorker, focusType } from '../radar/radarWorker.records.ts';

export const signalKindLabels = {
  soft_interest: 'Interesse riservato',
  project_proposal: 'Proposta di progetto',
  hiring_intent: 'Interesse diretto',
};
export type SignalKind = keyof typeof signalKindLabels;
export const signalKind = oneOf(...(Object.keys(signalKindLabels) as SignalKind[]));

export const signalStatusLabels = {
  sent: 'Inviato',
  viewed: 'Visualizzato',
  accepted: 'Accettato',
  declined: 'Rifiutato',
  archived: 'Archiviato',
};
export type SignalStatus = keyof typeof signalStatusLabels;

/** All that a worker learns of a company that does not show itself. */
export const hiddenCompanyNames = {
  limited: 'Azienda con identità riservata',
  anonymous: 'Azienda anonima',
};

const code = 'INVALID_SIGNAL_RECEIPT';
export function invalidSignalReceipt(): never {
  throw createBackendError(503, code);
}

const targetMembers = { type: focusType, id: filledText(120), revision: text(1, 40) };
/** One version of a company's need, job or project. */
export const opportunityTarget = having(targetMembers);
export type OpportunityTarget = Checked<typeof opportunityTarget>;

/**
 * Nothing given means no target, while a value that is given but malformed throws. Only the three
 * members are copied, so whatever else the value holds does not go along.
 */
export function opportunityTargetRef(value: unknown): OpportunityTarget | null {
  if (value === null || value === undefined) return null;
  const { type, id, revision } = checkReply(opportunityTarget, value, code);
  return { type, id, revision };
}

const sourceMembers = {
  ...targetMembers,
  opportunity_scope: opportunityScope,
  title: filledText(200),
  changed: flag,
};
const description = text(0, 5000);
export const signalSource = exact({ ...sourceMembers, description });
/** As a practical test names it. */
export const testSource = exact({ ...sourceMembers, description: ifGiven(nullable(description)) });
export type SignalSource = Checked<typeof signalSource>;

/**
 * Stamps that must be there besides `sent_at`, which the shape itself demands. An archived signal
 * needs only its own, as it can be put away without an answer; an 'accepted' one whose `viewed_at`
 * is null is rejected.
 */
const stampsOfStatus = {
  sent: [],
  viewed: ['viewed_at'],
  accepted: ['viewed_at', 'accepted_at'],
  declined: ['viewed_at', 'declined_at'],
  archived: ['archived_at'],
} as const;

/**
 * Beyond the shape, three rules tie the members together. A company that is not visible may only
 * have sent a 'soft_interest' without a source, so an 'anonymous' 'project_proposal' is rejected.
 * A source must lie in the scope of its signal, and the status must have its stamps.
 */
export const rawSignal = also(
  having({
    id: uuidString,
    opportunity_scope: opportunityScope,
    signal_type: signalKind,
    identity_mode: identityMode,
    status: oneOf(...(Object.keys(signalStatusLabels) as SignalStatus[])),
    revision: integer(1),
    sent_at: dateTime,
    viewed_at: ifGiven(nullable(dateTime)),
    accepted_at: ifGiven(nullable(dateTime)),
    declined_at: ifGiven(nullable(dateTime)),
    archived_at: ifGiven(nullable(dateTime)),
    // Its revision goes with every step.
    source: ifGiven(nullable(signalSource)),
    worker: optional(anything),
    company: optional(anything),
  }),
  (one) =>
    (one.identity_mode === 'visible' || (one.signal_type === 'soft_interest' && !one.source)) &&
    (!one.source || one.source.opportunity_scope === one.opportunity_scope) &&
    stampsOfStatus[one.status].every((stamp) => one[stamp]),
);
type RawSignal = Checked<typeof rawSignal>;

export type OpportunitySignal = Omit<RawSignal, 'worker' | 'company'> & {
  /** For a company. */
  worker?: { id: string; full_name: string };
  /** For a worker. */
  company?: { name: string; context_type?: 'company'; context_id?: string };
};

export interface SignalPage {
  items: OpportunitySignal[];
  canManage: boolean;
  hasMore: boolean;
  nextCursor: Cursor;
}

export interface SignalFilters {
  talent_context_id?: string;
  signal_id?: string;
}

const visibleCompany = having({
  name: filledText(200),
  context_type: oneOf('company'),
  context_id: text(1),
});

function readSignal(raw: RawSignal, sent: OnPath & SignalFilters): OpportunitySignal {
  const { worker, company, ...signal } = raw;
  const path = sent.opportunity_scope;
  // Without a `signal_id` in the request the id is compared with itself and passes; with one, a
  // different signal is refused. The talent's id below is handled in the same way.
  if (raw.opportunity_scope !== path || raw.id !== (sent.signal_id ?? raw.id)) {
    invalidSignalReceipt();
  }
  if (sent.context_type === 'company') {
    const { id, full_name } = checkRadarWorker(worker, path);
    if (id !== (sent.talent_context_id ?? id)) invalidSignalReceipt();
    return { ...signal, worker: { id, full_name } };
  }
  // The name must be the fixed one for the mode, 'Azienda anonima' for 'anonymous', so a reply
  // that carries a real name is refused, not shown.
  if (raw.identity_mode !== 'visible') {
    const hidden = exact({ name: oneOf(hiddenCompanyNames[raw.identity_mode]) });
    return { ...signal, company: checkReply(hidden, company, code) };
  }
  const { name, context_type, context_id } = checkReply(visibleCompany, company, code);
  return { ...signal, company: { name, context_type, context_id } };
}

export function parseSignalPage(data: unknown, sent: OnPath & SignalFilters): SignalPage {
  const { context_type, context_id, opportunity_scope, expected_account_id: account_id } = sent;
  const signals = distinct(wholeList(rawSignal, radarPageSize), ({ id }) => id);
  const rule = also(
    having({ ...answering(sent), can_manage: flag, signals, ...pageEnd }),
    (page) => {
      const id = page.signals.at(-1)?.id;
      // A null or missing talent becomes undefined, to match a request that named none. When there
      // is more to read, the cursor must stay with the talent asked for, or the next page could
      // bring signals of others.
      const talent = page.next_cursor?.talent_context_id ?? undefined;
      return (
        leadsOn(page, { account_id, context_type, context_id, opportunity_scope, id }) &&
        (!page.has_more || talent === sent.talent_context_id)
      );
    },
  );
  const page = checkReply(rule, data, code);
  return {
    items: page.signals.map((raw) => readSignal(raw, sent)),
    canManage: page.can_manage,
    hasMore: page.has_more,
    nextCursor: page.next_cursor,
  };
}

const timelineLabels = {
  sent_at: 'Segnale inviato',
  viewed_at: 'Segnale visualizzato',
  accepted_at: 'Interesse accettato',
  declined_at: 'Interesse rifiutato',
  archived_at: 'Segnale archiviato',
};
export type SignalStamp = keyof typeof timelineLabels;

/** Newest first. */
export const signalTimeline = (signal: Partial<Record<SignalStamp, string | null>>) =>
  (Object.keys(timelineLabels) as SignalStamp[])
    .flatMap((key) => {
      // Null and missing stamps fall out here. With sent at 09:00, viewed at 10:00 and the rest
      // null, the result is viewed, then sent; the order goes by moment, not by text.
      const at = signal[key];
      return dateTime(at) ? [{ key, label: timelineLabels[key], at }] : [];
    })
    .sort((one, other) => Date.parse(other.at) - Date.parse(one.at));
