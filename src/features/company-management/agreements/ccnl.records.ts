/*
 * Defines what a valid reply about a company's agreements looks like, and how commands on them are
 * built and confirmed. A reply is checked as a whole before its links are used. buildCcnlCommand
 * adds the revisions last read to an input, and showsCcnlCommand later tells from a list of links
 * whether that input took effect. keepRemovedLinks carries removed links over from one reply to
 * the next, because adding an agreement again needs the old link's revision.
 */
import {
  also,
  type Checked,
  checkReply,
  distinct,
  flag,
  having,
  integer,
  maybe,
  oneOf,
  text,
  wholeList,
  writtenText,
} from '#core/data/exact.ts';
import { reflects } from '#core/data/reflects.ts';
import { allOfCompany, conditionPermissions, lacking } from '../section/section.records.ts';

export const maxAgreementLinks = 200;
/**
 * The form takes its maximum lengths from here.
 */
export const ccnlTextLimits = { application_scope: 1000, company_agreement_note: 1600 };

const words = maybe(writtenText);
/**
 * Only the id is demanded. The rest may be missing, so readers need a fallback for the name and
 * the code.
 */
const entry = having({
  id: text(1),
  name: words,
  cnel_code: words,
  agreement_family: words,
  is_primary_selectable: maybe(flag),
  scope_description: words,
  source_url: words,
});
/** An agreement of the catalogue. */
export type CatalogEntry = Checked<typeof entry>;

/**
 * The agreement inside a link must be the one that the link names; otherwise a card would show one
 * contract and change another. The names listed last are fields that a row must lack.
 */
const link = also(
  lacking(
    having({
      id: text(1),
      company_id: text(1),
      collective_agreement_id: text(1),
      record_version: integer(1),
      status: oneOf('declared', 'verified', 'removed', 'suspended'),
      is_primary: flag,
      is_public: flag,
      agreement: entry,
      agreement_name: words,
      cnel_code: words,
      agreement_family: words,
      application_scope: words,
      company_agreement_present: maybe(flag),
      company_agreement_note: words,
      catalog_changed: maybe(flag),
    }),
    [
      'agreement_snapshot',
      'verification_reference',
      'verified_by_access_id',
      'declared_by_access_id',
      'last_actor_access_id',
    ],
  ),
  (row) => row.agreement.id === row.collective_agreement_id,
);
export type CompanyAgreementLink = Checked<typeof link>;

const verifying = having({ can_verify: flag });

/**
 * Three rules go beyond the single fields: who can verify must also be able to edit, link ids do
 * not repeat, and at most one link is primary. The last counts links of every status, so a removed
 * one still marked as primary would clash with the current one.
 */
export const ccnlProjection = having({
  ok: oneOf(true),
  permissions: also(
    conditionPermissions,
    (rights) => verifying(rights) && (rights.can_edit || !rights.can_verify),
  ),
  agreements: also(
    distinct(wholeList(link, maxAgreementLinks), ({ id }) => id),
    (links) => links.filter((one) => one.is_primary).length <= 1,
  ),
  /** The link that a command changed. */
  agreement: maybe(link),
});
export type CompanyCcnlProjection = Checked<typeof ccnlProjection>;

export const invalidCcnl = 'INVALID_COMPANY_CCNL_PROJECTION';

/**
 * Also demands that the listed links belong to the company asked for, so a reply about another
 * company is refused.
 */
export const validateCompanyCcnlProjection = (data: unknown, companyId: string) =>
  checkReply(
    also(ccnlProjection, ({ agreements }) => allOfCompany(agreements, companyId)),
    data,
    invalidCcnl,
  );

export interface Declaration {
  is_primary: boolean;
  is_public: boolean;
  application_scope: string;
  company_agreement_present: boolean;
  company_agreement_note: string;
}

/**
 * The declaration is partial because a remove needs no more than the action and the link's id.
 */
