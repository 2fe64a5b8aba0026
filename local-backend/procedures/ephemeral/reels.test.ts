/*
 * Runs the Reel features from the client's side against a world of authors from the fixtures,
 * among them Giulia, Marco and Luca. The tests publish, archive, comment, block and erase, and
 * many of them cut a call off or lose its reply to see that a retry neither doubles nor loses
 * anything. Two kinds of failure must be kept apart: loseReply lets the server do the work and
 * drops the answer, while a stub that rejects with 'cut off' never reaches the server.
 */
import { expect, it } from 'vitest';
import { reelPublishErrorMessage } from '#features/ephemeral/adapter/creator.records.ts';
import {
  clip,
  loseReply,
  openAuthors,
  picture,
  reelInput,
  storyInput,
} from './authors.fixtures.ts';

async function openReel() {
  const world = await openAuthors();
  const { id: flashReelId } = await world.giulia.creator.publishReel(reelInput());
  // Giulia and Luca list the Reels before a test starts, so their clients already know the one
  // that it acts on.
  await Promise.all([world.giulia.reelIds(), world.luca.reelIds()]);
  const comment = ({ reels }: typeof world.luca, content: string, clientId = crypto.randomUUID()) =>
    reels.createFlashReelComment({ flashReelId, clientId, content });
  return { ...world, flashReelId, comment };
}

it.each([
  ['a text', () => new Blob(['ciao'], { type: 'video/mp4' }), 'INVALID_MEDIA_FILE'],
  ['the beginning of a video', () => clip().slice(0, 200, 'video/mp4'), 'INVALID_VIDEO'],
  ['sixteen seconds', () => clip('tooLong.mp4'), 'VIDEO_DURATION_LIMIT'],
])('refuses %s as a video, and says why', async (_what, file, reason) => {
  const { giulia, countFiles } = await openAuthors();
  // The catch turns the error into the message that a user reads. If publishing succeeded by
  // mistake, failure would hold the Reel and the comparison with the text would fail.
  const failure = await giulia.creator
    .publishReel({ ...reelInput(), file: file() })
    .catch(reelPublishErrorMessage);
  expect(failure).toBe(`Dati non validi: video (RV-V400/BACKEND_400/${reason}).`);
  // A refused video must leave nothing behind, not even the cover sent along with it.
  expect(countFiles()).toBe(0);
});

it('publishes one Reel however many replies are lost', async () => {
  const { giulia, luca, countFiles } = await openAuthors();
  const input = reelInput();
  // Each round loses the reply of a later step, and the same input object goes into every attempt.
  // The final call must pick up the work already done: one Reel, and two files instead of a new
  // pair for each try.
  for (const step of ['uploadFile', 'createDraft', 'publishFlashReel'] as const) {
    loseReply(giulia.reelService, step);
    await expect(giulia.creator.publishReel(input)).rejects.toThrow('lost');
  }
  const { id } = await giulia.creator.publishReel(input);
  expect([await luca.reelIds(), countFiles()]).toEqual([[id], 2]);
});

it('sends a film again that waited too long for its draft', async () => {
  const { giulia, luca, db, runTasks } = await openAuthors();
  const input = reelInput();
  const { createDraft } = giulia.reelService;
  giulia.reelService.createDraft = () => Promise.reject(new Error('cut off'));
  await expect(giulia.creator.publishReel(input)).rejects.toThrow('cut off');
  giulia.reelService.createDraft = createDraft;
  // With no draft to hold them, uploads dated back to 2020 count as abandoned, and runTasks clears
  // them away. The first retry therefore fails with 400, and the one after it uploads the film
  // anew.
  db.run("UPDATE media_asset SET created_at = '2020-01-01T00:00:00.000Z'");
  runTasks();
  // This one still names the files that were there at first.
  await expect(giulia.creator.publishReel(input)).rejects.toMatchObject({ status: 400 });
  const { id } = await giulia.creator.publishReel(input);
  expect(await luca.reelIds()).toEqual([id]);
});

