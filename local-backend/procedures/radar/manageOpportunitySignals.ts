/*
 * Lets a company send a signal to a worker, lets the two sides move it through its steps, and
 * lists the signals on one path. A send stores a row and notifies the worker; a step first checks
 * that the caller has seen the current signal and opportunity, then updates the row and informs
 * those concerned. Both then answer with the signal read again, so the reply shows what was
 * stored. A repeated send is answered from the remembered signal id and creates no second signal.
 */
import {
  type Checked,
  either,
  exact,
  having,
  integer,
  list,
  oneOf,
  optional,
  text,
  uuidString,
} from '#core/data/exact.ts';
import {
  opportunityTarget,
  rawSignal,
  signalKind,
} from '#features/network/signals/signal.records.ts';
import {
  awaitsAnswer,
  signalSteps,
  statusAfter,
} from '#features/network/signals/signalCommands.records.ts';
import notifications from '../../channels/notifications.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { type Context, mayAct } from '../../domain/contexts.ts';
import { notify } from '../../domain/notifications.ts';
import { requireOpportunity } from '../../domain/radar/opportunities.ts';
import { pageOf, pagingMembers, pathMembers } from '../../domain/radar/pages.ts';
import {
  type Approach,
  isConsented,
  signalRecord,
  type SignalRow,
  signalsOf,
  sourceOf,
} from '../../domain/radar/signals.ts';
import { companyRadar } from '../../domain/radar/talents.ts';

const listing = exact({
  ...pathMembers,
  ...pagingMembers,
  action: oneOf('list'),
  talent_context_id: optional(text(1, 120)),
  signal_id: optional(uuidString),
});
/**
 * The context_type comes after pathMembers so that it narrows the one given there: a worker's send
 * does not match this shape at all.
 */
const sending = exact({
  ...pathMembers,
  context_type: oneOf('company'),
  action: oneOf('send'),
  talent_context_id: text(1, 120),
  signal_type: signalKind,
  source: optional(opportunityTarget),
  client_request_id: uuidString,
});
/**
 * The expected_source_revision is left out for a signal without an opportunity; takeStep then
 * compares undefined with undefined and goes on.
 */
const step = exact({
  ...pathMembers,
  action: oneOf('viewed', 'accepted', 'declined', 'archive'),
  signal_id: uuidString,
  expected_revision: integer(1),
  expected_source_revision: optional(text(1, 40)),
});
const command = either(listing, either(sending, step));
const answer = having({ signals: list(rawSignal), signal_id: optional(uuidString) });

type Call = Tools & { context: Context; payload: Checked<typeof command> };

const titles = {
  opportunity_signal_received: 'Nuovo segnale Radar',
  opportunity_signal_response: 'Risposta a un segnale Radar',
};

/** Names nobody: the client refuses an inbox whose notice of a signal says more than this. */
function tell(call: Call, signal: Approach & { id: string }, status: string): void {
  // Only 'sent' goes to the worker. Any other status counts as an answer and goes to the company,
  // so callers must pass nothing but 'sent', 'accepted' or 'declined'.
  const isNew = status === 'sent';
  const type = isNew ? 'opportunity_signal_received' : 'opportunity_signal_response';
  notify(call, {
    to: isNew
      ? { type: 'worker', id: signal.worker_id }
      : { type: 'company', id: signal.company_id },
    type,
    title: titles[type],
    message: 'Apri Quillorant per verificare il segnale e i consensi attuali.',
    entity: { type: 'opportunity_signal', id: signal.id },
    metadata: { reference_id: signal.id, radar_event: signal.opportunity_scope, status },
  });
}

/** By a notice of its own, since those of a signal have fixed words, which would promise an answer or a new one. */
function tellOfEnd(call: Call, { id, worker_id }: SignalRow): void {
  // The entity type differs from the one in tell, so putAwayAnswers, which looks for
  // 'opportunity_signal', does not touch this notice.
  notify(call, {
    to: { type: 'worker', id: worker_id },
    type: 'system',
    title: 'Segnale Radar chiuso',
    message:
      'Un’azienda ha archiviato il segnale che ti aveva inviato: non serve più una risposta.',
    entity: { type: 'radar_signal', id },
  });
}

/** A company's notices are about answers. They stay unread until it puts the signal away itself. */
const putAwayAnswers = `UPDATE notification SET is_read = 1, archived_at = ?
  WHERE entity_type = 'opportunity_signal' AND entity_id = ? AND recipient_context_id = ?
    AND archived_at IS NULL`;

/**
 * The path is part of the lookup: the id of a 'flash' signal asked for under 'career' ends in
 * requireSignal's 404.
 */
const signalsOnPath = ({ db, context, payload }: Call) =>
  signalsOf(db, context).filter((one) => one.opportunity_scope === payload.opportunity_scope);

const requireSignal = (call: Call, id: string) =>
  signalsOnPath(call).find((one) => one.id === id) ?? refuse(404, 'signal_not_found');

