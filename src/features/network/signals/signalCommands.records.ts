/*
 * Defines what may be done with an opportunity signal and how the backend's answer to it is
 * believed. A choice made on a page goes through buildSignalCommand, which checks it against that
 * page and adds what the server needs to compare. The command then leaves through signalCalls, and
 * its reply comes back through checkSignalWriteReceipt, which refuses one that does not match the
 * command sent. Listing uses the same procedure, but its reply is only parsed as a page.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { rpc } from '#backend/operation.records.ts';
import { contextType } from '#core/data/exact.ts';
import type { PlainRecord } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { type Cursor, onPath, type OnPath } from '../radar/radar.records.ts';
import {
  invalidSignalReceipt,
  type OpportunitySignal,
  type OpportunityTarget,
  opportunityTargetRef,
  parseSignalPage,
  type SignalFilters,
  signalKind,
  type SignalKind,
  type SignalPage,
  type SignalStatus,
} from './signal.records.ts';

export type SignalStep = 'viewed' | 'accepted' | 'declined' | 'archive';

interface Sending {
  action: 'send';
  talent_context_id: string;
  signal_type: SignalKind;
  source?: OpportunityTarget;
}
interface Step {
  action: SignalStep;
  signal_id: string;
}
/** What a person asks for. */
export type SignalChoice = Sending | Step;
export type SignalCommand =
  | (Sending & { client_request_id: string })
  | (Step & { expected_revision: number; expected_source_revision?: string });

export const awaitsAnswer = (status: SignalStatus) => status === 'sent' || status === 'viewed';

/** What this side may do with a signal now. */
export function signalSteps(status: SignalStatus, side: ContextType): SignalStep[] {
  // Archived is the end state: with no steps left, buildSignalCommand refuses whatever is asked of
  // the signal.
  if (status === 'archived') return [];
  if (side === 'worker' && status === 'sent') return ['viewed', 'accepted', 'declined', 'archive'];
  if (side === 'worker' && status === 'viewed') return ['accepted', 'declined', 'archive'];
  // Reached by the side that is not the worker for a signal not yet archived, and by the worker
  // once the signal no longer awaits an answer.
  return ['archive'];
}

export const statusAfter = (step: SignalStep) => (step === 'archive' ? 'archived' : step);

/**
 * Turns a choice into a command using the page it was made on, so the revisions sent are those the
 * person was looking at. The calls to invalidSignalReceipt end the function; the code below them
 * relies on that, for instance when it reads signal.id.
 */
export function buildSignalCommand(
  page: SignalPage,
  side: ContextType,
  choice: SignalChoice,
): SignalCommand {
  if (!page.canManage) invalidSignalReceipt();
  if (choice.action === 'send') {
    const { action, talent_context_id, signal_type } = choice;
    if (side !== 'company' || !talent_context_id || !signalKind(signal_type)) {
      invalidSignalReceipt();
    }
    const source = opportunityTargetRef(choice.source);
    // Made once per built command. The receipt must carry the same id, so resending has to reuse
    // the command and not build another.
    const client_request_id = crypto.randomUUID();
    return { action, talent_context_id, signal_type, ...(source && { source }), client_request_id };
  }
  const signal = page.items.find(({ id }) => id === choice.signal_id);
  if (!signal || !signalSteps(signal.status, side).includes(choice.action)) invalidSignalReceipt();
  return {
    action: choice.action,
    signal_id: signal.id,
    expected_revision: signal.revision,
    ...(signal.source && { expected_source_revision: signal.source.revision }),
  };
}

/**
 * Compares a receipt with its command. A step must raise the revision by exactly one: accepting at
 * revision 3 is confirmed by revision 4 with status accepted, and a reply marked duplicate is
 * refused.
 */
function confirms(reply: PlainRecord, signal: OpportunitySignal, sent: SignalCommand): boolean {
  if (sent.action !== 'send') {
    return (
      reply.duplicate === false &&
      signal.id === sent.signal_id &&
      signal.revision === sent.expected_revision + 1 &&
      signal.status === statusAfter(sent.action)
    );
  }
  // A first send must come back untouched: still sent, at revision 1, with the source revision it
  // was sent with. Two missing sources compare as equal.
  const isNew =
    signal.status === 'sent' &&
    signal.revision === 1 &&
    signal.source?.revision === sent.source?.revision;
  return (
    reply.client_request_id === sent.client_request_id &&
    signal.signal_type === sent.signal_type &&
    signal.worker?.id === sent.talent_context_id &&
    signal.source?.type === sent.source?.type &&
    signal.source?.id === sent.source?.id &&
    // A repeated one is answered with the signal as it is now.
    (reply.duplicate === true || (reply.duplicate === false && isNew))
  );
}

export function checkSignalWriteReceipt(data: unknown, sent: OnPath & SignalCommand): SignalPage {
  const { context_type, context_id, opportunity_scope } = sent;
  const page = parseSignalPage(data, { context_type, context_id, opportunity_scope });
  const reply = data as PlainRecord;
  // A write concerns one signal, so an empty page, several items or a page with more to come
  // confirms nothing.
  const signal = page.items.length === 1 && !page.hasMore ? page.items[0] : undefined;
  const isAbout = signal && reply.action === sent.action && reply.signal_id === signal.id;
  return isAbout && confirms(reply, signal, sent) ? page : invalidSignalReceipt();
}

type Listing = SignalFilters & { action: 'list'; limit: number; cursor: Cursor };

export const signalCalls = {
  manageSignals: call<OnPath & (Listing | SignalCommand)>(
    rpc('manage_opportunity_signals', 'INVALID_SIGNAL_SCOPE', [
      ...onPath(contextType, 'INVALID_SIGNAL_SCOPE'),
      passed('action', 'talent_context_id', 'signal_id', 'limit', 'cursor'),
      passed('signal_type', 'source', 'client_request_id'),
      passed('expected_revision', 'expected_source_revision'),
    ]),
  ).readsWith((data, sent) =>
    sent.action === 'list' ? parseSignalPage(data, sent) : checkSignalWriteReceipt(data, sent),
  ),
};
export type SignalsService = Operations<typeof signalCalls>;