it('takes other words for a Reel until its publication has arrived', async () => {
  const { giulia } = await openAuthors();
  const input = reelInput();
  const { publishFlashReel } = giulia.reelService;
  const publish = (title: string) => giulia.creator.publishReel({ ...input, title });
  // The draft exists on the server with the title 'Uno', but the client never hears of it. 'Due'
  // may still replace the words, because its publication is cut off before it arrives.
  loseReply(giulia.reelService, 'createDraft');
  await expect(publish('Uno')).rejects.toThrow('lost');
  giulia.reelService.publishFlashReel = () => Promise.reject(new Error('cut off'));
  await expect(publish('Due')).rejects.toThrow('cut off');
  giulia.reelService.publishFlashReel = publishFlashReel;
  // This publication does arrive, so 'Tre' is final. 'Quattro' comes too late: the caller gets the
  // earlier Reel back, marked isEarlier, and the list still shows 'Tre'.
  loseReply(giulia.reelService, 'publishFlashReel');
  await expect(publish('Tre')).rejects.toThrow('lost');
  expect(await publish('Quattro')).toMatchObject({ isEarlier: true, title: 'Tre' });
  expect((await giulia.reels.getVisibleFlashReels()).reels).toMatchObject([{ title: 'Tre' }]);
});

it('shows the Reel of a profile that left the community to its connections alone', async () => {
  const { giulia, marco, luca, flashReelId, db } = await openReel();
  // Marco is connected to Giulia and Luca isn't, so after this change the Reel disappears for Luca
  // alone.
  db.update('worker', giulia.party.id, { is_public: false });
  const seen = await Promise.all([giulia, marco, luca].map((one) => one.reelIds()));
  expect(seen).toEqual([[flashReelId], [flashReelId], []]);
});

it('takes an archived Reel from everybody, and a deleted one with its files', async () => {
  const { giulia, luca, flashReelId, runTasks, countFiles } = await openReel();
  // Asks as Luca whether Giulia has Reels to show, which has to agree with what his own list
  // contains.
  const hasReels = async () =>
    (await luca.reels.getAuthorReelAvailability({ targets: [giulia.acting] })).authors[0]!
      .has_visible_reels;
  await giulia.reels.manageFlashReelLifecycle({ flashReelId, action: 'archive' });
  expect([await luca.reelIds(), await hasReels()]).toEqual([[], false]);
  await giulia.reels.manageFlashReelLifecycle({ flashReelId, action: 'restore' });
  expect(await hasReels()).toBe(true);
  // The delete reaches the server and only its reply is lost, so the call below must not fail
  // although the Reel is already gone.
  loseReply(giulia.reelService, 'manageFlashReelLifecycle');
  // Sent once more by itself.
  await giulia.reels.manageFlashReelLifecycle({ flashReelId, action: 'delete' });
  runTasks();
  expect(countFiles()).toBe(0);
});

it('archives and deletes a Reel also after another device has changed it', async () => {
  const { giulia, author, flashReelId } = await openReel();
  const other = await author('giulia');
  await other.reelIds();
  const change = ({ reels }: typeof giulia, action: 'archive' | 'delete') =>
    reels.manageFlashReelLifecycle({ flashReelId, action });
  // Giulia's first device still holds the revision from before this change. Its delete is refused
  // with 409, after which archiving goes through even though the Reel is archived already, and
  // then the delete does too.
  await change(other, 'archive');
  await expect(change(giulia, 'delete')).rejects.toMatchObject({ status: 409 });
  await change(giulia, 'archive');
  await change(giulia, 'delete');
  expect(await author('giulia').then(({ reelIds }) => reelIds())).toEqual([]);
});

it('deletes a Reel also after its archiving was cut off', async () => {
  const { giulia, flashReelId } = await openReel();
  const change = (action: 'archive' | 'delete') =>
    giulia.reels.manageFlashReelLifecycle({ flashReelId, action });
  const { manageFlashReelLifecycle } = giulia.reelService;
  // The archive never reaches the server, so the Reel is still published there. The first delete
  // is refused with 409 and the second, identical call succeeds.
  giulia.reelService.manageFlashReelLifecycle = () => Promise.reject(new Error('cut off'));
  await expect(change('archive')).rejects.toThrow('cut off');
  giulia.reelService.manageFlashReelLifecycle = manageFlashReelLifecycle;
  await expect(change('delete')).rejects.toMatchObject({ status: 409 });
  await change('delete');
});

