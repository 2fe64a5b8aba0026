/*
 * Lets a company declare which collective agreements it applies: the shape of the command, the
 * list of declarations, and the one function that adds, changes or removes them. Each write names
 * the revision it was based on, and is refused with a conflict if the link, or the principal link
 * it would replace, has changed since.
 */
import {
  type Checked,
  count,
  exact,
  flag,
  maybe,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import {
  ccnlTextLimits,
  maxAgreementLinks,
} from '#features/company-management/agreements/ccnl.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { companyLinks, findAgreement } from '../jobs/catalog.ts';

export const declarationCommand = exact({
  context_type: oneOf('company'),
  context_id: text(1, 120),
  action: oneOf('list', 'add', 'update', 'remove'),
  include_removed: optional(flag),
  collective_agreement_id: optional(text(1, 120)),
  link_id: optional(text(1, 120)),
  expected_revision: optional(count),
  expected_primary: maybe(exact({ id: text(1, 120), record_version: count })),
  is_primary: optional(flag),
  is_public: optional(flag),
  application_scope: optional(text(0, ccnlTextLimits.application_scope)),
  company_agreement_present: optional(flag),
  company_agreement_note: optional(text(0, ccnlTextLimits.company_agreement_note)),
});

/**
 * Removed links are not filtered out here. Each link must point to an existing agreement, whose
 * name, code and family are repeated beside it.
 */
export const declarationsOf = (db: Database, companyId: string) =>
  companyLinks(db, companyId).map((link) => {
    const agreement = findAgreement(db, link.collective_agreement_id)!;
    const { name: agreement_name, cnel_code, agreement_family } = agreement;
    return { ...link, agreement, agreement_name, cnel_code, agreement_family };
  });

/** Gives the id of the link that it changed. */
export function writeDeclaration(
  { db, now }: Tools,
  sent: Checked<typeof declarationCommand>,
): string {
  const { action, context_id: company_id, expected_primary } = sent;
  const links = companyLinks(db, company_id);
  // An addition is matched by agreement and not by link, so adding one that was removed earlier
  // revives its row instead of making a second.
  const link = links.find((one) =>
    action === 'add'
      ? one.collective_agreement_id === sent.collective_agreement_id
      : one.id === sent.link_id,
  );
  const isChangeable = action === 'add' || (link && link.status !== 'removed');
  // A link that doesn't exist counts as revision 0: a first addition must send 0, while reviving a
  // link at revision 4 must send 4. Leaving the revision out is refused.
  const isAsRead = (link?.record_version ?? 0) === sent.expected_revision;
  if (!isChangeable || !isAsRead || link?.status === 'suspended') refuse(409, 'link_changed');
  const revise = (row: { id: string; record_version: number }, change: object) =>
    db.update('ccnl_company_link', row.id, { ...change, record_version: row.record_version + 1 });

  if (link && action === 'remove') {
    // Clients count removed links too when they look for a second principal one.
    revise(link, { status: 'removed', is_primary: false });
    return link.id;
  }

  const agreementId = link?.collective_agreement_id ?? sent.collective_agreement_id ?? '';
  const agreement = findAgreement(db, agreementId) ?? refuse(400, 'agreement_not_found');
  // Unless the command says otherwise, a link stays what it was. Removal cleared the mark, so a
  // revived link is principal only if asked for.
  const is_primary = sent.is_primary ?? link?.is_primary ?? false;
  if (is_primary) {
    if (!agreement.is_primary_selectable) refuse(400, 'agreement_not_principal');
    const principal = links.find((one) => one.is_primary);
    // With no principal link, both sides are undefined and match when the client expected none.
    // Otherwise id and revision must both agree.
    const isKnown =
      principal?.id === expected_primary?.id &&
      principal?.record_version === expected_primary?.record_version;
    if (!isKnown) refuse(409, 'principal_changed');
    // The former principal steps down before the new one is written, and its revision rises too.
    // If it is this very link, it is left to the single write below.
    if (principal && principal !== link) revise(principal, { is_primary: false });
  }
  const declared = {
    // What was verified was the declaration before this change.
    status: 'declared',
    is_primary,
    is_public: sent.is_public,
    application_scope: sent.application_scope?.trim(),
    company_agreement_present: sent.company_agreement_present,
    company_agreement_note: sent.company_agreement_note?.trim(),
    agreement_version: agreement.record_version,
  };
  if (link) {
    revise(link, declared);
    return link.id;
  }
  // Only a new row is held to the limit; changing or reviving a link adds none.
  if (links.length >= maxAgreementLinks) refuse(400, 'too_many_agreements');
  const id = newId();
  const row = { id, company_id, collective_agreement_id: agreement.id, created_at: now };
  db.insert('ccnl_company_link', { ...row, ...declared });
  return id;
}
