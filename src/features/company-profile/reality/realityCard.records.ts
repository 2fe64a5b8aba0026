/*
 * Defines which reality cards the application accepts, and derives the types from the same checks.
 * The editable members are the base: the full card adds the backend's members, and the company's
 * and the visitors' variants each add what only they may carry. The public receipt then wraps the
 * visitors' card, and checkPublicRealityReceipt adds the viewer's access as a last condition.
 */
import {
  also,
  anything,
  type Checked,
  checkReply,
  count,
  either,
  exact,
  flag,
  list,
  oneOf,
  optional,
  text,
  dateTime,
  whole,
} from '#core/data/exact.ts';

/*
 * The Ririzud Izad: a company's own, attested statement of how work happens there. It is shown and
 * saved again with everything that it says, or not at all.
 */

const entries = list(text(0, 140), 20);
const prose = optional(text(0, 2000));
const taken = optional(flag);
/**
 * Lets a member be present without judging its value, so code that reads it has to test it first.
 */
const unchecked = optional(anything);

/**
 * A member added here reaches the field list, the statement and both card checks at once.
 */
const editable = {
  visibility: oneOf('public', 'connections', 'private'),
  work_modes: entries,
  contract_types: entries,
  schedule_models: entries,
  hiring_stages: entries,
  response_target_days: unchecked,
  interview_formats: entries,
  compensation_transparency: oneOf('always_range'),
  overtime_policy: unchecked,
  growth_support: entries,
  benefits: entries,
  work_values: entries,
  candidate_commitments: exact({
    human_review: taken,
    no_fully_automated_rejection: taken,
    feedback_when_possible: taken,
    response_time_commitment: taken,
    accommodation_process: taken,
    data_minimization: taken,
  }),
  remote_policy: prose,
  flexibility_policy: prose,
  overtime_details: prose,
  accessibility_commitment: prose,
  inclusion_commitment: prose,
  reality_note: prose,
};

/** What the company writes; all other members are the backend's. */
export const realityCardFields = Object.freeze(Object.keys(editable) as (keyof typeof editable)[]);
export const realityStatement = exact(editable);
export type RealityStatement = Checked<typeof realityStatement>;

const members = {
  ...editable,
  publication_status: oneOf('draft', 'published', 'paused'),
  record_version: count,
  attestation_version: unchecked,
  attested_at: unchecked,
  published_at: unchecked,
};
export type CompanyRealityCard = Checked<ReturnType<typeof exact<typeof members>>>;

/**
 * The two dates are unchecked as members, so this is where they must prove to be dates.
 */
const isAttested = (card: CompanyRealityCard) =>
  card.record_version >= 1 && dateTime(card.attested_at) && dateTime(card.published_at);

/**
 * A draft may have version 0 and no attestation; once published, the company's own card needs
 * both.
 */
export const ownRealityCard = also(
  whole(
    exact({ ...members, company_id: unchecked, paused_at: unchecked, updated_date: unchecked }),
  ),
  (card) => card.publication_status !== 'published' || isAttested(card),
);

/**
 * Visitors get published cards only. Visibility "connections" passes here, while "private" is
 * refused.
 */
const publicRealityCard = also(
  whole(exact({ ...members, updated_at: unchecked })),
  (card) =>
    card.publication_status === 'published' && card.visibility !== 'private' && isAttested(card),
);

/**
 * Without the second argument the company's own, wider rules apply.
 */
export const isValidRealityCard = (
  card: unknown,
  publicView = false,
): card is CompanyRealityCard => (publicView ? publicRealityCard(card) : ownRealityCard(card));

/**
 * The two shapes exclude each other: without availability the card must be null, and with it the
 * card must pass the public check.
 */
export const publicRealityReceipt = either(
  exact({
    available: oneOf(false),
    status: oneOf('unavailable', 'not_migrated'),
    publication_status: unchecked,
    card: oneOf(null),
  }),
  exact({
    available: oneOf(true),
    status: oneOf('published'),
    publication_status: oneOf('published'),
    card: publicRealityCard,
  }),
);
export type PublicRealityReceipt = Checked<typeof publicRealityReceipt>;

/** A card that reached somebody without access to its section is refused, however valid. */
export const checkPublicRealityReceipt = (receipt: unknown, canView: boolean) =>
  checkReply(
    also(publicRealityReceipt, ({ available }) => canView || !available),
    receipt,
    'INVALID_PUBLIC_COMPANY_REALITY',
  );
