/*
 * Checks what each reader gets from the post feed, and partly from the post detail, by acting as
 * fixture people and comparing the replies. A new world with Sara, Marco and Chiara is opened
 * before each test, so the variables are shared but their data is not. Tests set a relation or a
 * mark first, publish or repost, and then read as somebody else. A refused request comes back as a
 * bare status number, which is why replies are compared both with records and with 400, 403 or
 * 404.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { readReply } from '#core/data/exact.ts';
import { activityPreview, post, type PostRecord } from '#features/posts/adapter/post.records.ts';
import { minute } from '../../core/clock.ts';
import { block } from '../../domain/network.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;
let chiara: Person;

beforeEach(async () => {
  world = await openPeople();
  [sara, marco, chiara] = await Promise.all([
    world.person('sara'),
    world.person('marco'),
    world.person('chiara'),
  ]);
});

/**
 * Keeps the order of the page. A refused request is a number without items, so it throws here and
 * cannot pass for an empty feed.
 */
const idsOf = (page: { items: { id: string }[] }) => page.items.map(({ id }) => id);
const feedOf = async (person: Person, asked = {}) =>
  idsOf(await person.look('get_post_feed', asked));

it('gives every member of a post that the client reads', async () => {
  const sent = await sara.publish({ content: 'Pane appena sfornato' });
  const read = new Set<PropertyKey>();
  // Checking for an own member asks the proxy for its descriptor, so the trap notes each name
  // looked for, absent ones included. The target's own answer is passed on, which leaves the
  // check's result unchanged.
  const watched = new Proxy(sent, {
    getOwnPropertyDescriptor(target, name) {
      read.add(name);
      return Reflect.getOwnPropertyDescriptor(target, name);
    },
  });
  expect(readReply(post, watched)).toBeTruthy();
  // Names that were looked for and not found. A member newly read by the client and not sent by
  // the server would turn up here and fail the test. The list is compared in the order of asking.
  const missing = [...read].filter((name) => !(name in sent));
  expect(missing).toEqual(['tags', 'activity', 'activity_snapshot']);
});

it('gives a post whole: its author with picture, and what the reader did with it', async () => {
  const { id } = await sara.publish({ content: 'Pane appena sfornato', location: 'Bologna' });
  await marco.act('manage_post_like', { post_id: id, liked: true });
  await marco.act('manage_post_collection', { action: 'save', post_id: id });
  const { items } = await marco.look('get_post_feed');
  expect(items).toMatchObject([
    {
      id,
      revision: 1,
      content: 'Pane appena sfornato',
      location: 'Bologna',
      creator_full_name: 'Sara Conti',
      _author: { name: 'Sara Conti', alias: 'saraconti', avatar_asset_id: expect.any(String) },
      is_liked: true,
      is_saved: true,
      likes_count: 1,
      reposted: false,
      can_edit: false,
    },
  ]);
  // The count is common to all readers, while the flags belong to the one who asks: Sara sees
  // Marco's like counted but not as her own.
  expect((await sara.look('get_post_feed')).items).toMatchObject([
    { is_liked: false, is_saved: false, likes_count: 1, can_edit: true },
  ]);
});

