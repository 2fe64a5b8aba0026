/*
 * Describes the commands that can be sent about agreements and checks that a reply answers the
 * command it came for. `readReply` sends listings to the page check; other replies pass the
 * envelope and agreement checks first. A read must then return the agreement asked for, and a
 * write must be acknowledged as `acknowledges` defines it.
 */
import { call } from '#backend/call.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { manageAgreements } from '../adapter/agreements.records.ts';
import {
  type AgreementAction,
  type AgreementPage,
  type AgreementsMode,
  type ArchivedAgreement,
  checkAgreement,
  checkAgreementPage,
  checkAgreementResponse,
  type WorkAgreement,
} from './agreement.records.ts';

export type AgreementDetail = WorkAgreement | ArchivedAgreement;

export interface AgreementCreation {
  application_id: string;
  expected_revision: number;
  terms: Record<'date' | 'time_start' | 'time_end' | 'location', string> &
    Record<'unit_amount' | 'total_hours', number> & { date_end?: string | null };
  notes: string;
}

export interface PaymentDeclaration {
  payment_method: string;
  payment_reference: string;
}

type Step = { action: AgreementAction; agreement_id: string; expected_revision: number };
/**
 * Creating refers to an application, as there is no agreement yet; later steps refer to the
 * agreement. Both carry the revision they were based on.
 */
export type AgreementChange =
  ({ action: 'create' } & AgreementCreation) | (Step & Partial<PaymentDeclaration>);
/**
 * `mutation_id` marks a command as a write: the service looks for it to decide whether to tell its
 * listeners.
 */
export type AgreementAttempt = ProfileTarget & AgreementChange & { mutation_id: string };
export type AgreementListing = ProfileTarget & {
  action: AgreementsMode;
  cursor: AgreementPage['next_cursor'];
  limit: number;
};
export type AgreementCommand =
  AgreementListing | AgreementAttempt | (ProfileTarget & { action: 'get'; agreement_id: string });

function acknowledges(
  reply: Record<string, unknown>,
  seen: AgreementDetail,
  sent: AgreementAttempt,
) {
  if (reply.mutation_id !== sent.mutation_id || typeof reply.replayed !== 'boolean') return false;
  // A receipt has no `application_id`, so a redacted reply is accepted for a create on its
  // `mutation_id` alone.
  if (sent.action === 'create') return seen.redacted || seen.application_id === sent.application_id;
  // The step must have moved the agreement on: sent with `expected_revision` 3, a reply at 4 or
  // later counts, one still at 3 does not. A receipt is excused from the revision, not from the
  // id.
  return seen.id === sent.agreement_id && (seen.redacted || seen.revision > sent.expected_revision);
}

function readReply(data: unknown, command: AgreementCommand): AgreementPage | AgreementDetail {
  // Among the commands `limit` belongs to listings alone, so its presence selects the page check
  // and narrows the type.
  if ('limit' in command) return checkAgreementPage(data, command, command.action);
  const reply = checkAgreementResponse(data, command);
  const agreement = checkAgreement(reply.agreement, command, true);
  if (command.action === 'get') {
    if (agreement.id !== command.agreement_id) throw createBackendError(503, 'WRONG_AGREEMENT');
  } else if (!acknowledges(reply, agreement, command)) {
    throw createBackendError(503, 'INVALID_AGREEMENT_ACK');
  }
  return agreement;
}

export const agreementCalls = {
  manageAgreements: call<AgreementCommand>(manageAgreements).readsWith(readReply),
};
