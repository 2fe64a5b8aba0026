/*
 * Runs the story features from the client's side: who sees a story and for how long, what its
 * author learns about viewers, and how drafts, likes and publications recover from lost replies.
 * Each test opens its own world of authors from the fixtures and moves its clock or runs its tasks
 * by hand. Clients have to list stories before they act on them, so several calls to storyIds are
 * there for that effect and not for their result.
 */
import { expect, it } from 'vitest';
import { day } from '../../core/clock.ts';
import { block } from '../../domain/network.ts';
import { loseReply, openAuthors, storyInput } from './authors.fixtures.ts';

/**
 * Compares the status alone, so a test doesn't depend on the wording of an error.
 */
const refused = (status: number) => expect.objectContaining({ status });

it('shows a story to connections, tells its author who watched, and ends it after a day', async () => {
  const { giulia, marco, luca, clock, runTasks, countFiles, author } = await openAuthors();
  const { id: storyId, media_ids } = await giulia.creator.publishStory(storyInput());
  expect([await marco.storyIds(), await luca.storyIds()]).toEqual([[storyId], []]);
  const address = ({ viewing, storyService, account }: typeof marco) =>
    storyService.getMediaUrl({
      ...viewing,
      id: media_ids![0]!,
      content_id: storyId,
      expected_account_id: account.id,
    });
  // Marco is a connection and gets an address for the picture. Luca can't see the story, and
  // knowing both ids doesn't help him: he gets a 404, as if it weren't there.
  await address(marco);
  await expect(address(luca)).rejects.toEqual(refused(404));

  await marco.stories.registerView({ storyId });
  // Watching twice counts once, which the views_count of 1 below confirms.
  await marco.stories.registerView({ storyId });
  expect(await marco.stories.toggleLike({ storyId })).toEqual({
    liked: true,
    likes_count: 1,
    views_count: 1,
  });
  await expect(marco.stories.getInsights({ storyId })).rejects.toEqual(refused(403));
  await expect(marco.stories.delete({ storyId })).rejects.toEqual(refused(403));
  // Giulia never registered a view, yet her own story counts as seen for her, and the insights
  // below list Marco alone.
  expect((await giulia.stories.getVisibleStories()).stories).toMatchObject([
    { viewer_has_seen: true, can_edit: true },
  ]);
  expect(await giulia.stories.getInsights({ storyId })).toMatchObject({
    counts: { views: 1, likes: 1 },
    views: [{ display_name: 'Marco Bellandi' }],
  });

  // A story with the usual lifetime ends 24 hours after its publication, so a whole day is just
  // enough. Its file goes when the tasks run.
  clock.advance(day);
  expect(await (await author('marco')).storyIds()).toEqual([]);
  runTasks();
  expect(countFiles()).toBe(0);
});

it('keeps a highlight, and pages through what is visible', async () => {
  const { giulia, clock, author } = await openAuthors();
  const { id } = await giulia.creator.publishStory({ ...storyInput(), lifetime: 'highlight' });
  await giulia.creator.publishStory(storyInput());
  // The newest story comes first, so the page of one holds the ordinary story and the next page
  // the highlight. A next_cursor of null says that nothing follows.
  const first = await giulia.stories.getVisibleStories({ limit: 1 });
  const second = await giulia.stories.getVisibleStories({ limit: 1, cursor: first.next_cursor });
  expect(second).toMatchObject({ next_cursor: null, stories: [{ id }] });
  // A cursor that lacks its first character must be refused, not read as a request for the first
  // page.
  const cut = giulia.stories.getVisibleStories({ cursor: first.next_cursor!.slice(1) });
  await expect(cut).rejects.toMatchObject({ status: 400 });
  clock.advance(2 * day);
  const marco = await author('marco');
  // Two days later the ordinary story has expired. The highlight has no expiry, but appears only
  // when highlights are asked for.
  expect([await marco.storyIds(), await marco.storyIds({ include_highlights: true })]).toEqual([
    [],
    [id],
  ]);
});