describe('who reads a post', () => {
  const nobody = async () => {};
  const connected = async () => world.befriend(marco, sara);
  const apart = async () => world.command((tools) => block(tools, sara.party, marco.party));
  it.each([
    ['public', 'a stranger', nobody, true],
    ['public', 'a connection', connected, true],
    ['public', 'somebody blocked', apart, false],
    ['followers', 'a stranger', nobody, false],
    ['followers', 'a connection', connected, true],
    ['private', 'a connection', connected, false],
  ])('%s, %s', async (privacy, _who, relate, reads) => {
    // The relation stands before anything is published, so each row tests access to a post made
    // afterwards.
    await relate();
    const { id } = await sara.publish({ privacy });
    // Sara reposts her own post. The repost follows the privacy of the original, so Marco gets
    // both ids or neither.
    const repost = await sara.act('manage_post_repost', {
      action: 'set',
      post_id: id,
      reposted: true,
    });
    expect(new Set(await feedOf(marco))).toEqual(new Set(reads ? [id, repost.repost.id] : []));
    const detail = await marco.look('get_post_detail', { post_id: id });
    // On refusal the detail is the number itself, which has no post member, so the fallback
    // compares the status.
    expect(detail.post?.id ?? detail).toBe(reads ? id : 404);
    expect(await marco.act('manage_post_like', { post_id: id, liked: true })).toEqual(
      reads ? expect.objectContaining({ liked: true }) : 404,
    );
    // Sara has the post and its repost in every case. An empty feed for Marco therefore comes from
    // access and not from posts that were never made.
    expect(await feedOf(sara)).toHaveLength(2);
  });

  it('without any context: only what is public, of one author', async () => {
    const { id } = await sara.publish({});
    await sara.publish({ privacy: 'followers' });
    // Naming an author stands in for a viewer. With neither the request is refused with 400, and
    // with Sara's context as Marco's viewer it is refused with 403.
    const asked = { author_context_type: 'worker', author_context_id: sara.party.id };
    expect(idsOf(await marco.call('get_post_feed', asked))).toEqual([id]);
    expect(await marco.call('get_post_feed', {})).toBe(400);
    expect(await marco.call('get_post_feed', sara.viewing)).toBe(403);
  });
});

it('follows connections only, and leaves out what was hidden and all reposts but the last', async () => {
  world.befriend(marco, sara);
  const [bySara, byChiara] = [await sara.publish({}), await chiara.publish({})];
  await marco.publish({});
  // Marco's own post is missing as well as Chiara's: the circle holds connections, not the reader.
  expect(await feedOf(marco, { feed_mode: 'following' })).toEqual([bySara.id]);

  const set = { action: 'set', post_id: byChiara.id, reposted: true };
  const { repost } = await sara.act('manage_post_repost', set);
  // Sara's post and her repost of Chiara's. The original stays out, because Marco is not connected
  // with Chiara.
  expect(await feedOf(marco, { feed_mode: 'following' })).toHaveLength(2);
  // A repost gives way only to one with a strictly later time, so the two must not share a moment.
  world.clock.advance(minute);
  const last = await (await world.person('luca')).act('manage_post_repost', set);
  expect(await feedOf(marco)).toContain(last.repost.id);
  expect(await feedOf(marco)).not.toContain(repost.id);
  // Luca is outside Marco's circle, so his later repost does not push out Sara's in this mode,
  // though it does in the community feed.
  expect(await feedOf(marco, { feed_mode: 'following' })).toContain(repost.id);
  // A rejected repost can no longer be read, so it stops standing in front of the earlier one,
  // which returns.
  world.db.run("UPDATE post SET status = 'rejected' WHERE id = ?", last.repost.id);
  expect(await feedOf(marco)).toContain(repost.id);
  const savedByMarco = () => feedOf(marco, { collection: 'saved' });
  await marco.act('manage_post_collection', { action: 'save', post_id: byChiara.id });
  expect(await savedByMarco()).toEqual([byChiara.id]);
  // Hiding the original takes away three things: the entry in the saved list, the post itself and
  // Sara's repost of it.
  await marco.act('manage_post_collection', { action: 'hide', post_id: byChiara.id });
  expect(await savedByMarco()).toEqual([]);
  expect(await feedOf(marco, { feed_mode: 'following' })).toEqual([bySara.id]);
  expect(await feedOf(marco)).not.toContain(byChiara.id);

  const hidden = await marco.look('get_post_feed', { collection: 'hidden' });
  expect(hidden.items).toMatchObject([{ id: byChiara.id, hidden_entry_id: expect.any(String) }]);
});

