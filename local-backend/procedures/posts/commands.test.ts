/*
 * Tests the commands that write posts and what hangs on them: likes, reposts, votes, comments and
 * mentions. Each test starts with a new world, so counts of whole tables and of hints belong to
 * that test alone. The helpers send the revision of the post object they are given, and passing an
 * older object on purpose makes a late or repeated command. A refusal comes back from `act` and
 * `publish` as a bare status number.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { newId } from '../../core/tools.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;

beforeEach(async () => {
  world = await openPeople();
  [sara, marco] = await Promise.all([world.person('sara'), world.person('marco')]);
});

/**
 * The reply holds the new state in `post`; a further change has to start from that one to be
 * accepted.
 */
const change = (person: Person, post: { id: string; revision: number }, patch: object) =>
  person.act('manage_post', {
    action: 'update',
    post_id: post.id,
    expected_revision: post.revision,
    patch,
  });
const remove = (person: Person, post: { id: string; revision: number }) =>
  person.act('manage_post', {
    action: 'delete',
    post_id: post.id,
    expected_revision: post.revision,
  });
/**
 * A table's name cannot be a bound parameter, hence the template.
 */
const count = (table: string) => world.db.all(`SELECT 1 FROM ${table}`).length;

it('publishes once, however often the command arrives', async () => {
  const requestId = newId();
  const first = await sara.publish({ content: 'Una volta sola' }, requestId);
  // The request id together with the same content gets the first reply again. The same id with
  // other content is a conflict, not a second post.
  expect(await sara.publish({ content: 'Una volta sola' }, requestId)).toEqual(first);
  expect(await sara.publish({ content: 'Altro' }, requestId)).toBe(409);
  expect(count('post')).toBe(1);
  // Three commands arrived, but only the one that wrote something sent a hint.
  expect(world.hints.map(({ key, payload }) => [key, payload.domain])).toEqual([
    ['', 'post_activity'],
  ]);
});

it('changes what it names, once, and lets only one change of a revision win', async () => {
  const post = await sara.publish({ location: 'Bologna' });
  // A like raises the count but not the revision, so the change below may still start from the
  // original post.
  await marco.act('manage_post_like', { post_id: post.id, liked: true });
  const changed = await change(sara, post, { content: 'Corretto' });
  expect(changed).toMatchObject({
    already_applied: false,
    post: { revision: 2, content: 'Corretto', location: 'Bologna', likes_count: 1 },
  });
  // This sends the old revision again. The post already bears the content asked for, so the
  // command counts as applied and the revision stays at 2.
  expect(await change(sara, post, { content: 'Corretto' })).toMatchObject({
    already_applied: true,
    post: { revision: 2 },
  });
  expect(await change(sara, post, { content: 'Altro' })).toBe(409);
  // Marco sends the current revision, so the refusal is about who he is and not about being late.
  expect(await change(marco, changed.post, { content: 'Mio!' })).toBe(403);
});

it('takes everything of a deleted post with it', async () => {
  const post = await sara.publish({ poll: { question: 'Pane o pizza?', options: ['A', 'B'] } });
  const about = { post_id: post.id };
  await marco.act('manage_post_like', { ...about, liked: true });
  await marco.act('manage_post_repost', { ...about, action: 'set', reposted: true });
  const vote = { ...about, action: 'vote', poll_key: post.poll_key, option_index: 1 };
  await marco.act('manage_post_poll_vote', vote);
  const comment = { ...about, action: 'create', client_id: newId(), content: 'Pizza' };
  await marco.act('manage_post_comment', comment);

  // The refusals come first, while there is still a post to refuse. Another person gets 403, and
  // the owner with a wrong revision 409.
  expect(await remove(marco, post)).toBe(403);
  expect(await remove(sara, { ...post, revision: 9 })).toBe(409);
  expect(await remove(sara, post)).toMatchObject({ success: true, already_applied: false });
  // Deleting again still succeeds and says that it was done before, so a client may repeat the
  // command after a lost reply.
  expect(await remove(sara, post)).toMatchObject({ success: true, already_applied: true });
  const tables = ['post', 'post_mark', 'post_vote', 'post_comment'];
  // Marco's like, repost, vote and comment must leave no row behind.
  expect(tables.map(count)).toEqual([0, 0, 0, 0]);
});