it('hides a story from another audience, after "not interested" and behind a block', async () => {
  const { giulia, marco, command } = await openAuthors();
  // Marco follows Giulia but isn't a recruiter to her, so of the two stories he sees only the
  // second one.
  await giulia.creator.publishStory({
    ...storyInput(),
    visibility: { followers: false, recruiters: true },
  });
  const { id: storyId } = await giulia.creator.publishStory(storyInput());
  expect(await marco.storyIds()).toEqual([storyId]);
  await marco.stories.registerView({ storyId });
  await giulia.storyIds();
  expect(await giulia.stories.getInsights({ storyId })).toMatchObject({ counts: { views: 1 } });
  await marco.stories.report({ storyId, reason: 'generic' });
  // A second report is accepted without a reason and changes nothing; the reply just says that
  // there was one before.
  expect(await marco.stories.report({ storyId })).toMatchObject({ already_reported: true });
  await marco.stories.markNotInterested({ storyId });
  expect(await marco.storyIds()).toEqual([]);
  // The block reaches backwards too: the story is gone for Marco, and the view that Giulia could
  // see a moment ago drops out of her count and list.
  command((tools) => block(tools, giulia.party, marco.party));
  await expect(marco.stories.toggleLike({ storyId })).rejects.toEqual(refused(404));
  expect(await giulia.stories.getInsights({ storyId })).toMatchObject({
    ...{ counts: { views: 0 }, views: [] },
  });
});

it('publishes once after a lost reply, and takes no other text until then', async () => {
  const { giulia, countFiles } = await openAuthors();
  const input = storyInput();
  loseReply(giulia.storyService, 'publish');
  // After a lost reply the client can't know whether the story is out. It therefore refuses a
  // changed caption until the same input has been sent again and the outcome is settled.
  await expect(giulia.creator.publishStory(input)).rejects.toEqual(refused(503));
  await expect(giulia.creator.publishStory({ ...input, caption: 'Altro' })).rejects.toThrow(
    'Controlla il tentativo prima di modificarlo.',
  );
  const { id } = await giulia.creator.publishStory(input);
  expect([await giulia.storyIds(), countFiles()]).toEqual([[id], 1]);
});

it('sends a picture again that waited too long for its draft', async () => {
  const { giulia, db, runTasks } = await openAuthors();
  const input = storyInput();
  const { saveDraft } = giulia.storyService;
  giulia.storyService.saveDraft = () => Promise.reject(new Error('cut off'));
  await expect(giulia.creator.saveStoryDraft(input)).rejects.toThrow('cut off');
  giulia.storyService.saveDraft = saveDraft;
  // Makes the picture look long abandoned, so that runTasks removes it. The next attempt still
  // names the old file and fails with 400; the one after that uploads it again.
  db.run("UPDATE media_asset SET created_at = '2020-01-01T00:00:00.000Z'");
  runTasks();
  await expect(giulia.creator.publishStory(input)).rejects.toEqual(refused(400));
  const { id } = await giulia.creator.publishStory(input);
  expect(await giulia.storyIds()).toEqual([id]);
});

it('keeps a publication that did arrive through a later save of its draft', async () => {
  const { giulia } = await openAuthors();
  const story = storyInput();
  const input = { ...story, native_draft: await giulia.creator.saveStoryDraft(story) };
  loseReply(giulia.storyService, 'publish');
  await expect(giulia.creator.publishStory(input)).rejects.toEqual(refused(503));
  // The publication did arrive, so this save finds no draft any more. It has to report the
  // published state instead of turning the story back, and publishing once more must lead to the
  // same single story.
  const saved = await giulia.creator.saveStoryDraft(story, input.native_draft);
  expect(saved.state).toBe('published');
  const { id } = await giulia.creator.publishStory({ ...story, native_draft: saved });
  expect(await giulia.storyIds()).toEqual([id]);
});

it('takes a correction after a refused publication', async () => {
  const { giulia } = await openAuthors();
  const { publish } = giulia.storyService;
  const input = storyInput();
  // A 400 is a clear refusal, unlike a lost reply: nothing was published, so the client may accept
  // another caption straight away.
  giulia.storyService.publish = () =>
    Promise.reject(Object.assign(new Error('no'), { status: 400 }));
  await expect(giulia.creator.publishStory(input)).rejects.toThrow('no');
  giulia.storyService.publish = publish;
  await giulia.creator.publishStory({ ...input, caption: 'Corretto' });
  expect((await giulia.stories.getVisibleStories()).stories).toMatchObject([
    { caption: 'Corretto' },
  ]);
  expect(await giulia.creator.listStoryDrafts()).toEqual([]);
  expect(giulia.creator.getResumeStatus().idle).toBe(true);
});

