/*
 * Checks that what belongs to Luca is out of reach for others, against one backend on which the
 * demo life has run. The cases fall into three groups: reads that open for him but not for
 * outsiders, writes by which outsiders change nothing, and things that an unrelated account can
 * find but a blocked person cannot. Beside these, `tryAll` goes through the commands read from the
 * code, and the last tests cover joining channels and private sections. The setup happens while
 * the file loads and the tests share its rows, so the one that changes the profile stands at the
 * end.
 */
import { describe, expect, it, vi } from 'vitest';
import { localPublishableKey } from './core/project.ts';
import { demoAccountId } from './seed/people.ts';
import { openTestBackend } from './testing.ts';
import { said } from './wholeLife/actor.fixtures.ts';
import { type Case, looking, once, openAsking } from './wholeLife/asking.fixtures.ts';
import { commonCases } from './wholeLife/cases.fixtures.ts';
import { readCommands } from './wholeLife/commands.fixtures.ts';
import { lucasHoldings } from './wholeLife/holdings.fixtures.ts';
import { isForCompanies, tryAll } from './wholeLife/trying.fixtures.ts';
import { liveWholeLife } from './wholeLife/wholeLife.fixtures.ts';

// Vitest moves this call above the imports, so the helper is loaded inside the factory instead of
// being taken from them.
vi.mock('#core/data/exact.ts', async (load) => {
  const { notingRules } = await import('./wholeLife/commands.fixtures.ts');
  return notingRules(await load());
});
const commands = (await readCommands()).filter((one) => !isForCompanies(one));

// One backend serves all cases, since nobody may change anything.
const backend = await openTestBackend();
const { db } = backend;
const life = await liveWholeLife(backend);
const { luca, chiara, things } = life;
const { comment_id: comment } = await luca.act('manage_post_comment', {
  ...{ action: 'create', post_id: things.post, client_id: crypto.randomUUID(), content: 'Mio' },
});
// Through a company one is somebody else, whom Luca has not blocked.
db.run('DELETE FROM company_member WHERE account_id = ?', demoAccountId('davide'));

const { asker, ask, askInVain, openedFor, everything } = openAsking(backend);
const owner = asker('luca', 'luca.gattuso');
// Set before `outsiders` is built; the first two there copy `owner` shallowly and so share this
// `own`, chat included.
owner.own.chat = things.conversation;
const tommaso = asker('tommaso', 'tommaso.sartori');
/**
 * The first two send what Luca would, with only the token exchanged, so naming his profile must
 * not be enough. The other two ask under their own profile.
 */
const outsiders = {
  'a stranger': { ...owner, token: localPublishableKey },
  'an account that names the owner’s profile': { ...owner, token: tommaso.token },
  'an unrelated account': tommaso,
  'a blocked person': asker('davide', 'davide.esposito'),
};

/** A row of Luca's. */
const his = (table: string, where = 'worker_id = ?') =>
  db.get<{ id: string }>(`SELECT id FROM ${table} WHERE ${where}`, luca.id)!.id;
/**
 * `his` takes the first row that matches and expects one: were there none, the file would fail
 * while loading.
 */
const dataRequest = his('privacy_request', 'context_id = ?');
const search = his('job_saved_search', 'context_id = ?');
/**
 * The one parameter is compared with both sides, so it does not matter who asked whom.
 */
const connection = his('network_connection', "? IN (asker_id, asked_id) AND status = 'accepted'");
const { conversation, message, attachment, post, image, draft, cv, diploma } = things;
/**
 * `application` is replaced by the one Luca received; `things.application` has its own case among
 * the reads.
 */
const common = commonCases({
  ...things,
  application: things.received,
  draftFile: JSON.parse(
    db.get<{ ids: string }>('SELECT media_ids AS ids FROM ephemeral_content WHERE id = ?', draft)!
      .ids,
  )[0],
});
/**
 * For something inside a chat: the chat is named apart, so that `{id}` stays free for the message
 * or attachment.
 */
const inChat = { conversation_id: '{chat}' };
const profile = { ...looking, context_type: 'worker', context_id: luca.id };

/**
 * Each entry is a label, the id of the thing, the procedure and its payload, in which `{id}` marks
 * the place of that id. The owner asks too, so each payload must be complete enough to be answered
 * with 200.
 */
