/*
 * Builds the list of collective agreements for a company's public page. Links that are public and
 * applied are picked first, then each is joined with its agreement and its currently valid levels,
 * within limits on both lists.
 */
import type { PublicCollectiveAgreement } from '#features/company-profile/agreements/agreement.records.ts';
import type { Moment } from '../jobs/announcements.ts';
import { agreementLevels, companyLinks, findAgreement, isAppliedLink } from '../jobs/catalog.ts';

/** Clients refuse a page with more. */
const limits = { agreements: 200, levelsOfOne: 300, levels: 1000 };

/** The agreements that a company applies and shows, each with the levels that are valid today. */
export function publicAgreementsOf({ db, now }: Moment, companyId: string) {
  const links = companyLinks(db, companyId).filter((link) => link.is_public && isAppliedLink(link));
  // Shared by all agreements and used up in their order. If the first three take 300 levels each,
  // the fourth gets at most 100, and those after it are still listed, but with no levels once
  // nothing is left.
  let room = limits.levels;
  return links.slice(0, limits.agreements).map((link): PublicCollectiveAgreement => {
    const agreement = findAgreement(db, link.collective_agreement_id)!;
    // The first ten characters of `now` are its date, which is what validity is judged by.
    const levels = agreementLevels(db, agreement.id, now.slice(0, 10))
      .filter((one) => one.effective_on_requested_date && one.verification_status !== 'superseded')
      .slice(0, Math.min(room, limits.levelsOfOne));
    room -= levels.length;
    return {
      company_id: companyId,
      company_collective_agreement_id: link.id,
      collective_agreement_id: agreement.id,
      is_primary: link.is_primary,
      company_declaration_status: link.status === 'verified' ? 'verified' : 'declared',
      application_scope: link.application_scope,
      name: agreement.name,
      cnel_code: agreement.cnel_code,
      agreement_family: agreement.agreement_family,
      scope_description: agreement.scope_description,
      status: agreement.status,
      source_updated_at: agreement.source_updated_at,
      source_url: agreement.source_url,
      levels,
    };
  });
}