it('turns pages without gap or repetition while posts come and go', async () => {
  const ids: string[] = [];
  for (let n = 0; n < 7; n += 1) {
    // Two at a time share their moment.
    if (n % 2) world.clock.advance(minute);
    else world.clock.fix(world.clock.ms());
    ids.push((await sara.publish({ content: `Numero ${n}` })).id);
  }
  const seen: string[] = [];
  let cursor = null;
  do {
    const page = await marco.look('get_post_feed', { limit: 3, cursor });
    seen.push(...idsOf(page));
    cursor = page.next_cursor;
    world.clock.advance(minute);
    await chiara.publish({ content: 'Appena arrivato' });
    // The post at which the cursor stands is deleted before the next page is asked for. The cursor
    // must therefore work as a position, not as a row to be found again.
    const last = page.items.at(-1);
    const gone = { post_id: last.id, expected_revision: last.revision };
    await sara.act('manage_post', { action: 'delete', ...gone });
  } while (cursor);
  // The length rules out repetition and the set rules out gaps. Chiara's new posts are later than
  // the cursor and so never enter the remaining pages.
  expect(seen).toHaveLength(7);
  expect(new Set(seen)).toEqual(new Set(ids));

  // A cursor holds only for the list and the reader it was made for: another collection or another
  // person gets 400.
  const { next_cursor } = await marco.look('get_post_feed', { limit: 1 });
  const elsewhere = { limit: 1, collection: 'liked', cursor: next_cursor };
  expect(await marco.look('get_post_feed', elsewhere)).toBe(400);
  expect(await chiara.look('get_post_feed', { limit: 1, cursor: next_cursor })).toBe(400);
});

it('shows what people of one’s circle did lately, in a form that clients accept', async () => {
  const { id } = await sara.publish({});
  world.befriend(marco, chiara);
  world.befriend(marco, sara);
  // A line break, a character that turns the writing direction and 291 characters in all: the
  // preview made from this must still pass the client's own check.
  const content = `Che bello!\n\u202e${'ancora '.repeat(40)}`.trim();
  const comment = { action: 'create', post_id: id, content, client_id: crypto.randomUUID() };
  await chiara.act('manage_post_comment', comment);
  await chiara.act('manage_post_like', { post_id: id, liked: true });
  await sara.act('manage_post_like', { post_id: id, liked: true });

  const { items } = await marco.look('get_post_feed', { activity_preview: true });
  const { activity }: PostRecord = items[0];
  expect(activityPreview(activity)).toBe(true);
  const kinds = (activity as { items: { kind: string; actor: object }[] }).items;
  // Three acts give two entries, one for each kind. Sorting works on the mapped copy, so kinds[0]
  // below is still the first item as sent.
  expect(kinds.map(({ kind }) => kind).sort()).toEqual(['comment', 'like']);
  expect(kinds[0]!.actor).toMatchObject({ name: 'Chiara Lombardi' });
  expect((await marco.look('get_post_feed')).items[0]).not.toHaveProperty('activity');
});

it('reads a page of thousands of posts at once', async () => {
  const { db, command } = world;
  const { id } = await sara.publish({});
  // Copies Sara's post 5000 times, each copy a minute older than the one before. Every third
  // belongs to Chiara and every fifth is for followers: copy 15 is hers, restricted and fifteen
  // minutes older. The query thus has to pass over rows that Marco may not read.
  command(() =>
    db.run(
      `WITH RECURSIVE series(value) AS (VALUES (1) UNION ALL SELECT value + 1 FROM series LIMIT 5000)
       INSERT INTO post (id, author_type, author_id, content, privacy, created_at, updated_at)
       SELECT lower(printf('%08x-0000-4000-8000-000000000000', value)), author_type,
         CASE value % 3 WHEN 0 THEN ?2 ELSE author_id END, content || value,
         CASE value % 5 WHEN 0 THEN 'followers' ELSE 'public' END,
         strftime('%Y-%m-%dT%H:%M:%fZ', created_at, '-' || value || ' minutes'), updated_at
       FROM post, series WHERE id = ?1`,
      id,
      chiara.party.id,
    ),
  );
  // Of this thread alone: other work on the machine does not count.
  const times = [];
  for (let run = 0; run < 15; run += 1) {
    // The usage is given in microseconds, and passing the start back yields the difference;
    // dividing by 1000 makes milliseconds.
    const start = process.threadCpuUsage();
    expect(await feedOf(marco, { limit: 20, feed_mode: 'community' })).toHaveLength(20);
    times.push(process.threadCpuUsage(start).user / 1000);
  }
  // Index 7 of 15 sorted times is the median, so a few slow runs, such as the first, do not
  // decide. The comparison function is needed because a plain sort would order numbers as text.
  expect(times.sort((a, b) => a - b)[7]).toBeLessThan(25);
});
