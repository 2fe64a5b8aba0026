/*
 * Follows pictures through the post-media function: upload, use in a post or comment, opening by
 * readers and moderators, and clearing away. Uploads go out as forms and all other requests as
 * plain objects, both through one helper that gives either the data or the status of a refusal.
 * Pictures are put into posts by id, so each test uploads first and publishes afterwards. World,
 * clock and people are new for every test.
 */
import { beforeEach, expect, it } from 'vitest';
import { day } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

let world: Awaited<ReturnType<typeof openPeople>>;
let sara: Person;
let marco: Person;
/**
 * Sixteen bytes, the number that a post later reports as content_bytes. Tests that need a
 * different file append a byte.
 */
const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10, 1, 2, 3, 4, 5, 6, 7, 8]);

beforeEach(async () => {
  world = await openPeople();
  [sara, marco] = await Promise.all([world.person('sara'), world.person('marco')]);
});

/**
 * The function client returns errors instead of throwing them, with the response as context.
 * Reducing that to its status lets a test compare a refusal with a plain number.
 */
async function send(person: Person, body: object | FormData) {
  const { data, error } = await person.client.functions.invoke('post-media', { body });
  return error ? error.context.status : data;
}

/** Sends a picture and gives its id. */
async function upload(person: Person, request_id = newId(), bytes = png) {
  const form = new FormData();
  const fields = { ...person.acting, action: 'save', request_id };
  // The request id travels in the form beside the file. By default it is new, so repeated uploads
  // count as separate requests unless a test passes the same one.
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  form.append('file', new Blob([bytes]), 'image');
  const reply = await send(person, form);
  // A refusal is a number without an item, so its status is returned in place of an id.
  return reply.item?.id ?? reply;
}

/**
 * The further members come last and can replace the action, as the comment test does.
 */
const addressFor = (person: Person, id: string, post_id: string, more = {}) =>
  send(person, { ...person.viewing, action: 'get_post_url', id, post_id, ...more });

it('stores a picture once for its request, and says so when asked', async () => {
  const request_id = newId();
  const ask = { ...sara.acting, action: 'get_status', request_id };
  expect(await send(sara, ask)).toBe(404);
  const id = await upload(sara, request_id);
  // The same request sent again gives the first id, so a client may repeat an upload whose reply
  // it lost.
  expect(await upload(sara, request_id)).toBe(id);
  expect(await send(sara, ask)).toMatchObject({ file_state: 'ready', item: { id } });
  // A request id counts only together with its sender: Marco asks for Sara's and finds nothing.
  expect(await send(marco, { ...marco.acting, action: 'get_status', request_id })).toBe(404);
  // The form gives the same file name and no media type here either, so it is the content that
  // gets this refused.
  expect(await upload(sara, newId(), new TextEncoder().encode('<svg/>'))).toBe(400);
});

it('puts only pictures into a post that its author sent', async () => {
  const [own, other] = [await upload(sara), await upload(marco)];
  expect(await sara.publish({ media_ids: [other] })).toBe(404);
  const post = await sara.publish({ media_ids: [own] });
  expect(post).toMatchObject({ type: 'image', media: [{ id: own, order: 0, content_bytes: 16 }] });
  // Once a post uses the picture it cannot be deleted on its own; the conflict is reported as 409.
  expect(await send(sara, { ...sara.acting, action: 'delete', id: own })).toBe(409);
});

it('shows a picture to whoever reads its post, under an address that opens', async () => {
  const id = await upload(sara);
  const post = await sara.publish({ media_ids: [id], privacy: 'followers' });
  // Marco is still a stranger and the post is for followers. The same request succeeds once the
  // two are connected, so access is judged at the time of asking.
  expect(await addressFor(marco, id, post.id)).toBe(404);
  world.befriend(sara, marco);
  const address = await addressFor(marco, id, post.id);
  expect(address).toMatchObject({ success: true, expires_in: 300, mime_type: 'image/png' });
  // Opens the address as well, since a well-formed reply alone would not show that it leads to the
  // file.
  expect((await world.fetch(address.signed_url)).status).toBe(200);

  // Neither another post of hers nor a draft lets it out.
  const open = await sara.publish({});
  const draft = await upload(sara);
  expect(await addressFor(marco, id, open.id)).toBe(404);
  expect(await addressFor(marco, draft, post.id)).toBe(404);
});

it('shows the picture of a comment with the comment only', async () => {
  const post = await sara.publish({});
  const image_asset_id = await upload(marco);
  // The text is empty: a picture is enough to make a comment.
  const comment = { post_id: post.id, client_id: newId(), content: '', image_asset_id };
  const written = await marco.act('manage_post_comment', { action: 'create', ...comment });
  expect(written.comment.image).toMatchObject({ id: image_asset_id });
  const ask = { action: 'get_comment_url', comment_id: written.comment_id };
  expect(await addressFor(sara, image_asset_id, post.id, ask)).toMatchObject({ success: true });
  // Asked for as a picture of the post it is not found, although the comment stands under that
  // very post. It has to be asked for by its comment.
  expect(await addressFor(sara, image_asset_id, post.id)).toBe(404);
  const elsewhere = { ...ask, comment_id: newId() };
  expect(await addressFor(sara, image_asset_id, post.id, elsewhere)).toBe(404);
});

it('shows moderators what nobody else sees any more', async () => {
  const admin = await world.person('admin');
  const id = await upload(sara);
  const post = await sara.publish({ media_ids: [id], privacy: 'private' });
  // The post is private, so only the moderation flag opens it, and only for the admin: Marco sends
  // the same request and gets 403.
  const ask = { action: 'get_post_url', id, post_id: post.id, moderation: true };
  expect(await send(admin, ask)).toMatchObject({ success: true });
  expect(await send(marco, ask)).toBe(403);

  const shared = await upload(marco, newId(), new Uint8Array([...png, 2]));
  const original = await marco.publish({ media_ids: [shared] });
  const share = { action: 'set', reposted: true, post_id: original.id };
  const { repost } = await sara.act('manage_post_repost', share);
  // Names the repost together with a picture of the original. A moderator may reach it that way,
  // while Sara, who made the repost, gets 404 on the ordinary path.
  const asked = { ...ask, id: shared, post_id: repost.id };
  expect(await send(admin, asked)).toMatchObject({ success: true });
  expect(await addressFor(sara, shared, repost.id)).toBe(404);
});

it('clears away what no post uses: a discarded picture, and those of a deleted post', async () => {
  const [unwanted, used] = [
    await upload(sara),
    await upload(sara, newId(), new Uint8Array([...png, 1])),
  ];
  const post = await sara.publish({ media_ids: [used] });
  await send(sara, { ...sara.acting, action: 'delete', id: unwanted });
  // Reads the table itself, because a picture refused to readers could still be stored.
  const left = () =>
    world.db.all("SELECT id FROM media_asset WHERE purpose = 'post'").map(({ id }) => id);
  world.runTasks();
  expect(left()).toEqual([used]);
  // The post has not been edited since it was published, so its revision is still 1.
  const removal = { action: 'delete', post_id: post.id, expected_revision: 1 };
  await sara.act('manage_post', removal);
  // The picture of the deleted post is expected to be gone after two days and another run of the
  // tasks.
  world.clock.advance(2 * day);
  world.runTasks();
  expect(left()).toEqual([]);
});
