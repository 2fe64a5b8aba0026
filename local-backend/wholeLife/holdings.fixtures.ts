/*
 * Collects the ids of what Luca and Ferrero Legno have, for trying each command on them as
 * somebody else. Both functions return the same shape: `own` and `shown` hold ids, `told` gives
 * the members that a command needs besides the id, by procedure or by procedure and action, and
 * `without` names the commands left out. The rows are read from the database after the whole life
 * has been lived, so each kind of thing must have left at least one row by then.
 */
import type { Backend } from '../backend.ts';
import { findEvent } from '../domain/agenda/agenda.ts';
import { catalogOf } from '../domain/proofs/evidence.ts';
import { demoAccountId } from '../seed/people.ts';
import type { Life, Reply } from './actor.fixtures.ts';
import type { Holdings } from './trying.fixtures.ts';
import type { liveWholeLife } from './wholeLife.fixtures.ts';

/** What Luca has, by its ids: `own` is for him alone, `shown` for all but those whom he has blocked. */
export function lucasHoldings(
  { db }: Backend,
  { luca, chiara, things }: Awaited<ReturnType<typeof liveWholeLife>>,
): Holdings {
  // The condition must hold exactly one `?`, which takes Luca's id. Where no row fits, reading its
  // `id` throws, so a kind that the life no longer produces is noticed at once.
  const his = (table: string, where: string) =>
    db.get<Reply>(`SELECT * FROM ${table} WHERE ${where}`, luca.id)!;
  // The one with a picture, so that commands about a comment's image have something to find.
  const comment = his('post_comment', 'author_id = ? AND image_id IS NOT NULL');
  const onReel = his('ephemeral_comment', 'context_id = ?');
  const search = his('job_saved_search', 'context_id = ?');
  const isHis = 'recipient_context_id = ?';
  // One row for each side or state: Luca as follower and as followed, a notification read and one
  // unread, an endorsement that he wrote and one that he received.
  const rows = [
    his('network_connection', "? IN (asker_id, asked_id) AND status = 'accepted'"),
    ...['follower_id', 'target_id'].map((side) => his('network_follow', `${side} = ?`)),
    ...['is_read', 'NOT is_read'].map((state) => his('notification', `${isHis} AND ${state}`)),
    his('post_mark', "context_id = ? AND kind = 'hidden'"),
    his('privacy_request', 'context_id = ?'),
    his('profile_review', 'author_id = ?'),
    ...['author_id', 'worker_id'].map((side) => his('proof_endorsement', `${side} = ?`)),
    ...['author_id', 'worker_id'].map((side) => his('proof_reference', `${side} = ?`)),
    his('proof_evidence', "worker_id = ? AND evidence_type = 'work_experience'"),
    his('radar_match', 'worker_id = ?'),
    his('radar_signal', 'worker_id = ?'),
    search,
  ];
  // What remains in `own` is private to him. The job, the reel and the survey go to `shown`, the
  // mentioning post serves only as a place for comments, and the closed company is left out.
  const { job, reel, survey, mentioning, studio: _closed, ...own } = things;
  return {
    own: [...Object.values(own), ...rows.map(({ id }) => id)],
    shown: [job, reel, survey, comment.id, onReel.id, luca.id],
    // Called for each asker, because some members must fit whoever asks: the agenda's write
    // version, the revision of the saved searches and that of the evidence catalogue come from the
    // asker's context. An asker without a row in `job_search_inventory` states revision 0. The
    // rest describes Luca's things, such as the reel on which his comment stands, so that a
    // refusal does not merely come from a payload that does not match.
    told: ({ own: { agenda, context } }) => ({
      get_explore_jobs: { opportunity_scope: 'flash' },
      manage_context_agenda: {
        expected_write_version: agenda,
        event: findEvent(db, luca.id, things.event)!.input,
      },
      manage_context_block: { source_type: 'chat' },
      manage_ephemeral_comment: { content_id: onReel.content_id },
      manage_post_comment: { post_id: mentioning },
      manage_post_poll_vote: {
        poll_key: his('post', 'author_id = ? AND poll_key IS NOT NULL').poll_key,
      },
      manage_saved_searches: {
        filters: JSON.parse(search.filters),
        expected_inventory_revision:
          db.get<Reply>('SELECT * FROM job_search_inventory WHERE context_id = ?', context)
            ?.revision ?? 0,
      },
      manage_skill_evidence: {
        source_scope: 'profile',
        expected_catalog_revision: catalogOf(db, context!, 'profile').catalog_revision,
      },
      'manage_skill_endorsements moderate': { worker_profile_id: luca.id },
      'manage_skill_endorsements revoke': { worker_profile_id: chiara.id },
      'manage_skill_endorsements set_visibility': { worker_profile_id: luca.id },
      'worker-cv': { expected_version: his('career_cv', 'worker_id = ?').version },
    }),
    without: [
      // For administrators and editors.
      ...['chat-media get_report_url', 'manage_news publish', 'manage_news unpublish'],
      // Nobody applies for a job of their own: a row of `visible` asks for it.
      ...['manage_job_applications apply', 'manage_job_applications existing'],
      // Everybody has the same catalogue.
      ...['get_collective_agreement_catalog', 'register_premium_interest'],
      // They look only among what belongs to whoever asks.
      ...['get_ephemeral_content drafts', 'get_ephemeral_content list', 'google-calendar export'],
      ...['cancel', 'confirm', 'prepare', 'recover', 'retire_plan'].map(
        (action) => `manage_account_erasure ${action}`,
      ),
      ...['manage_skill_endorsements list_authored', 'manage_skill_evidence link'],
      ...['add', 'list', 'remove', 'update'].map((action) => `manage_worker_skills ${action}`),
      ...['delete_comment', 'get_status', 'save'].map((action) => `post-media ${action}`),
      ...['remove_saved_post', 'spotify-account cancel'],
    ],
  };
}