export interface CcnlInput extends Partial<Declaration> {
  action: 'add' | 'update' | 'remove';
  link_id?: string;
  collective_agreement_id?: string;
}

export interface CcnlCommand extends CcnlInput {
  expected_revision: number;
  /**
   * Left out when the command claims no primary place, null when it does and no link holds that
   * place, and otherwise the link that holds it.
   */
  expected_primary?: { id: string; record_version: number } | null;
}

/** Adds the revisions that were read: of the link, and of the principal one that it would replace. */
export function buildCcnlCommand(
  input: CcnlInput,
  links: readonly CompanyAgreementLink[],
): CcnlCommand {
  const { action, link_id, collective_agreement_id, ...declaration } = input;
  if (!['add', 'update', 'remove'].includes(action)) throw new Error('Operazione non disponibile.');
  const found = links.find((one) =>
    action === 'add' ? one.collective_agreement_id === collective_agreement_id : one.id === link_id,
  );
  const isGone = action === 'update' && found?.status === 'removed';
  // An add may find nothing, or a removed link that it brings back. An update or a remove needs
  // its link, an update cannot revive a removed one, and a suspended link takes no command.
  if ((!found && action !== 'add') || found?.status === 'suspended' || isGone) {
    throw new Error('Aggiorna l’elenco prima di modificare.');
  }
  // A first add expects revision 0; adding again over a removed link at version 4 expects 4.
  const command = {
    action,
    expected_revision: found?.record_version ?? 0,
    ...(action === 'add' ? { collective_agreement_id } : { link_id }),
  };
  if (action === 'remove') return command;
  // An input that does not mention is_primary keeps the link's present place, but a removed link
  // has none to keep.
  const isPrincipal = input.is_primary ?? (found?.is_primary && found.status !== 'removed');
  // This may be the very link being updated; its own id and version are then sent.
  const principal = links.find((one) => one.is_primary);
  const expected_primary = principal
    ? { id: principal.id, record_version: principal.record_version }
    : null;
  return { ...command, ...declaration, ...(isPrincipal && { expected_primary }) };
}

/** Whether the links show that a command was carried out. */
export function showsCcnlCommand(
  { agreements }: CompanyCcnlProjection,
  { action, link_id, collective_agreement_id, ...declaration }: CcnlInput,
): boolean {
  const found = agreements.find((one) =>
    action === 'add' ? one.collective_agreement_id === collective_agreement_id : one.id === link_id,
  );
  // A link that was not found counts as not applied, which is what a remove hopes for.
  const isApplied = found !== undefined && isAppliedLink(found);
  // A remove also holds when the link is still listed as removed or suspended. The other actions
  // need an applied link that matches the values declared.
  return action === 'remove' ? !isApplied : isApplied && reflects(found, declaration);
}

/** A command's reply leaves removed links out, but adding one again needs its revision. */
export function keepRemovedLinks(
  reply: CompanyCcnlProjection,
  before: readonly CompanyAgreementLink[],
): CompanyCcnlProjection {
  // Copied first, so that the pushes below leave the checked reply unchanged.
  const agreements = [...reply.agreements];
  // The link that the command changed is looked at too, since a remove may return it there and not
  // in the list. A link whose id is already listed is not added, so the newer row stands and ids
  // stay unique.
  for (const one of reply.agreement ? [...before, reply.agreement] : before) {
    if (one.status === 'removed' && !agreements.some(({ id }) => id === one.id))
      agreements.push(one);
  }
  return { ...reply, agreements };
}

/**
 * Suspended and removed links do not count as applied.
 */
export const isAppliedLink = ({ status }: CompanyAgreementLink) =>
  status === 'declared' || status === 'verified';

/** Only national agreements of the public catalogue carry pay tables. */
export const hasLevels = (row: CompanyAgreementLink) =>
  Boolean(row.cnel_code) && (row.is_primary || row.agreement_family === 'national_collective');
