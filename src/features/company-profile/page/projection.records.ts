/*
 * Defines what a public company reply must look like and turns an unknown reply into a typed
 * projection, or throws. Small field checks build the checks for company, projects, needs and
 * capabilities, and the types are derived from them. `validateCompanyPublicProjection` runs them
 * in order: preview flag, shape and ownership, lifecycle, then the agreements and reality, which
 * are read only if their capability is on. `isOperating` is the shared rule for whether a company
 * is at work.
 */
import type { HintOptions } from '#backend/hintChannels.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  type Checked,
  checkReply,
  exact,
  finite,
  flag,
  having,
  ifGiven,
  list,
  mapOf,
  maybe,
  nullable,
  oneOf,
  optional,
  text,
  wholeList,
  writtenText,
} from '#core/data/exact.ts';
import {
  type CollectiveAgreementSummary,
  type PublicCollectiveAgreement,
  publicAgreements,
  summarizeAgreements,
} from '../agreements/agreement.records.ts';
import {
  checkPublicRealityReceipt,
  type PublicRealityReceipt,
} from '../reality/realityCard.records.ts';

export const companySectionKeys = [
  'culture',
  'projects',
  'needs',
  'contact_info',
  'social_links',
  'online_presence',
  'reality_card',
  'stories',
  'reels',
  'posts',
  'jobs',
  'reviews',
] as const;
export type CompanySectionKey = (typeof companySectionKeys)[number];

export const lifecycleStates = ['active', 'paused', 'closed'] as const;

export interface CompanyHintOptions extends HintOptions {
  target_context_type: 'company';
  target_context_id: string;
  public_preview?: boolean;
}

const words = maybe(writtenText);
const mark = maybe(flag);
const figure = maybe(finite);
/**
 * `no` and `yes` accept one literal each. Used for the permissions and owner flags, they refuse a
 * reply made for somebody with rights over the company instead of showing it as public.
 */
const no = oneOf(false);
const yes = oneOf(true);

const company = having({
  id: text(1),
  name: words,
  alias: words,
  lifecycle_state: ifGiven(nullable(text())),
  description: words,
  culture_description: words,
  industry: words,
  city: words,
  employee_count: words,
  website: words,
  logo_url: words,
  logo_asset_id: words,
  cover_image_url: words,
  cover_asset_id: words,
  is_verified: mark,
  verification_badge_status: words,
  contact_info: maybe(having({ email: words, phone: words })),
  /** These two are read as far as they make sense. */
  social_links: optional(anything),
  profile_layout: optional(anything),
  accepts_spontaneous_applications: mark,
  accepts_collaboration_proposals: mark,
});
/**
 * Derived from the check, so a field added above reaches the type by itself and the two can't
 * drift apart.
 */
export type PublicCompany = Checked<typeof company>;

const item = {
  id: text(1),
  company_id: text(1),
  title: words,
  description: words,
  category: words,
  /** From the time before requests: nobody can answer it. */
  _legacy: mark,
};
const project = having({ ...item, status: words, capabilities_needed: maybe(list(text())) });
const need = having({ ...item, capabilities: maybe(list(text())) });
export type PublicProject = Checked<typeof project>;
export type PublicNeed = Checked<typeof need>;

/**
 * `profile` must be true or the whole reply is refused; the others switch single parts of the
 * page.
 */
const capabilities = having({
  profile: yes,
  collective_agreements: mark,
  reality: mark,
  projects: mark,
  needs: mark,
  presence: mark,
  public_activity: mark,
  jobs: mark,
  reviews: mark,
});
export type CompanyCapabilities = Partial<Checked<typeof capabilities>>;

const realitySummary = having({
  published: mark,
  available: mark,
  visibility: words,
  status: words,
  response_target_days: figure,
});
export type RealitySummary = Checked<typeof realitySummary>;

export const companyPublicProjection = having({
  ok: yes,
  publicView: yes,
  isOwner: no,
  ownerResolved: yes,
  publicPreview: mark,
  company,
  capabilities,
  permissions: having({
    role: oneOf(null),
    can_edit_profile: no,
    can_manage_identity: no,
    can_manage_privacy: no,
    can_manage_members: no,
    can_view_internal: no,
  }),
  sectionAccess: mapOf(anything),
  publicData: having({ projects: wholeList(project), needs: wholeList(need) }),
  /** These three count only with their capability. */
  collective_agreements: optional(anything),
  collectiveAgreementSummary: optional(anything),
  reality: optional(anything),
  realitySummary: maybe(realitySummary),
  presence: maybe(having({ can_view: mark, is_online: mark })),
  counts: maybe(having({ connections: figure, radar: figure, jobs: figure, projects: figure })),
  reviewsSummary: maybe(having({ count: figure, average: figure })),
});
/**
 * The reply after the shape check alone: agreements, their summary and reality are still unchecked
 * here. The interface below narrows these three once they have been validated.
 */