/** What a company has: Ferrero Legno, which Giulia owns. */
export async function ferrerosHoldings(
  { db }: Backend,
  { luca, sara, ferrero }: Life,
): Promise<Holdings> {
  // Most tables name the company in `company_id`; jobs name it in `author_id`, hence the second
  // parameter.
  const its = (table: string, where = 'company_id = ?') =>
    db.get<Reply>(`SELECT * FROM ${table} WHERE ${where}`, ferrero.id)!;
  const tables = ['company_need', 'company_project', 'company_request', 'company_verification'];
  // Kept apart from the other tables because its `record_version` is needed below as well.
  const link = its('ccnl_company_link');
  const isOpen = "author_id = ? AND status = 'aperta' AND opportunity_scope = 'career'";
  // Uploaded but not put on the profile, so it belongs in `own`. This makes the function write to
  // the backend, while `lucasHoldings` only reads.
  const unusedLogo: string = await ferrero.upload('company-profile-assets', { purpose: 'logo' });
  return {
    own: [
      ...[ferrero.id, unusedLogo, link.id, `member-${demoAccountId('irina')}`],
      ...tables.map((table) => its(table).id),
    ],
    shown: [ferrero.id, its('job_request', isOpen).id, luca.id],
    // Nothing here depends on who asks, so the asker is not taken.
    told: () => ({
      manage_company_collective_agreements: { expected_revision: link.record_version },
      manage_job_applications: { worker_profile_id: sara.id },
    }),
    without: [
      // For administrators.
      ...[
        'approve',
        'in_review',
        'needs_changes',
        'reactivate_badge',
        'reject',
        'suspend_badge',
      ].map((action) => `manage_company_verification ${action}`),
      // For visitors of the company.
      ...['manage_company_inbound_requests create', 'manage_company_inbound_requests receipt'],
      'track_company_insight_event',
      // For a company that is closed.
      'manage_company_lifecycle request_recovery',
      // They look for nothing, or in the catalogue that everybody has.
      ...['get_company_radar_data focuses', 'manage_company_collective_agreements add'],
      'manage_company_collective_agreements list',
    ],
  };
}
