/*
 * Reads a company's reality card and updates, publishes, pauses or unpublishes it. A change runs
 * write inside changeCompany: it compares versions, checks the values and, for publishing,
 * completeness, then stores the card with its new status. The card is read back afterwards, so
 * reads and changes share one reply shape.
 */
import {
  type Checked,
  count,
  either,
  exact,
  integer,
  nullable,
  oneOf,
  text,
} from '#core/data/exact.ts';
import {
  emptyRealityStatement,
  missingToPublish,
  realityProjection,
  realityStatusAfter,
} from '#features/company-management/reality/reality.records.ts';
import { realityStatement } from '#features/company-profile/reality/realityCard.records.ts';
import { realityCardVocabulary } from '#features/company-profile/reality/vocabulary.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import type { Tools } from '../../core/tools.ts';
import { findOwnRealityCard, writeRealityCard } from '../../domain/companies/reality.ts';
import { changeCompany, requireCompanyRight } from '../../domain/companies/rights.ts';
import { companyLinks, isAppliedLink } from '../../domain/jobs/catalog.ts';

const company = { context_type: oneOf('company'), context_id: text(1, 120) };
const asRead = { ...company, expected_revision: count };
const withCard = { ...asRead, card: realityStatement };
/**
 * Pausing and unpublishing carry no card, so sending one with them fails the exact match;
 * publishing also demands that attestation_confirmed is literally true.
 */
const change = either(
  exact({ ...asRead, action: oneOf('pause', 'unpublish') }),
  either(
    exact({ ...withCard, action: oneOf('update') }),
    exact({ ...withCard, action: oneOf('publish'), attestation_confirmed: oneOf(true) }),
  ),
);
const command = either(exact({ ...company, action: oneOf('get') }), change);

const responseDays = nullable(integer(1, 120));
const overtime = oneOf(...Object.keys(realityCardVocabulary.overtime_policy));
function write(tools: Tools, sent: Checked<typeof change>, hasAgreement: boolean): void {
  const stored = findOwnRealityCard(tools.db, sent.context_id);
  // A company without a card counts as version 0, so its first write must send 0. With version 3
  // stored, a caller still sending 2 gets 409 and overwrites nothing.
  if ((stored?.record_version ?? 0) !== sent.expected_revision) refuse(409, 'reality_changed');
  const card = 'card' in sent ? sent.card : undefined;
  // With a card, a missing response target passes as null, a given one must lie from 1 to 120, and
  // a missing overtime policy is tested as 'not_declared'. Without a card, one must already be
  // stored and be past draft.
  const isSound = card
    ? responseDays(card.response_target_days ?? null) &&
      overtime(card.overtime_policy ?? 'not_declared')
    : stored !== undefined && stored.publication_status !== 'draft';
  if (!isSound) refuse(400, 'invalid_reality_card');
  if (
    sent.action === 'publish' &&
    Object.keys(missingToPublish(sent.card, hasAgreement)).length > 0
  )
    refuse(400, 'reality_incomplete');
  // For pause and unpublish card is undefined here, so only the new status is supplied.
  writeRealityCard(tools, sent.context_id, realityStatusAfter[sent.action], card);
}

export default defineProcedure({
  name: 'manage_company_reality',
  actor: 'context',
  anyRole: ({ action }) => action === 'get',
  accepts: command,
  check: realityProjection,
  handler(call) {
    const { db, account, context, payload } = call;
    const right = payload.action === 'get' ? 'can_view' : 'can_manage_identity';
    const { role, can_manage_identity } = requireCompanyRight(db, account.id, context.id, right);
    const has_active = companyLinks(db, context.id).some(isAppliedLink);
    if (payload.action !== 'get')
      changeCompany(call, context.id, () => write(call, payload, has_active));
    // The fallback has record_version 0, the number write expects back for a first save.
    return {
      ok: true as const,
      permissions: { role, can_read: true as const, can_edit: can_manage_identity },
      card: findOwnRealityCard(db, context.id) ?? {
        ...emptyRealityStatement,
        company_id: context.id,
        publication_status: 'draft' as const,
        record_version: 0,
      },
      ccnl_policy: { has_active },
    };
  },
});
