/*
 * Works out, for each command that may be given in a company's name, the lowest role that is not
 * refused with 403, and compares the outcome with `allowedFrom`. The commands come with a rule for
 * each member of their payload; `roleFor` fills such a payload and rehearses the command with one
 * role after another written to the same membership. Both sides become lines like `manage_post
 * create: recruiter`, and the two lists must be equal. So a new command or a shifted right fails
 * here until the table says the same.
 */
import { expect, it, vi } from 'vitest';
import { findEvent } from './domain/agenda/agenda.ts';
import { ownerOfAlias } from './domain/aliases.ts';
import { openTestBackend } from './testing.ts';
import { openAsking } from './wholeLife/asking.fixtures.ts';
import { type Command, filled, readCommands } from './wholeLife/commands.fixtures.ts';
import { rehearse } from './wholeLife/trying.fixtures.ts';

// Vitest moves this call above the imports, so whatever loads the module gets what `notingRules`
// makes of the real one. For the same reason the fixture is imported inside the factory, where the
// bindings of the file's own imports cannot be relied on.
vi.mock('#core/data/exact.ts', async (load) => {
  const { notingRules } = await import('./wholeLife/commands.fixtures.ts');
  return notingRules(await load());
});

/**
 * Lowest first: `roleFor` takes the first role that passes, so the order decides the result.
 */
const roles = ['viewer', 'recruiter', 'admin', 'owner'] as const;

/**
 * From which role on a member may do what in their company's name. Reads (`get`, `list`, `search`) stand
 * here only where a viewer may not. `nobody`: it is for workers, for visitors of the company or for
 * administrators of the platform.
 */
const allowedFrom = {
  viewer: {
    'location-search': '',
    'spotify-account': 'status',
    manage_job_applications: 'existing existing_offer',
    manage_work_agreements: 'eligible',
    advance_chat_receipt: '',
    manage_chat_message_actions: 'capabilities',
    manage_chat_messages: 'bootstrap',
    manage_company_lifecycle: 'request_recovery',
    manage_company_verification: 'latest',
    manage_ephemeral_interaction: 'view',
    manage_notification_inbox: 'mark_read mark_unread archive clicked',
    manage_privacy_subject_request: 'request cancel',
    manage_user_digest: 'generate',
    manage_job_activity: 'interests hub company_hub',
    report_post_content: '',
    manage_follow_radar: 'count status',
    track_profile_view: '',
    track_company_insight_event: '',
  },
  recruiter: {
    'chat-media': 'save delete',
    'company-profile-assets': 'save get_status delete',
    'ephemeral-media': 'save status discard delete_content content_status',
    'post-media': 'save get_status get_url delete delete_comment',
    manage_context_agenda: 'create_event update_event delete_event',
    manage_job_applications: 'apply offer decide',
    manage_work_agreements:
      'create confirm_terms request_completion confirm_completion confirm_payment dispute report_payment',
    start_application_conversation: '',
    manage_chat_conversations: 'open',
    manage_chat_message_actions: 'set_pinned set_important',
    manage_chat_messages: 'send',
    manage_chat_preferences:
      'mark_read mark_unread pin unpin mute unmute archive restore delete_for_me hide_message',
    publish_chat_typing: '',
    report_chat_message: '',
    get_company_analytics: '',
    get_ephemeral_insights: '',
    get_company_intelligence_data: '',
    manage_company_needs: 'create update archive close pause activate delete',
    manage_company_projects: 'create update archive complete pause activate urgent delete',
    manage_company_inbound_requests: 'viewed contacted replied archive status',
    manage_ephemeral_comment: 'create delete',
    manage_ephemeral_content: 'create_draft update_draft publish highlight archive restore',
    manage_ephemeral_interaction: 'like not_interested',
    report_ephemeral_content: '',
    manage_job_activity: 'save interest',
    manage_saved_searches: 'create update archive delete',
    create_job_request: '',
    manage_job_request: 'close confirm_active',
    manage_context_block: 'block unblock',
    manage_follow_radar: 'add remove',
    manage_network_command: 'request accept reject cancel remove',
    manage_radar_preferences: 'update',
    manage_radar_visibility: 'request approve reject share_after_reject',
    manage_post: 'create update delete',
    manage_post_collection: 'save unsave hide unhide',
    manage_post_comment: 'create delete',
    manage_post_comment_reaction: '',
    manage_post_like: '',
    manage_post_poll_vote: 'vote',
    manage_post_repost: 'set',
    remove_saved_post: '',
    manage_practical_test_result: 'propose respond submit review consent_matching',
    manage_professional_reference: 'submit decline withdraw reject accept set_visibility',
    manage_skill_endorsements: 'create revoke moderate set_visibility',
    manage_company_talent_pipeline: 'save note stage',
    manage_instant_matches: 'interest',
    manage_opportunity_signals: 'send viewed accepted declined archive',
  },
  admin: {
    manage_company_collective_agreements: 'add update remove',
    manage_company_members: 'search_users add update_role remove reactivate',
    manage_company_reality: 'pause unpublish update publish',
    manage_company_verification: 'submit request cancel',
    // Of its members only the name, which `told` has: a recruiter may change most others.
    update_company_profile: '',
    register_premium_interest: '',
    manage_spotify_settings: 'set_visibility',
  },
  owner: {
    manage_ephemeral_content: 'replace_thumbnail',
    'google-calendar': 'status begin cancel disconnect import export',
    'spotify-account': 'begin cancel disconnect',
    manage_company_lifecycle: 'inspect pause resume close offer_transfer',
    export_privacy_subject_data: 'export_data',
    get_profile_reviews: '',
    manage_profile_review_publication: 'list publish retract',
  },
  nobody: {
    'spotify-activity': 'read_owner ',
    'worker-cv': 'list get_url archive restore delete',
    'worker-profile-assets': 'get_url',
    'worker-profile-assets/public': 'get_url',
    get_worker_analytics_data: '',
    get_worker_evidence_analytics: '',
    get_worker_progress_data: '',
    manage_company_verification:
      'in_review approve needs_changes reject suspend_badge reactivate_badge',
    manage_company_inbound_requests: 'create receipt',
    manage_news: 'unpublish',
    manage_professional_reference: 'request',
    manage_skill_endorsements: 'list_incoming',
    get_worker_profile_editor_data: '',
    manage_worker_skills: 'list add update remove',
    manage_worker_tax_profile: 'get save delete',
    update_worker_profile_core: '',
  },
};