function send(call: Call, sent: Checked<typeof sending>): string {
  const { db, context, now, hint } = call;
  const { talent_context_id: worker_id, opportunity_scope, signal_type } = sent;
  // The mode is stored with the signal, so a company that becomes visible later does not unveil
  // the signals it sent while anonymous.
  const { identity_mode } = companyRadar(db, context.id);
  const company_id = context.id;
  const signal = {
    id: newId(),
    company_id,
    worker_id,
    opportunity_scope,
    signal_type,
    identity_mode,
  };
  // Short of full visibility, only a 'soft_interest' without an opportunity may be sent; a
  // 'hiring_intent' or any source gives 403.
  if (identity_mode !== 'visible' && (signal_type !== 'soft_interest' || sent.source)) {
    refuse(403, 'visible_identity_required');
  }
  // A worker who does not accept this signal is reported as not found, so the sender does not
  // learn that consent was the reason.
  if (!isConsented(db, signal)) refuse(404, 'talent_not_found');
  const linked =
    sent.source && requireOpportunity(call, company_id, opportunity_scope, sent.source, 'isPublic');
  // Keeps the opportunity's revision and title as they were at sending, so that a later change to
  // it can be noticed.
  const source = linked && {
    ...{ type: linked.type, id: linked.id, revision: linked.revision },
    title: linked.title,
  };
  db.insert('radar_signal', { ...signal, source, sent_at: now });
  tell(call, signal, 'sent');
  hint(notifications, company_id);
  return signal.id;
}

function takeStep(call: Call, sent: Checked<typeof step>): string {
  const { db, context, now, hint } = call;
  const signal = requireSignal(call, sent.signal_id);
  // Of two callers who both saw revision 1, the first raises it to 2 and the second gets 409
  // instead of overwriting that step.
  if (signal.revision !== sent.expected_revision) refuse(409, 'signal_changed');
  // An opportunity edited since the caller read it also stops the step, so nobody accepts terms
  // they have not seen.
  if (sourceOf(call, signal)?.revision !== sent.expected_source_revision) {
    refuse(409, 'opportunity_changed');
  }
  // Which steps are allowed depends on the present status and on the side that acts. Coming after
  // the revision checks, this judges only callers who are up to date.
  if (!signalSteps(signal.status, context.type).includes(sent.action))
    refuse(403, 'step_not_allowed');
  const status = statusAfter(sent.action);
  const isAnswer = status === 'accepted' || status === 'declined';
  // The new status names its own time column: 'accepted' fills accepted_at. An answer given
  // without a 'viewed' step also fills viewed_at, while an earlier viewing time is kept.
  db.update('radar_signal', signal.id, {
    status,
    revision: signal.revision + 1,
    ...(isAnswer && { viewed_at: signal.viewed_at ?? now }),
    [`${status}_at`]: now,
  });
  // An answer is a notice to the company; other steps only hint that something changed.
  if (isAnswer) tell(call, signal, status);
  else hint(notifications, signal.company_id);
  if (context.type === 'company') {
    db.run(putAwayAnswers, now, signal.id, context.id);
    // The signal was read before the update, so its status is the one the step started from.
    // Archiving a signal that still awaited an answer tells the worker; archiving an accepted one
    // does not.
    if (awaitsAnswer(signal.status)) tellOfEnd(call, signal);
  }
  hint(notifications, signal.worker_id);
  return signal.id;
}

function page(call: Call, signals: SignalRow[]) {
  const { context_type, context_id, opportunity_scope } = call.payload;
  return {
    ...{ ok: true, context_type, context_id, opportunity_scope },
    can_manage: mayAct(call.context),
    signals: signals.map((one) => signalRecord(call, call.context, one)),
  };
}

/**
 * Shaped like a list page with one signal, so a client can read both alike. requireSignal runs
 * again here, so a signal no longer visible to the caller gives 404, even for a repeated send.
 */
const receipt = (call: Call, signal_id: string, duplicate: boolean) => ({
  ...page(call, [requireSignal(call, signal_id)]),
  ...{ has_more: false, next_cursor: null, action: call.payload.action, signal_id, duplicate },
  ...(call.payload.action === 'send' && { client_request_id: call.payload.client_request_id }),
});

export default defineProcedure({
  name: 'manage_opportunity_signals',
  actor: 'context',
  anyRole: ({ action }) => action === 'list',
  accepts: command,
  check: answer,
  // Only a send carries a key. Steps need none: repeating one brings an outdated revision and is
  // refused with 409.
  idempotency: (payload) => (payload.action === 'send' ? payload.client_request_id : null),
  handler(call): Checked<typeof answer> {
    const { payload } = call;
    if (payload.action === 'send') return receipt(call, send(call, payload), false);
    if (payload.action !== 'list') return receipt(call, takeStep(call, payload), false);
    const { context_type, context_id, opportunity_scope, talent_context_id = null } = payload;
    // A filter that was not given falls back to the signal's own value, so its comparison holds
    // for every signal.
    const found = signalsOnPath(call).filter(
      ({ id, worker_id }) =>
        id === (payload.signal_id ?? id) && worker_id === (talent_context_id ?? worker_id),
    );
    const account_id = call.account.id;
    const { items, ...end } = pageOf(found, payload, {
      list: { account_id, context_type, context_id, opportunity_scope, talent_context_id },
      idOf: ({ id }) => id,
      // Newest first; the id separates signals sent at the same moment.
      positionOf: ({ sent_at, id }) => `${sent_at} ${id}`,
      descending: true,
    });
    return { ...page(call, items), ...end };
  },
  // Only the id is kept, so again builds the reply from the signal's present state. It is present
  // here because only sends are remembered, and their receipt sets it.
  remember: ({ signal_id }) => ({ signal_id: signal_id! }),
  again: (call) => receipt(call, call.first.signal_id, true),
});