const reads: Case[] = [
  ...common.reads,
  ...common.drafts,
  ['typing', conversation, 'get_chat_typing_channel', { conversation_id: '{id}' }],
  ['attachment', attachment, 'chat-media', { ...inChat, action: 'get_url', id: '{id}' }],
  ['comments', post, 'get_post_comments', { ...looking, post_id: '{id}' }],
  ['likes', post, 'get_post_likes', { ...looking, post_id: '{id}' }],
  [
    'picture',
    image,
    'post-media',
    { ...looking, action: 'get_post_url', post_id: post, id: '{id}' },
  ],
  ['upload', image, 'post-media', { action: 'get_url', id: '{id}' }],
  ['draft’s viewers', draft, 'get_ephemeral_insights', { id: '{id}' }],
  ['figures', luca.id, 'get_worker_evidence_analytics', { worker_profile_id: '{id}' }],
  ['CV', cv, 'worker-cv', { action: 'get_url', id: '{id}' }],
  [
    'diploma',
    diploma,
    'worker-profile-assets',
    { ...profile, action: 'get_profile_url', id: '{id}' },
  ],
  [
    'own application',
    things.application,
    'manage_job_applications',
    { action: 'get', application_id: '{id}' },
  ],
  [
    'application’s chat',
    things.received,
    'start_application_conversation',
    { application_id: '{id}' },
  ],
  ['suggestion', his('radar_match'), 'manage_instant_matches', { action: 'get', match_id: '{id}' }],
  [
    'copy of the data',
    dataRequest,
    'export_privacy_subject_data',
    { action: 'export_data', request_id: '{id}' },
  ],
];

const ofSearch = {
  search_type: 'jobs',
  expected_inventory_revision: 0,
  expected_write_version: '{rights}',
};
/**
 * Only outsiders send these and none may succeed, so no case uses up a thing that another one
 * needs.
 */
const writes: Case[] = [
  ...common.writes,
  [
    'read a message',
    message,
    'advance_chat_receipt',
    { ...inChat, message_id: '{id}', mode: 'read' },
  ],
  [
    'type in a chat',
    conversation,
    'publish_chat_typing',
    { conversation_id: '{id}', is_typing: true },
  ],
  [
    'hide a message',
    message,
    'manage_chat_preferences',
    { ...inChat, action: 'hide_message', message_id: '{id}' },
  ],
  [
    'report a message',
    message,
    'report_chat_message',
    { content_type: 'message', content_id: '{id}', reason: 'spam', details: '' },
  ],
  ['delete an attachment', attachment, 'chat-media', { ...inChat, action: 'delete', id: '{id}' }],
  [
    'send on an attachment',
    attachment,
    'manage_chat_messages',
    { ...inChat, action: 'send', client_id: '{new}', content: '', media_asset_id: '{id}' },
  ],
  [
    'share a post',
    post,
    'manage_chat_messages',
    { ...inChat, action: 'send', client_id: '{new}', content: '', shared_post_id: '{id}' },
  ],
  ['like a post', post, 'manage_post_like', { post_id: '{id}', liked: true }],
  ['save it', post, 'manage_post_collection', { action: 'save', post_id: '{id}' }],
  ['vote in it', post, 'manage_post_poll_vote', { action: 'get', post_id: '{id}' }],
  ['repost it', post, 'manage_post_repost', { action: 'set', post_id: '{id}', reposted: true }],
  [
    'delete a comment',
    comment,
    'manage_post_comment',
    { action: 'delete', post_id: post, comment_id: '{id}' },
  ],
  [
    'react to a comment',
    comment,
    'manage_post_comment_reaction',
    { comment_id: '{id}', reaction: '👍' },
  ],
  [
    'report a comment',
    comment,
    'report_post_content',
    { content_type: 'comment', content_id: '{id}', reason: 'spam' },
  ],
  ['delete a picture', image, 'post-media', { action: 'delete', id: '{id}' }],
  [
    'post a picture',
    image,
    'manage_post',
    { action: 'create', request_id: '{new}', patch: { media_ids: ['{id}'] } },
  ],
  [
    'change a draft',
    draft,
    'manage_ephemeral_content',
    {
      ...{ action: 'update_draft', id: '{id}', patch: { caption: 'Mia' } },
      ...{ expected_revision: 1, command_id: '{new}' },
    },
  ],
  ['delete a CV', cv, 'worker-cv', { action: 'delete', id: '{id}', expected_version: '{new}' }],
  ['delete a diploma', diploma, 'worker-profile-assets', { action: 'delete', id: '{id}' }],
  [
    'show a diploma as one’s own',
    diploma,
    'update_worker_profile_core',
    { patch: { education: [{ file_asset_ids: ['{id}'] }] } },
  ],
  [
    'delete a search',
    search,
    'manage_saved_searches',
    { ...once, ...ofSearch, action: 'delete', search_id: '{id}' },
  ],
  [
    'archive a notice',
    his('notification', 'recipient_context_id = ?'),
    'manage_notification_inbox',
    { action: 'archive', notification_id: '{id}' },
  ],
  [
    'cancel a request for data',
    dataRequest,
    'manage_privacy_subject_request',
    { action: 'cancel', request_id: '{id}' },
  ],
  [
    'end a connection',
    connection,
    'manage_network_command',
    { ...once, action: 'remove', connection_id: '{id}', expected_write_version: '{rights}' },
  ],
  [
    'ask who follows',
    his('network_follow', 'target_id = ?'),
    'manage_radar_visibility',
    { action: 'request', radar_id: '{id}' },
  ],
  [
    'hide a reference',
    his('proof_reference'),
    'manage_professional_reference',
    {
      source_scope: 'connections',
      action: 'set_visibility',
      reference_id: '{id}',
      expected_revision: 3,
      is_public: false,
    },
  ],
  [
    'withdraw an endorsement',
    his('proof_endorsement', 'author_id = ?'),
    'manage_skill_endorsements',
    {
      ...{ source_scope: 'connections', action: 'revoke', worker_profile_id: chiara.id },
      ...{ endorsement_id: '{id}', expected_revision: 1 },
    },
  ],
  [
    'take a test',
    things.practicalTest,
    'manage_practical_test_result',
    { action: 'submit', practical_test_id: '{id}', expected_revision: 2, submission_text: 'Fatto' },
  ],
  [
    'answer a signal',
    his('radar_signal'),
    'manage_opportunity_signals',
    { action: 'accepted', opportunity_scope: 'career', signal_id: '{id}', expected_revision: 1 },
  ],
  [
    'take a suggestion',
    his('radar_match'),
    'manage_instant_matches',
    { action: 'interest', match_id: '{id}' },
  ],
  [
    'withdraw a review',
    his('profile_review', 'author_id = ?'),
    'manage_profile_review_publication',
    { action: 'retract', review_id: '{id}', expected_revision: 'a'.repeat(64) },
  ],
];