it('counts votes for the poll that people read', async () => {
  const poll = { question: 'Pane o pizza?', options: ['Pane', 'Pizza'] };
  const post = await sara.publish({ poll });
  // The key defaults to that of the poll as first published, even after the poll has been changed.
  const vote = (option_index: number, poll_key = post.poll_key) =>
    marco.act('manage_post_poll_vote', {
      action: 'vote',
      post_id: post.id,
      poll_key,
      option_index,
    });
  await vote(0);
  // A second vote replaces the first: the counts go from [1, 0] to [0, 1] and the total stays 1.
  // `change_id` is taken out to be compared with the hint.
  const { change_id, ...after } = await vote(1);
  expect(after).toMatchObject({ counts: [0, 1], total: 1, viewer_option: 1 });
  expect(world.hints.at(-1)!.payload.id).toBe(change_id);
  // Voting for the same answer again changes nothing, so there is no change to name.
  expect(await vote(1)).toMatchObject({ change_id: null });
  const { post: read } = await sara.look('get_post_detail', { post_id: post.id });
  // Here votes are keyed by option, and an option without votes is left out.
  expect(read.poll_votes).toEqual({ 1: 1 });
  // Two options have the indexes 0 and 1, so 2 is out of range.
  expect(await vote(2)).toBe(400);

  // Sending an equal poll along with new text keeps the key, and with it the votes given so far.
  const same = await change(sara, post, { content: 'Allora?', poll });
  expect(same.post.poll_key).toBe(post.poll_key);
  const other = { ...poll, options: ['Pane', 'Focaccia'] };
  const changed = await change(sara, same.post, { poll: other });
  // The vote still bears the old key. It is refused instead of being counted for answers that the
  // voter has not read.
  expect(await vote(0)).toBe(409);
  const state = { action: 'get', post_id: post.id };
  expect(await marco.act('manage_post_poll_vote', state)).toMatchObject({
    poll_key: changed.post.poll_key,
    counts: [0, 0],
    viewer_option: null,
  });
  const without = await change(sara, changed.post, { poll: null });
  expect(without.post).toMatchObject({ poll: null, poll_key: null });
});

// Each patch is refused with 400 for the one thing it names. The doubled answer differs only in
// case and a trailing space, which do not make it another answer.
it.each([
  ['nothing', { content: '  ' }],
  ['an address that is code', { external_link: 'javascript:alert(1)' }],
  ['a poll with one answer twice', { poll: { question: 'Sì?', options: ['Sì', 'sì '] } }],
  ['an unknown audience', { privacy: 'friends' }],
  [
    'a mention that the text does not bear',
    { mentions: [{ context_type: 'worker', context_id: 'x', alias: 'nessuno' }] },
  ],
])('refuses %s', async (_what, patch) => {
  expect(await sara.publish(patch)).toBe(400);
});

it('lets only those roles publish for a company that may', async () => {
  // Both act for the same company, so any difference between them comes from their roles.
  const [recruiter, viewer] = await Promise.all([
    world.person('marco', 'ferrerolegno'),
    world.person('irina', 'ferrerolegno'),
  ]);
  const post = await recruiter.publish({});
  expect(post).toMatchObject({ creator_full_name: 'Ferrero Legno', can_edit: true });
  expect(await viewer.publish({})).toBe(403);
  expect(await viewer.act('manage_post_like', { post_id: post.id, liked: true })).toBe(403);
  // The viewer may neither publish nor like for the company, but still reads its post, marked as
  // not editable.
  expect((await viewer.look('get_post_feed')).items).toMatchObject([{ can_edit: false }]);
});

describe('mentions', () => {
  const mention = { context_type: 'worker', alias: 'marco.bellandi' };
  // A function, because `marco` is set in `beforeEach`, after the body of `describe` has run.
  const named = () => ({ ...mention, context_id: marco.party.id });

  it('reach whom they name, who may read the post, once', async () => {
    const content = 'Grazie @marco.bellandi !';
    const post = await sara.publish({ content, mentions: [named()] });
    expect(post.mentions).toEqual([
      { context_type: 'worker', context_id: marco.party.id, token_alias: 'marco.bellandi' },
    ]);
    // The alias changes while the text of the post keeps the old one. The edit below must still
    // accept that mention, and must not tell Marco a second time.
    world.db.run("UPDATE alias SET alias = 'bellandi' WHERE alias = 'marco.bellandi'");
    await change(sara, post, { content: `${content} Davvero.`, mentions: [named()] });
    const notices = () => world.db.all('SELECT type, title, message FROM notification');
    const told = {
      type: 'post_mention',
      title: 'Nuova menzione',
      message: 'Sara Conti ti ha menzionato.',
    };
    // Marco cannot read a private post, so this mention stays silent at first: there is still one
    // notice after it is published.
    const hidden = { content: 'Con @bellandi', privacy: 'private' };
    const later = await sara.publish({
      ...hidden,
      mentions: [{ ...named(), alias: 'bellandi' }],
    });
    expect(notices()).toEqual([told]);
    // Opening the post to all lets the waiting mention reach him, which makes the second notice.
    await change(sara, later, { privacy: 'public' });
    expect(notices()).toEqual([told, told]);
  });

  it('of nobody are refused in the words that clients know', async () => {
    // The alias is in the text and belongs to Marco, but the id is new and belongs to nobody.
    const patch = { content: '@marco.bellandi', mentions: [{ ...named(), context_id: newId() }] };
    const payload = { ...sara.acting, action: 'create', request_id: newId(), patch };
    // The client is called directly, as `act` would give only the status and not the words of the
    // error.
    const { error, status } = await sara.client.rpc('manage_post', { payload });
    expect([status, error]).toMatchObject([
      404,
      { code: 'PT404', message: 'mention_not_available', details: null, hint: null },
    ]);
  });
});
