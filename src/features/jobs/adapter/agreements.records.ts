/*
 * Maps each action on a work agreement to a request for the same backend function. Reads carry the
 * acting profile and their members; changes also carry the attempt.
 */
import { actor, passed } from '#backend/commandParts.records.ts';
import { byAction, needed, rpc } from '#backend/operation.records.ts';
import { attemptId, integer, text } from '#core/data/exact.ts';

const refusal = 'INVALID_AGREEMENT_PAYLOAD';
const acting = actor(refusal, text(1));
/**
 * Only changes include these, `create` among them, so it too must send a revision of at least 1.
 */
const attempt = [
  needed('expected_revision', integer(1), 'INVALID_AGREEMENT_ATTEMPT'),
  needed('mutation_id', attemptId, 'INVALID_AGREEMENT_ATTEMPT'),
];

/** What an agreement says is judged by the backend, which knows whose turn it is. */
const read = (...members: readonly string[]) =>
  rpc('manage_work_agreements', refusal, [...acting, passed(...members)]);
const change = (...members: readonly string[]) =>
  rpc('manage_work_agreements', refusal, [...acting, ...attempt, passed(...members)]);
/**
 * Five actions share this request, as they need only the agreement and differ by name.
 */
const step = change('agreement_id');

export const manageAgreements = byAction(
  {
    list: read('cursor', 'limit'),
    eligible: read('cursor', 'limit'),
    get: read('agreement_id'),
    create: change('application_id', 'terms', 'notes'),
    confirm_terms: step,
    request_completion: step,
    confirm_completion: step,
    report_payment: change('agreement_id', 'payment_method', 'payment_reference'),
    confirm_payment: step,
    dispute: step,
  },
  refusal,
);