/** What others may see of Luca, but nobody behind a block. */
const shown = his('post', "author_id = ? AND privacy = 'public'");
const worker = { context_type: 'worker', context_id: '{id}' };
const byId = { opportunity_scope: 'career', worker_ids: ['{id}'] };
/**
 * A comment with a picture; the cases below look for it under the post `things.mentioning`.
 */
const remark = his('post_comment', 'author_id = ? AND image_id IS NOT NULL');
/**
 * Some entries are commands that Tommaso may be refused, so they show whether the thing is found,
 * not whether the act is allowed.
 */
const visible: Case[] = [
  ['profile', luca.id, 'get_public_worker_profile', { ...looking, ...worker }],
  [
    'availability',
    luca.id,
    'get_public_worker_availability',
    { ...looking, ...worker, detail: 'full' },
  ],
  ['evidence', luca.id, 'get_visible_skill_evidence', { ...looking, ...worker, purpose: 'public' }],
  ['connections', luca.id, 'get_public_context_connections', worker],
  [
    'references',
    luca.id,
    'get_professional_references_data',
    { ...looking, ...worker, source_scope: 'connections', view_mode: 'authenticated_visitor' },
  ],
  ['search result', luca.id, 'search_public_identities', byId],
  ['post', shown, 'get_post_detail', { ...looking, post_id: '{id}' }],
  [
    'job to apply for',
    things.job,
    'manage_job_applications',
    { action: 'existing', job_request_id: '{id}', opportunity_scope: 'flash' },
  ],
  ['Reel', things.reel, 'get_ephemeral_content', { action: 'detail', kind: 'reel', id: '{id}' }],
  [
    'Reel to like',
    things.reel,
    'manage_ephemeral_interaction',
    { action: 'like', id: '{id}', active: false, command_id: '{new}', expected_revision: 0 },
  ],
  [
    'Reel’s comments',
    things.reel,
    'manage_ephemeral_comment',
    { action: 'list', content_id: '{id}' },
  ],
  [
    'Reel to report',
    things.reel,
    'report_ephemeral_content',
    { content_id: '{id}', command_id: '{new}', reason: 'other' },
  ],
  [
    'comment',
    remark,
    'manage_post_comment',
    { action: 'delete', post_id: things.mentioning, comment_id: '{id}' },
  ],
  [
    'comment to react to',
    remark,
    'manage_post_comment_reaction',
    { comment_id: '{id}', reaction: '👍' },
  ],
];

it('asks whose thing it is, with every action that takes an id', () => {
  // The owner, an unrelated account and a blocked person try the commands on Luca's holdings; what
  // comes back is a list of faults, so it must be empty.
  const people = { owner, stranger: tommaso, blocked: outsiders['a blocked person'] };
  expect(tryAll(backend, commands, people, lucasHoldings(backend, life))).toEqual([]);
  // Thousands of commands: seconds, and on a busy machine many.
}, 120_000);

