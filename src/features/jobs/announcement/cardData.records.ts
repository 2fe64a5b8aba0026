/*
 * Turns a job record, which may be old, partial or a preview, into the flat set of strings and
 * badges that a card shows. `buildJobCardData` settles the author first, because the name, initial
 * and author label follow from it, and then asks the label functions for pay, regime, dates and
 * badges. Missing text ends as a fallback or an empty string, missing pictures and activity as
 * null.
 */
import { isRecord } from '#core/data/guards.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { ConditionedJob } from '#features/job-publication/rules/modes.records.ts';
import { entryOf } from '#features/job-publication/rules/values.records.ts';
import type { JobAuthor, JobDetails } from './job.records.ts';
import {
  activityConfirmationBadge,
  compactJobWhen,
  describeEmploymentRegime,
  firstPresent,
  formatJobPay,
  formatShortDateTime,
  type JobBadge,
  type JobWhenKind,
  jobStatusBadge,
  trimText,
} from './labels.records.ts';

/** All that a card says of an announcement. */
export interface JobCardData {
  authorType: ContextType;
  authorId: string;
  authorLabel: string;
  /** The stored portrait or logo; `avatarSrc` is the address that older records have instead. */
  avatarAssetId: string | null;
  avatarSrc: string | null;
  displayName: string;
  initial: string;
  title: string;
  location: string;
  payLabel: string;
  /**
   * The part of the job from which its condition lines can be worked out later.
   */
  conditionsJob: ConditionedJob;
  ccnlLabel: string;
  ccnlStatus: string;
  ccnlVerified: boolean;
  urgencyLabel: string;
  compactWhenLabel: string;
  compactWhenKind: JobWhenKind;
  createdLabel: string;
  status: JobBadge;
  activity: JobBadge | null;
}

/**
 * Looked up with the trimmed, lower-cased urgency, so ' ALTA ' gives SUBITO; an unknown one gives
 * an empty label.
 */
const urgencyLabels = { alta: 'SUBITO', media: 'MEDIA', bassa: 'BASSA' };

export function buildJobCardData(job: JobDetails): JobCardData {
  // Without a stored context, a `company_id` makes the author a company and its absence a worker.
  const authorType = job.author_context_type || (job.company_id ? 'company' : 'worker');
  const kind = authorType === 'company' ? 'Azienda' : 'Lavoratore';
  // The first of the three that is a record is used whole; their fields are not merged.
  // `company_id` can also be a plain id such as 'c1', which is passed over and leaves an empty
  // author.
  const author: Partial<JobAuthor> =
    [job._author, job.company, job.company_id].find(isRecord) ?? {};
  // A name made only of spaces still counts as present here, which is why `initial` trims again
  // and has its own fallback. `Array.from` there splits by code point, so a character outside the
  // basic plane is not cut in half.
  const displayName =
    firstPresent(author.name, author.full_name, author.company_name, job.creator_full_name) ?? kind;
  const regime = describeEmploymentRegime(job);
  const when = compactJobWhen(job);
  const { opportunity_scope, contract_type, conditions } = job;
  return {
    authorType,
    authorId: trimText(job.author_context_id),
    authorLabel: (authorType === 'worker' && author.professional_label) || kind,
    avatarAssetId: author.avatar_asset_id ?? null,
    avatarSrc: firstPresent(
      author.avatar,
      author.profile_image,
      author.profile_image_url,
      author.logo_url,
      author.logo,
      job.profile_image,
      job.cover_image,
    ),
    displayName,
    initial: Array.from(displayName.trim())[0]?.toUpperCase() ?? 'N',
    title: firstPresent(job.title, job.description) ?? 'Annuncio',
    location: trimText(job.location),
    payLabel: formatJobPay(job),
    conditionsJob: { opportunity_scope, contract_type, conditions },
    ccnlLabel: regime.label,
    ccnlStatus: regime.status,
    ccnlVerified: regime.verified,
    urgencyLabel: entryOf(urgencyLabels, trimText(job.urgency).toLowerCase()) ?? '',
    compactWhenLabel: when.label,
    compactWhenKind: when.kind,
    createdLabel: formatShortDateTime(job.created_date),
    status: jobStatusBadge(job.status),
    activity: activityConfirmationBadge(job.activity_confirmation),
  };
}
