/*
 * Builds the page of a company for one viewer out of a sight that was settled beforehand. It
 * starts from a bare page with a name and no rights, and returns that alone when the company is
 * not operating. Otherwise the fuller parts are laid over it, and the sight's section flags decide
 * which of them are filled. No right is worked out here: even a team member gets the visitor's
 * permissions.
 */
import type { Checked } from '#core/data/exact.ts';
import { summarizeAgreements } from '#features/company-profile/agreements/agreement.records.ts';
import type {
  companyPublicProjection,
  PublicCompany,
} from '#features/company-profile/page/projection.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Tools } from '../../core/tools.ts';
import { followerCount } from '../follows.ts';
import { openJobsOf } from '../jobs/search.ts';
import { reviewsSummaryOf } from '../reviews.ts';
import { publicAgreementsOf } from './agreements.ts';
import { publicNeeds, publicProjects } from './collections.ts';
import { realityReceiptFor } from './reality.ts';
import type { CompanySight } from './sight.ts';

type Projection = Checked<typeof companyPublicProjection>;

/** All that a paused or closed company shows, and what the page of any other is built on. */
function barePage({ company, sections }: CompanySight, preview: boolean): Projection {
  // The sight carries the whole stored company, private data included, so fields are picked by
  // name. Spreading `company` here would send all of it to the viewer.
  const { id, name, alias, lifecycle_state } = company;
  return {
    ok: true,
    publicView: true,
    isOwner: false,
    ownerResolved: true,
    publicPreview: preview,
    company: { id, name, alias, lifecycle_state },
    capabilities: { profile: true },
    permissions: {
      role: null,
      can_edit_profile: false,
      can_manage_identity: false,
      can_manage_privacy: false,
      can_manage_members: false,
      can_view_internal: false,
    },
    sectionAccess: sections,
    publicData: { projects: [], needs: [] },
  };
}

/**
 * A closed section spreads `false`, which adds no key, so the viewer gets no `contact_info` at all
 * and not an empty one. `website` goes with the social links, not with the contacts. A suspended
 * badge counts as not verified.
 */
function sharedDetails({ company, sections }: CompanySight): Omit<PublicCompany, 'id'> {
  const { email, phone, website, social_links, culture_description } = company;
  return {
    description: company.description,
    industry: company.industry,
    city: company.city,
    employee_count: company.employee_count,
    logo_asset_id: company.logo_asset_id,
    cover_asset_id: company.cover_asset_id,
    is_verified: company.verification_badge_status === 'active',
    profile_layout: company.profile_layout,
    accepts_spontaneous_applications: company.accepts_spontaneous_applications,
    accepts_collaboration_proposals: company.accepts_collaboration_proposals,
    ...(sections.culture && { culture_description }),
    ...(sections.contact_info && { contact_info: { email, phone } }),
    ...(sections.social_links && { website, social_links }),
  };
}

/** A company's page for one viewer. What they may not see is left out here, never by the client. */
export function projectCompany(tools: Tools, sight: CompanySight, preview = false): Projection {
  const bare = barePage(sight, preview);
  // It must come before the reads below: they would otherwise collect content for a company that
  // shows only its name.
  if (!sight.isOperating) return bare;

  const { db, joined } = tools;
  const { sections, viewerId } = sight;
  const { id } = sight.company;
  // Read once and used twice, so the count of projects always equals the length of the list that
  // this viewer gets.
  const projects = publicProjects(db, sight);
  // Agreements follow the section of the reality card. When that is closed, the summary below is
  // made from an empty list.
  const agreements = sections.reality_card ? publicAgreementsOf(tools, id) : [];
  const reality = realityReceiptFor(db, sight);
  // Undefined when there is no card to show, and the summary then gives null. The type is checked
  // below because the statement comes from parsed JSON.
  const days = reality.card?.response_target_days;
  // A count without grouping gives one row even when nothing matches, so `connections` is 0 and
  // never absent.
  const circle = 'SELECT count(*) AS connections FROM network_circle WHERE context_id = ?';
  // The spread is shallow: a key repeated below replaces the bare one whole, which is why
  // `company` spreads its bare part again. In `counts`, null for `jobs` means that the section is
  // closed to this viewer, while 0 means that it is open and has no jobs. For example, if jobs are
  // for followers, a stranger gets the capability `false` and the count null.
  return {
    ...bare,
    company: { ...bare.company, ...sharedDetails(sight) },
    capabilities: {
      profile: true,
      collective_agreements: true,
      reality: true,
      projects: true,
      needs: true,
      presence: true,
      public_activity: sections.posts,
      jobs: sections.jobs,
      reviews: sections.reviews,
    },
    publicData: { projects, needs: publicNeeds(db, sight) },
    collective_agreements: agreements,
    collectiveAgreementSummary: summarizeAgreements(agreements),
    reality,
    realitySummary: {
      published: reality.available,
      available: reality.available,
      status: reality.status,
      response_target_days: typeof days === 'number' ? days : null,
    },
    presence: {
      can_view: sections.online_presence,
      // Every open application listens to the inbox of whoever acts in it.
      is_online: sections.online_presence && joined(notifications, id).size > 0,
    },
    counts: {
      ...db.get<{ connections: number }>(circle, id),
      radar: followerCount(db, id),
      jobs: sections.jobs ? openJobsOf(tools, id).length : null,
      projects: projects.length,
    },
    reviewsSummary: sections.reviews ? reviewsSummaryOf(db, id, viewerId) : null,
  };
}