it('shows a draft to its author only, and publishes its file also after the draft was deleted', async () => {
  const { giulia, marco } = await openAuthors();
  const input = storyInput();
  await giulia.creator.saveStoryDraft(input);
  // Saving the same input again changes the existing draft, which is why the list below has one
  // entry with the new caption.
  const draft = await giulia.creator.saveStoryDraft({ ...input, caption: 'Di nuovo' });
  expect(await giulia.creator.listStoryDrafts()).toMatchObject([
    { id: draft.id, caption: 'Di nuovo' },
  ]);
  expect(await marco.creator.listStoryDrafts()).toEqual([]);
  // Knowing the ids of Giulia's files doesn't let Marco build a draft from them.
  const stolen = marco.creator.saveStoryDraft({ media_ids: draft.media_ids });
  await expect(stolen).rejects.toEqual(refused(400));
  expect(await giulia.creator.resolveDraftMedia(draft)).toMatchObject({ mediaType: 'image' });
  await giulia.creator.deleteStoryDraft(draft.id);
  // The input remembers an upload whose draft has been deleted, and publishing it must work all
  // the same.
  const { id } = await giulia.creator.publishStory(input);
  expect(await marco.storyIds()).toEqual([id]);
});

it('settles likes from two tabs, and one whose reply was lost', async () => {
  const { giulia, marco, author } = await openAuthors();
  const { id: storyId } = await giulia.creator.publishStory(storyInput());
  const otherTab = await author('marco');
  // Marco's client hasn't listed the story yet, so it doesn't know which state a toggle would
  // start from and asks for a refresh.
  await expect(marco.stories.toggleLike({ storyId })).rejects.toThrow('Aggiorna i contenuti');
  await Promise.all([marco.storyIds(), otherTab.storyIds()]);
  const like = (tab: typeof marco) => tab.stories.toggleLike({ storyId });
  // Both tabs saw the story without a like and both want one. The second request finds the mark
  // already active and is answered without a change, so the count stays at 1.
  expect(await Promise.all([like(marco), like(otherTab)])).toMatchObject([
    { likes_count: 1 },
    { likes_count: 1 },
  ]);

  // This press takes the like back on the server, but the tab hears nothing of it. After a new
  // listing the next press sets the like again.
  loseReply(marco.storyService, 'toggleLike');
  await expect(like(marco)).rejects.toEqual(refused(503));
  await marco.storyIds();
  expect(await like(marco)).toMatchObject({ liked: true });
  // The other tab still expects revision 1, while unlike and like have brought the mark to 3. The
  // refusal teaches it the current state, so the same press then works.
  await expect(like(otherTab)).rejects.toEqual(refused(409));
  expect(await like(otherTab)).toMatchObject({ liked: false, likes_count: 0 });
  // This tab has learnt of a like that its heart doesn't show yet: a press must not take it back.
  await like(otherTab);
  expect(await otherTab.stories.toggleLike({ storyId, liked: true })).toMatchObject({
    liked: true,
    likes_count: 1,
  });
});

it('lets a company’s onlooker watch, but neither publish nor see drafts', async () => {
  const { author, db } = await openAuthors();
  const company = await author('giulia', 'ferrerolegno');
  await company.creator.saveStoryDraft(storyInput());
  const { id } = await company.creator.publishStory(storyInput());
  // The role changes only after a draft and a story exist. The viewer still sees the story, but
  // the list of drafts is empty although one is stored, and publishing or deleting gives 403.
  db.run("UPDATE company_member SET role = 'viewer' WHERE company_id = ?", company.party.id);
  expect([await company.storyIds(), await company.creator.listStoryDrafts()]).toEqual([[id], []]);
  await expect(company.creator.publishStory(storyInput())).rejects.toEqual(refused(403));
  await expect(company.stories.delete({ storyId: id })).rejects.toEqual(refused(403));
});