type Reply = Checked<typeof companyPublicProjection>;

/** A company as a visitor sees it. */
export interface CompanyPublicProjection extends Reply {
  collective_agreements: PublicCollectiveAgreement[];
  collectiveAgreementSummary: CollectiveAgreementSummary | null;
  reality: PublicRealityReceipt | null;
}

/**
 * A missing or null state counts as active. Anything else, known or not, means the company is not
 * operating.
 */
export const isOperating = ({ lifecycle_state: state }: PublicCompany) =>
  (state ?? 'active') === 'active';

/**
 * Closes a gap left by the company check, which takes any text as a state. With 'archived',
 * `isOperating` is false and this check fails too, so the page is refused and not shown as
 * resting.
 */
const lifecycleState = oneOf(...lifecycleStates);
const nameOnly = having({
  company: exact({
    id: anything,
    name: optional(anything),
    alias: optional(anything),
    lifecycle_state: lifecycleState,
  }),
});

/** Of a paused or closed company nothing but its name may arrive, in whatever form. */
const isBare = (reply: Reply, data: unknown) =>
  nameOnly(data) &&
  !Object.values(reply.sectionAccess).some(Boolean) &&
  reply.publicData.projects.length + reply.publicData.needs.length === 0 &&
  Object.entries(reply.capabilities).every(([name, isOn]) => name === 'profile' || isOn !== true);

/**
 * Accepts the agreement rows only if they agree with the rest of the reply: the section is open to
 * the viewer, each row belongs to this company, and the summary sent along matches one computed
 * from the rows.
 */
function checkAgreements(reply: Reply): PublicCollectiveAgreement[] {
  const fitting = also(publicAgreements, (rows) => {
    const { configured_count, verified_count, has_active } = summarizeAgreements(rows);
    // The computed numbers become the only values accepted. If the rows give a `configured_count`
    // of 2 and the reply says 3, the agreements are refused.
    const summary = having({
      configured_count: oneOf(configured_count),
      verified_count: oneOf(verified_count),
      has_active: oneOf(has_active),
    });
    // An empty list needs no section access, yet its summary must still match.
    return (
      (rows.length === 0 || reply.sectionAccess.reality_card === true) &&
      rows.every(({ company_id }) => company_id === reply.company.id) &&
      summary(reply.collectiveAgreementSummary)
    );
  });
  return checkReply(fitting, reply.collective_agreements, 'INVALID_COMPANY_PUBLIC_CCNL');
}

const asPreview = having({ publicPreview: yes });

/** One bad member refuses the whole page. A company that was asked for by alias has no id here. */
export function validateCompanyPublicProjection(
  data: unknown,
  companyId: string | undefined,
  preview = false,
): CompanyPublicProjection {
  // Works both ways: a preview that nobody asked for is refused like an ordinary reply to a
  // preview request. It comes first, so a malformed reply to a preview request fails with this
  // code.
  if (asPreview(data) !== preview) {
    throw createBackendError(503, 'INVALID_COMPANY_PREVIEW_PROJECTION');
  }
  // Without a `companyId` the id is compared with itself and passes, but projects and needs must
  // still belong to the company that arrived.
  const ofThisCompany = also(
    companyPublicProjection,
    ({ company: { id }, publicData: { projects, needs } }) =>
      id === (companyId ?? id) && [...projects, ...needs].every((one) => one.company_id === id),
  );
  const reply = checkReply(ofThisCompany, data, 'INVALID_COMPANY_PUBLIC_PROJECTION');
  // Looks at the raw `data` as well as the checked reply, since the name-only rule is about what
  // arrived.
  if (!isOperating(reply.company) && !isBare(reply, data)) {
    throw createBackendError(503, 'INVALID_COMPANY_LIFECYCLE_PROJECTION');
  }
  // Null means the capability is off, and then whatever was sent is ignored: the result has an
  // empty list and a null summary. With the capability on and no rows, the list is empty too, but
  // the summary is a computed one.
  const rows = reply.capabilities.collective_agreements ? checkAgreements(reply) : null;
  // The spread must stay first, so that the validated values replace the unchecked ones of the
  // same name.
  return {
    ...reply,
    collective_agreements: rows ?? [],
    collectiveAgreementSummary: rows && summarizeAgreements(rows),
    reality: reply.capabilities.reality
      ? checkPublicRealityReceipt(reply.reality, reply.sectionAccess.reality_card === true)
      : null,
  };
}