it('lists the newest comments in their order, and lets only writer and author remove one', async () => {
  const { giulia, luca, marco, flashReelId, comment } = await openReel();
  // Both attempts share this id, so the comment whose reply was lost is found again instead of
  // being written twice. That is why the count is 3 after 'tre', and not 4.
  const clientId = crypto.randomUUID();
  loseReply(luca.reelService, 'createFlashReelComment');
  await expect(comment(luca, 'uno', clientId)).rejects.toThrow('lost');
  const commentId = (await comment(luca, 'uno', clientId)).comment.id;
  await comment(marco, 'due');
  expect(await comment(marco, 'tre')).toMatchObject({ comments_count: 3 });

  // The limit of 2 takes the newest comments, 'due' and 'tre', and the cursor leads back to 'uno'.
  // Within a page the oldest comes first, so the older page goes in front when the two are joined.
  const newest = await marco.reels.listFlashReelComments({ flashReelId, limit: 2 });
  const older = await marco.reels.listFlashReelComments({
    flashReelId,
    cursor: newest.next_cursor,
  });
  expect([...older.comments, ...newest.comments].map(({ content }) => content)).toEqual([
    'uno',
    'due',
    'tre',
  ]);
  // Marco neither wrote 'uno' nor published the Reel. Giulia did publish it, so her delete below
  // succeeds and leaves 2 of the 3 comments.
  await expect(marco.reels.deleteFlashReelComment({ commentId })).rejects.toMatchObject({
    status: 403,
  });
  await giulia.reels.listFlashReelComments({ flashReelId });
  expect(await giulia.reels.deleteFlashReelComment({ commentId })).toMatchObject({
    comments_count: 2,
  });
});

it('counts a confirmed comment as written, also when it cannot be read back', async () => {
  const { luca, comment } = await openReel();
  const id = crypto.randomUUID();
  // The stub confirms an id without storing anything, so reading the comment back can't work. The
  // result has to be put together from the text that was sent.
  luca.reelService.createFlashReelComment = async () => ({ id });
  expect(await comment(luca, 'Bravo')).toMatchObject({ comment: { id, content: 'Bravo' } });
});

it('replaces a cover once', async () => {
  const { giulia, flashReelId: id } = await openReel();
  const { reelService, signed } = giulia;
  const request_id = crypto.randomUUID();
  const cover = await reelService.uploadFile({
    ...signed,
    request_id,
    purpose: 'thumbnail',
    file: picture(),
  });
  // Creating the draft gives revision 1 and publishing it gives 2. The first replacement raises it
  // to 3; repeating its command_id returns the stored answer, while a new command that still
  // expects 2 is refused.
  const replace = (command_id: string) =>
    reelService.replaceThumbnail({
      ...signed,
      id,
      command_id,
      expected_revision: 2,
      thumbnail_asset_id: cover.id,
      thumbnail_request_id: request_id,
    });
  const commandId = crypto.randomUUID();
  expect([await replace(commandId), await replace(commandId)]).toMatchObject([
    { already_applied: false },
    { already_applied: true },
  ]);
  await expect(replace(crypto.randomUUID())).rejects.toMatchObject({ status: 409 });
  // The picture now serves as the cover, so its upload can no longer be discarded.
  await expect(reelService.discardMedia({ ...signed, request_id })).rejects.toMatchObject({
    status: 409,
  });
});

it('forgets what an erased person wrote and published', async () => {
  const { giulia, luca, db, comment, runTasks, countFiles } = await openReel();
  // Cutting the link to the account is what marks a person as erased here.
  const erase = ({ party }: typeof luca) =>
    db.run('UPDATE worker SET account_id = NULL WHERE id = ?', party.id);
  await comment(luca, 'Bravo');
  erase(luca);
  // No task has run yet, so the update itself must have removed the comments. Giulia's content and
  // files are looked at only after runTasks.
  expect(db.all('SELECT * FROM ephemeral_comment')).toEqual([]);
  erase(giulia);
  runTasks();
  expect([db.all('SELECT * FROM ephemeral_content'), countFiles()]).toEqual([[], 0]);
});

it('blocks from a comment, which then nobody reads, and from a story', async () => {
  const { giulia, luca, marco, flashReelId, comment } = await openReel();
  const commentId = (await comment(luca, 'Compra qui')).comment.id;
  await giulia.reels.listFlashReelComments({ flashReelId });
  // Blocking Luca by way of his comment also hides the comment from Marco, who has blocked nobody.
  await giulia.reels.blockFlashReelCommentAuthor({ commentId });
  // Only the author could have taken it down, and no longer sees it.
  for (const { reels } of [giulia, marco]) {
    expect((await reels.listFlashReelComments({ flashReelId })).comments).toEqual([]);
  }

  const { id: storyId } = await giulia.creator.publishStory(storyInput());
  await marco.storyIds();
  await marco.stories.blockAuthor({ storyId });
  // Luca is blocked by Giulia and Marco has blocked her, so a block hides her content in both
  // directions.
  expect([await luca.reelIds(), await marco.reelIds(), await marco.storyIds()]).toEqual([
    [],
    [],
    [],
  ]);
});
