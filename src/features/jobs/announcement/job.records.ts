import {
  also,
  anything,
  type Checked,
  contextType,
  either,
  finite,
  flag,
  having,
  integer,
  list,
  maybe,
  oneOf,
  opportunityScope,
  optional,
  record,
  text,
} from '#core/data/exact.ts';

export const jobStatuses = ['aperta', 'in_corso', 'completata', 'cancellata'] as const;
export type JobStatus = (typeof jobStatuses)[number];

const words = maybe(text());
const amount = maybe(finite);
const mark = maybe(flag);

const jobAuthor = having({
  context_type: optional(contextType),
  context_id: optional(text(1)),
  name: words,
  alias: words,
  full_name: words,
  company_name: words,
  professional_label: words,
  avatar_asset_id: words,
  avatar: words,
  profile_image: words,
  profile_image_url: words,
  logo_url: words,
  logo: words,
});
export type JobAuthor = Checked<typeof jobAuthor>;

const requiredSkill = having({
  skill_name: words,
  required_level: words,
  is_mandatory: mark,
  learnable_on_job: mark,
});

/** All that an announcement can say. Each reader below demands what it cannot do without. */
const members = {
  id: optional(text(1)),
  revision: optional(integer(1)),
  status: optional(oneOf(...jobStatuses)),
  opportunity_scope: optional(opportunityScope),
  contract_type: words,
  author_context_type: optional(contextType),
  author_context_id: optional(text(1)),
  _author: maybe(jobAuthor),
  created_date: words,
  updated_date: words,
  activity_confirmation: maybe(having({ state: words, confirmed: mark, due_at: words })),

  title: optional(text()),
  description: words,
  category: words,
  location: words,
  latitude: amount,
  longitude: amount,
  location_coordinates_confirmed: mark,
  date: words,
  date_end: words,
  time_start: words,
  time_end: words,
  workers_needed: amount,
  urgency: words,

  employment_regime: words,
  conditions: maybe(record),
  compensation_min: amount,
  compensation_max: amount,
  compensation_period: words,
  compensation_currency: words,
  compensation_visible: mark,
  superminimum_monthly: amount,
  superminimum_absorbable: mark,
  variable_compensation_note: words,
  ccnl_not_applicable_reason: words,

  // What the catalogue said when the job was published or last edited.
  collective_agreement_id: words,
  collective_agreement_level_id: words,
  ccnl_code: words,
  ccnl_name: words,
  ccnl_level_code: words,
  ccnl_level_name: words,
  ccnl_role_summary: words,
  ccnl_minimum_monthly_gross: amount,
  ccnl_minimum_annual_gross: amount,
  ccnl_minimum_hourly_gross: amount,
  ccnl_monthly_payments: amount,
  ccnl_weekly_hours: amount,
  ccnl_source_url: words,
  ccnl_compliance_status: words,
  ccnl_verification_status: words,

  /** Read through `dedupeRequirements`, which leaves out what it cannot show. */
  specific_requirements: optional(anything),
  required_skills: maybe(list(either(text(), requiredSkill))),
  experience_requirement: words,
  min_experience_years: amount,
  training_provided: mark,
  open_to_junior: mark,
  open_to_career_switcher: mark,

  // Only older announcements have these.
  shift: words,
  pay_rate: amount,
  company_id: maybe(either(text(), jobAuthor)),
  company: maybe(jobAuthor),
  creator_full_name: words,
  profile_image: words,
  cover_image: words,
};

/** The copy inside an application, whose announcement may be gone. */
export const jobCopy = having({ ...members, id: text(1) });

/** The copy from which its author drafts an agreement. */
export const draftedJob = having({
  ...members,
  author_context_type: contextType,
  author_context_id: text(1),
});

const named = { ...members, id: text(1), opportunity_scope: opportunityScope, title: text() };
/** In a suggestion. */
export const suggestedJob = having(named);

/** In the lists of saved jobs and of the work hub. */
const listed = { ...named, revision: integer(1) };
export const listedJob = having(listed);
export type ListedJob = Checked<typeof listedJob>;

const owned = {
  status: oneOf(...jobStatuses),
  author_context_type: contextType,
  author_context_id: text(1),
};
/** What confirms that an announcement was stored. */
export const storedJob = having({ ...listed, ...owned, title: optional(text()) });
export type StoredJob = Checked<typeof storedJob>;

/** As its owner and the readers of a search receive it. */
export const jobRequest = having({ ...listed, ...owned });
export type JobRequest = Checked<typeof jobRequest>;

/** What is known of an announcement: labels and cards also take a preview or a shortened copy. */
export type JobDetails = Partial<JobRequest>;

/** As others find it: open, and with the author that it names. */
export const publicJob = also(
  jobRequest,
  ({ status, _author, author_context_type, author_context_id }) =>
    status === 'aperta' &&
    _author?.context_type === author_context_type &&
    _author.context_id === author_context_id &&
    typeof _author.name === 'string',
);

export const isAuthoredBy = (
  job: StoredJob,
  scope: { context_type?: unknown; context_id?: unknown },
) => job.author_context_type === scope.context_type && job.author_context_id === scope.context_id;