describe('by its id', () => {
  // `it.each` spreads a case over the arguments, with the label first for `%s`; the rest parameter
  // gathers it into a case again.
  it.each(reads)('%s: opens for its owner alone', async (...one) => {
    // Proves that the case itself works. Without this a mistyped payload would be refused to
    // everybody, and the next check would pass for nothing.
    expect(await ask(owner, one)).toMatchObject({ status: 200 });
    expect(await openedFor(outsiders, one)).toEqual([]);
  });

  it.each(writes)('%s: nobody else can', async (...one) => {
    // What the outsiders are answered does not matter here, only the state does: a friendly reply
    // that changes nothing passes, a refusal that comes after a change fails.
    const before = everything();
    await openedFor(outsiders, one);
    // Compared inside `expect`, so a failure prints a boolean and not two copies of the whole
    // state.
    expect(everything() === before).toBe(true);
  });

  it.each(visible)('%s: is not there behind a block', async (...one) => {
    // Tommaso shows that the thing can be found. 403 is enough for this, since some cases ask for
    // an act on what is Luca's, such as deleting his comment.
    expect([200, 403]).toContain((await ask(tommaso, one)).status);
    await askInVain(outsiders['a blocked person'], one);
  });
});

describe('the channel', () => {
  const { realtime } = backend;
  // Joins as a Phoenix client would: the frame holds join reference, reference, topic, event and
  // payload, and the fifth element of the first answer carries the status.
  function joins({ token }: { token: string }, topic: string): boolean {
    const replies: string[] = [];
    const payload = { access_token: token, config: { private: true } };
    const frame = ['1', '1', `realtime:${topic}`, 'phx_join', payload];
    realtime.receive({ send: (text) => void replies.push(text) }, JSON.stringify(frame));
    // Read right after `receive`, so the reply must be sent synchronously; without one the parsing
    // throws.
    return JSON.parse(replies[0]!)[4].status === 'ok';
  }
  it.each([
    `quillorant-agenda:${luca.id}`,
    `quillorant-chat:${luca.id}`,
    `quillorant-notifications:${luca.id}`,
    `quillorant-typing:${conversation}:${luca.id}`,
  ])('%s is for its owner alone', (topic) => {
    const heardBy = Object.entries(outsiders).filter(([, me]) => joins(me, topic));
    // The owner's join is checked beside the others', because a topic that nobody could join would
    // otherwise pass.
    expect([joins(owner, topic), heardBy]).toEqual([true, []]);
  });

  it('of a chat is not for others under their own name, nor that of a profile behind a block', () => {
    // The topic ends in Tommaso's own context, so it is the conversation, not the name, that must
    // refuse him.
    expect(joins(tommaso, `quillorant-typing:${conversation}:${tommaso.own.context}`)).toBe(false);
    const page = `quillorant-reference-profile:${luca.id}`;
    // Tommaso may listen to the page, which shows that it can be joined at all by somebody who is
    // not blocked.
    expect([tommaso, outsiders['a blocked person']].map((me) => joins(me, page))).toEqual([
      true,
      false,
    ]);
  });
});

// Changes Luca's profile on the shared backend, so it has to run after the cases above, which
// expect it as it was.
it('shows nobody a private section, wherever the profile appears', async () => {
  const sections = ['technical_skills', 'work_experiences', 'education', 'contact_info'];
  const visibility = Object.fromEntries(sections.map((key) => [key, 'private']));
  await luca.act('update_worker_profile_core', { visibility });
  // The same profile by three ways: the signed-in page, the anonymous page and the search.
  const page: Case = ['page', luca.id, 'get_public_worker_profile', { ...looking, ...worker }];
  const unsigned: Case = ['page', luca.id, 'get_anonymous_worker_profile', worker];
  const found: Case = [
    'search',
    luca.id,
    'search_public_identities',
    { ...byId, query: 'Ritratti' },
  ];
  const replies = [await ask(asker('chiara', 'chiara_lombardi'), page), await ask(tommaso, page)];
  replies.push(await ask(tommaso, unsigned), await ask(tommaso, found));
  // Words that must not appear once the sections are private. If the demo profile gets other
  // texts, these have to follow, or the check finds nothing.
  const hidden = new RegExp(`Ritratti|Assistente|Accademia|${said('333')}`);
  for (const { status, text } of replies) {
    // A refusal would lack the words as well, so each request must have been answered first.
    expect(status).toBe(200);
    expect(text).not.toMatch(hidden);
  }
});
