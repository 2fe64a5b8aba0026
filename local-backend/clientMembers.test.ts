/*
 * Asks a set of read procedures as three people and finds out which members of each reply the
 * client's own `check` looks up. The reply is wrapped in proxies, so running `check` over it fills
 * one set with the paths it asked for and another with those that were there. A path that no reply
 * held must be excused in `reads`, and an excuse that no longer fits anything fails the test as
 * well.
 */
import { expect, it } from 'vitest';
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import { openTestBackend } from './testing.ts';
import { personIn } from './wholeLife/actor.fixtures.ts';

const backend = await openTestBackend();
const people = [
  personIn(backend, 'giulia', 'giulia.ferrero'),
  personIn(backend, 'sara', 'saraconti'),
  personIn(backend, 'marco', 'ferrerolegno'),
];
const { acting: ferrero } = people[2]!;

/** Jobs once said in these who offers them, when and for how much, and old ones still do. */
const olderJobMembers =
  'avatar company company_id company_name cover_image creator_full_name full_name ' +
  'logo logo_url pay_rate profile_image profile_image_url shift';

/**
 * The join leaves only posts that have a comment and the condition only those with a poll, so this
 * one id serves both the comments and the poll vote.
 */
const { id: post_id } = backend.db.get<{ id: string }>(
  `SELECT post.id FROM post JOIN post_comment ON post_id = post.id
   WHERE poll IS NOT NULL AND privacy = 'public'`,
)!;

/**
 * `unsent` names what the reply rightly lacks, by reason, with as much of its path as tells it apart. A new
 * member that is missing was forgotten by the procedure: most may be, so nothing else would say it.
 */
const reads: [procedure: string, payload: object, unsent?: Record<string, string>][] = [
  ['get_context_agenda', {}],
  ['get_context_network', {}],
  [
    'get_explore_jobs',
    { opportunity_scope: 'career' },
    { older: olderJobMembers, ofFlashJobs: 'date_end' },
  ],
  ['get_post_comments', { post_id }, { onceOldOnesAreHeldBack: 'limited' }],
  [
    'get_post_feed',
    { limit: 50, activity_preview: true },
    {
      older: 'activity_snapshot next_offset success tags url',
      ofTheRepost: 'original_post.activity',
    },
  ],
  [
    'get_public_company_profile',
    ferrero,
    {
      older: '_legacy cover_image_url logo_url',
      saidByOthers: 'verification_badge_status',
      forOwners: 'visibility',
    },
  ],
  [
    'get_public_worker_profile',
    { context_type: 'worker', context_id: people[0]!.id },
    {
      older: 'cover_image file_url file_urls image_url profile_image',
      forOwners: 'contact_info file_asset_ids',
      notInTheDemo: 'facebook instagram linkedin preferred_shifts tiktok',
    },
  ],
  [
    'manage_chat_conversations',
    { action: 'list' },
    { older: 'avatar display_name other_is_online photo success' },
  ],
  [
    'manage_job_applications',
    { action: 'list', limit: 20 },
    {
      older: `${olderJobMembers} photo profile_path`,
      ofOneApplication: 'application message',
      notInTheDemo: 'changed_job variable_compensation_note',
    },
  ],
  ['manage_news', { action: 'list' }],
  [
    'manage_notification_inbox',
    { action: 'list', limit: 50, include_archived: true },
    { older: 'success' },
  ],
  ['manage_post_poll_vote', { action: 'get', post_id }, { forVisitors: 'can_vote' }],
  ['manage_saved_searches', { action: 'list', search_type: 'jobs' }],
  ['manage_user_digest', { action: 'generate', mutation_id: crypto.randomUUID() }],
  [
    'manage_work_agreements',
    { action: 'list' },
    { ofOneAgreement: 'agreement mutation_id', onceErased: 'redacted' },
  ],
  ['search_public_identities', { opportunity_scope: 'career' }],
];

/** The same record, which tells of every member that a rule looks for, as in `items.author.name`. */
function watched(
  value: unknown,
  tell: (path: string, isThere: boolean) => void,
  path = '',
): unknown {
  // The items of a list share its path, so a member that one item has counts as sent for the whole
  // list.
  if (Array.isArray(value)) return value.map((item) => watched(item, tell, path));
  if (!isRecord(value)) return value;
  const members = Object.entries(value).map(([name, member]) => [
    name,
    watched(member, tell, `${path}${name}.`),
  ]);
  // `Object.hasOwn` on a proxy goes through this trap, while a plain read of a member does not.
  // The answer is the true one, so `check` judges the copy as it would the reply.
  return new Proxy(Object.fromEntries(members) as PlainRecord, {
    getOwnPropertyDescriptor(record, name) {
      tell(path + String(name), Object.hasOwn(record, name));
      return Reflect.getOwnPropertyDescriptor(record, name);
    },
  });
}

it.each(reads)('%s says all that the client looks for', async (name, payload, unsent = {}) => {
  const { actor, check } = backend.procedures.get(name)!;
  // Both sets are shared by the three people: one reply that holds a member is enough.
  const [asked, sent] = [new Set<string>(), new Set<string>()];
  for (const { act, look } of people) {
    // A `viewer` procedure takes the caller from `viewer_context_type` and `viewer_context_id`,
    // the acting kinds from the names without the prefix.
    const ask = actor === 'reader' || actor === 'viewer' ? look : act;
    const reply = watched(await ask(name, payload), (path, isThere) => {
      asked.add(path);
      if (isThere) sent.add(path);
    });
    // This call does the looking up. Until it has run, `asked` and `sent` are empty.
    expect(check(reply)).toBe(true);
  }
  const missing = [...asked].filter((path) => !sent.has(path));
  const known = Object.values(unsent).flatMap((names) => names.split(' '));
  // The dots in front make whole names match: `url` fits `items.url` but not `items.logo_url`, and
  // `original_post.activity` leaves an `activity` elsewhere unexcused.
  const endsWith = (path: string, member: string) => `.${path}`.endsWith(`.${member}`);
  const forgotten = missing.filter((path) => !known.some((member) => endsWith(path, member)));
  // An excuse lands here when its member is now sent, or when `check` has stopped asking for it.
  const there = known.filter((member) => !missing.some((path) => endsWith(path, member)));
  expect({ forgotten, there }).toEqual({ forgotten: [], there: [] });
});