const commands = await readCommands();
const backend = await openTestBackend();
const { auth, command, db, functions, procedures } = backend;
const { token, own } = openAsking(backend).asker('giulia', 'ferrerolegno');
/**
 * The account whose membership gets each role in turn.
 */
const giulia = auth.accountOf(token)!;
const { type: context_type, context: company } = own;
const { context_id: worker } = ownerOfAlias(db, 'paola.riva')!;
const idOf = (query: string, id: string) => db.get<{ id: string }>(query, id)!.id;
const post = idOf("SELECT id FROM post WHERE author_id = ? AND privacy = 'public'", worker);
/**
 * An event of the company's own; `told` hands its stored input back as what the agenda commands
 * are given.
 */
const event = idOf('SELECT id FROM agenda_event WHERE context_id = ?', company!);

const story = idOf('SELECT id FROM ephemeral_content WHERE author_id = ?', company!);

const toWorker = { context_type: 'worker', context_id: worker };
/**
 * One stock of values for all commands, with the company under each name that payloads have for
 * it. All six names that `namesWhoActs` matches need a value here, since `isForMembers` looks them
 * up. The account id must be that of the caller: `resolveActor` answers another one with 403,
 * which would look like a role that is too low.
 */
const ofCompany = {
  ...{ context_type, context_id: company, companyId: company, company_id: company },
  ...{ viewer_context_type: context_type, viewer_context_id: company },
  ...{ follower_context_type: context_type, follower_context_id: company },
  ...{ actorContextType: context_type, actorContextId: company },
  ...{ expected_account_id: giulia.id, expected_write_version: own.rights },
  ...{ profile_context_id: worker, profile_post_id: post },
  ...{ target_context_type: 'worker', target_context_id: worker, targets: [toWorker] },
};
/** What a procedure (or `name action`) understands, where no sample fits. */
const told: Record<string, object> = {
  'google-calendar import': {
    time_min: '2031-03-01T09:00:00.000Z',
    time_max: '2031-03-02T09:00:00.000Z',
    share_busy: false,
  },
  get_ephemeral_insights: { id: story },
  manage_context_agenda: { event: findEvent(db, company!, event)!.input },
  manage_saved_searches: {
    filters: { opportunity_scope: 'career', category: '', keyword: '' },
    search_type: 'workers',
  },
  'manage_skill_endorsements list_incoming': { worker_profile_id: worker },
  'manage_skill_endorsements list_public': { worker_profile_id: worker },
  'manage_skill_endorsements list_target': { worker_profile_id: worker },
  update_company_profile: { patch: { name: 'Ferrero' } },
};
/** Not for companies either, and too long to tell. */
const untold = ['worker-cv save', 'manage_news publish'];

