/* What the hosted backend sends less, or otherwise, than this one: read by `sparing.ts`. */

type Members = readonly (readonly [procedures: RegExp, members: readonly string[]])[];

const membersOf = (table: Members) => (procedure: string) =>
  new Set(table.flatMap(([names, members]) => (names.test(procedure) ? members : [])));

/** What only this backend sends, at any depth of the replies to these procedures. */
export const absentFrom = membersOf([
  [/^get_context_bootstrap$/, ['lifecycle_state']],
  [/^(?:get_post_feed|get_post_detail|manage_post)$/, ['_author']],
  [/post/, ['poll_votes', 'change_id']],
  [
    /^(?:get_company_radar_data|manage_(?:company_talent_pipeline|opportunity_signals|instant_matches))$/,
    ['avatar_asset_id'],
  ],
  [/^manage_(?:radar_visibility|follow_radar)$/, ['requester_name']],
  [
    /^manage_(?:job_applications|work_agreements)$/,
    ['changed_job', 'further_terms', 'has_employer_left', 'is_own_work'],
  ],
  [/^(?:manage_job_request|get_company_radar_data)$/, ['is_paused']],
  [/^manage_company_inbound_requests$/, ['subject_title']],
  [/^manage_company_members$/, ['own_member_id']],
  [/^manage_company_verification$/, ['badge_waits_for_papers']],
  [/^manage_notification_inbox$/, ['has_unread_messages']],
  [/^manage_practical_test_result$/, ['company_state']],
  [/^manage_skill_evidence$/, ['follows_corrections']],
]);

/** Where null says something that a missing member would not. */
export const nullsOf = membersOf([
  [/./, ['next_cursor']],
  [/^get_company_public_content$/, ['average']],
  [/^get_(?:public|anonymous)_company_profile$/, ['card']],
  [/^get_company_radar_data$/, ['focus', 'job_title', 'level', 'verification_basis']],
  [/^get_context_network$/, ['conversation_id']],
  [/^manage_post_collection$/, ['hidden_entry_id', 'post_id']],
  // Who liked said nothing.
  [/^get_post_(?:feed|detail)$/, ['text']],
]);

/** Times that must name their zone, where the rule of the reply does not say so. */
export const zonedIn = membersOf([[/^manage_work_agreements$/, ['created_at', 'updated_at']]]);

/** Here a flag that is missing counts as false. */
export const leavesOutFalse = (procedure: string) => procedure === 'manage_chat_conversations';

/**
 * Everywhere else a portrait comes as an address, not as the id of an asset; stories have another
 * name for it.
 */
const portraitIds = /^(?:search_public_identities|get_public_context_connections)$/;
export const portraitMember = (procedure: string): string | null =>
  portraitIds.test(procedure) ? null : /ephemeral/.test(procedure) ? 'avatar_url' : 'avatar';

/** The database keeps these exactly and writes them as text. */
export const exactNumbers: ReadonlySet<string> = new Set([
  'compensation_min',
  'compensation_max',
  'pay_rate',
  'superminimum_monthly',
  'ccnl_minimum_monthly_gross',
  'ccnl_minimum_annual_gross',
  'ccnl_minimum_hourly_gross',
  'ccnl_weekly_hours',
  'latitude',
  'longitude',
  'hourly_rate',
  'preferred_salary_amount',
]);

/** Notices of which nobody else tells. */
export const ownNotices: ReadonlySet<unknown> = new Set([
  'company_inbound_request',
  'company_ownership',
  'company_team',
  'company_verification',
  'radar_visibility_request',
  'saved_search_alert',
]);