/**
 * Anchored at both ends, so `target_context_type`, which names the other party, does not count as
 * somebody who acts.
 */
const namesWhoActs =
  /^(?:(?:viewer_|follower_)?context_type|actorContextType|companyId|company_id)$/;
/**
 * One acting member whose rule accepts the company's value is enough. A command whose
 * `context_type` takes workers only, and which has no other such member, drops out.
 */
const isForMembers = ({ actor, members, title }: Command) =>
  actor !== 'admin' &&
  !untold.includes(title) &&
  Object.entries(members).some(
    ([name, rule]) => namesWhoActs.test(name) && rule(ofCompany[name as keyof typeof ofCompany]),
  );

/** The lowest role that is not refused as such, whatever else is wrong with the command. */
function roleFor({ title, name, action, members }: Command): string {
  // Later values win: the company's, then those told for the name, then those for the exact title,
  // then the action. Where `context_type` does not accept a company, the worker replaces it at the
  // end, because there the pair cannot name the company that acts.
  const payload = filled(members, {
    ...{ ...ofCompany, ...told[name], ...told[title], action },
    ...('profile_visitor' in members && { post_id: post }),
    ...(members.context_type?.('company') === false && toWorker),
  });
  const procedure = procedures.get(name) ?? functions.get(name)!;
  const isAllowed = (role: string) => {
    // The role is written through the same `tools` that the procedure then runs with, so it meets
    // the new role and not the one from the seed.
    const refusal = rehearse(command, (tools) => {
      tools.db.run('UPDATE company_member SET role = ? WHERE account_id = ?', role, giulia.id);
      procedure.run(tools, giulia, payload);
    });
    // A payload that is not understood says nothing about roles, so it stops the test instead of
    // passing for an answer.
    if (refusal?.message === 'invalid_payload') throw new Error(`${title}: fill it by \`told\``);
    // A 500 is not a 403 either, and would otherwise count as permission.
    if (refusal?.status === 500) throw new Error(`${title} fails`, { cause: refusal });
    // Any other refusal, say a 404 for a thing that is not there, still means that the role itself
    // was accepted.
    return refusal?.status !== 403;
  };
  // With 403 for viewer and recruiter and something else for admin, the answer is `admin`, and
  // owner is not tried. If all four are refused, it is `nobody`.
  return roles.find(isAllowed) ?? 'nobody';
}

/**
 * Looks at the start of the name or of the action: `get_company_analytics` and `manage_news list`
 * are reads, `manage_saved_searches create` is not. Actions such as `status` or `count` do not
 * match, so the table has to list them even for viewers.
 */
const isRead = /(?:^| )(?:get|list|search)(?:_|$)/;

it('lets each role of a company do what it may, and no more', () => {
  // An empty string still splits into one empty action, and `trim` then leaves the bare name, as
  // in `report_post_content: recruiter`. The space at the end of `'read_owner '` therefore
  // matters: it gives two lines, `spotify-activity read_owner` and `spotify-activity`.
  const expected = Object.entries(allowedFrom).flatMap(([role, procedures]) =>
    Object.entries<string>(procedures).flatMap(([name, actions]) =>
      actions.split(' ').map((action) => `${name} ${action}`.trim() + `: ${role}`),
    ),
  );
  // Only reads open to viewers are left out. A read that needs a higher role stays and must be in
  // the table.
  const found = commands
    .filter(isForMembers)
    .map((one) => ({ title: one.title, role: roleFor(one) }))
    .filter(({ title, role }) => role !== 'viewer' || !isRead.test(title))
    .map(({ title, role }) => `${title}: ${role}`);
  // The set merges commands that share title and role, while two roles for one title stay two
  // lines. The expected side is not merged, so an entry written twice in the table fails.
  expect([...new Set(found)].sort()).toEqual(expected.sort());
});
