/*
 * Runs the comment thread against a fake service and the real store of kept drafts. The cases
 * follow text through lost replies, failed reads, a closed sheet and a restart, checking that it
 * is neither lost nor sent twice. Others cover overlapping removals and the actions offered on a
 * comment. Kept forms are cleared before each test, since drafts would otherwise leak from one to
 * the next.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { forgetKeptForms, keptForms } from '#core/data/keptForms.ts';
import { toFlashReelComment } from '../adapter/content.records.ts';
import {
  commentDraftOf,
  writeCommentDraft,
} from '#features/composer/comments/commentDrafts.controller.ts';
import type { ReelUiService } from '../adapter/uiServices.controller.ts';
import { createCommentThread, reelCommentPermissions } from './commentThread.controller.ts';

/**
 * The number sets the id, the text and the day, so c1, c2, c3 is also the order by date. It has to
 * stay a single digit for the date to parse.
 */
const comment = (n: number, by: string, more = {}) =>
  toFlashReelComment({
    id: `c${n}`,
    content_id: 'reel',
    revision: 1,
    text: `text ${n}`,
    created_at: `2026-01-0${n}T10:00:00Z`,
    context_type: 'worker',
    context_id: by,
    ...more,
  });
const saved = [comment(1, 'ada'), comment(2, 'bo'), comment(3, 'ada')];
const fail = () => vi.fn().mockRejectedValue(new Error('offline'));

const draftKey = 'reel';
const typed = () => commentDraftOf(draftKey).text;
const type = (text: string) => writeCommentDraft(draftKey, { text });

beforeEach(forgetKeptForms);

/**
 * Writes fail unless a test says otherwise. The default null cursor makes the page the whole list,
 * so loading sets the count from its rows; a cursor leaves the count as given.
 */
function backend(next_cursor: string | null = null) {
  const service = {
    listFlashReelComments: vi.fn().mockResolvedValue({ comments: saved, next_cursor }),
    createFlashReelComment: fail(),
    deleteFlashReelComment: fail(),
    blockFlashReelCommentAuthor: fail(),
  };
  async function open(count = 3) {
    const counts: number[] = [];
    const thread = createCommentThread({
      service: service as unknown as ReelUiService,
      reelId: 'reel',
      draftKey,
      count,
      writer: { context_type: 'worker', context_id: 'me' },
      onCountChange: (next) => counts.push(next),
      onBlocked() {},
      tell() {},
    });
    await thread.load();
    return { thread, counts, ids: () => thread.getSnapshot().comments.map(({ id }) => id) };
  }
  return { service, open };
}

it('gives back a comment that failed, also at the next opening, and sends it with the same id', async () => {
  const { service, open } = backend();
  const { thread, counts, ids } = await open();
  type('Bravo');
  await thread.send();
  // The counts are 3 from loading, 4 with the pending row and 3 again once the page shows that it
  // did not arrive.
  expect([typed(), ids().length, counts]).toEqual(['Bravo', 3, [3, 4, 3]]);

  thread.dispose();
  const later = await open();
  service.createFlashReelComment.mockResolvedValue({
    comment: comment(4, 'me'),
    comments_count: 9,
  });
  await later.thread.send();
  const [first, second] = service.createFlashReelComment.mock.calls;
  // Equal arguments include the client id, by which the retry can be recognised as the same
  // comment.
  expect(second).toEqual(first);
  expect([later.ids().at(-1), later.counts.at(-1), typed()]).toEqual(['c4', 9, '']);
});

it('keeps saying that no comments came while it asks again', async () => {
  const { service, open } = backend();
  // Rejects only the first read, so the second load shows the step from failed to ready.
  service.listFlashReelComments.mockRejectedValueOnce(new Error('500'));
  const { thread } = await open();
  const again = thread.load();
  expect(thread.getSnapshot()).toMatchObject({ phase: 'failed', reading: true });
  await again;
  expect(thread.getSnapshot()).toMatchObject({ phase: 'ready', reading: false });
});

it('asks whether a comment arrived before it gives the words back, and before they go out with others', async () => {
  const { service, open } = backend();
  const { thread, ids } = await open();
  // Makes the page hold a comment with the client id of the last attempt, as if the service had
  // saved it without its reply getting through.
  const arrive = (n: number) => {
    const { clientId } = service.createFlashReelComment.mock.lastCall![0];
    const comments = [...saved, comment(n, 'me', { request_id: clientId })];
    service.listFlashReelComments.mockResolvedValue({ comments, next_cursor: null });
  };
  // Saves and then throws, so the read that follows the failure finds c4 and the words are not
  // given back.
  service.createFlashReelComment.mockImplementationOnce(async () => {
    arrive(4);
    throw new Error('lost');
  });
  type('Bravo');
  await thread.send();
  expect([typed(), ids()]).toEqual(['', ['c1', 'c2', 'c3', 'c4']]);

  type('Ancora');
  // With nothing in doubt, send reaches the service before it first waits. The text typed next is
  // therefore a new draft, and "Ancora" is put back in front of it when neither the reply nor the
  // page comes.
  const sending = thread.send();
  type('Che pialla usi?');
  service.listFlashReelComments.mockRejectedValue(new Error('offline'));
  await sending;
  expect(typed()).toBe('Ancora\nChe pialla usi?');
  await thread.send();
  // Still two: the read that should settle the doubt fails, so the third send stops before
  // creating anything.
  expect(service.createFlashReelComment).toHaveBeenCalledTimes(2);
  arrive(5);
  await thread.send();
  // Once "Ancora" is found as c5, its words leave the draft and only the rest is sent.
  expect(service.createFlashReelComment.mock.lastCall![0].content).toBe('Che pialla usi?');
  expect(ids()).toContain('c5');
});

it('shows a comment that had arrived after all, also where its words alone were left to be sent', async () => {
  const { service, open } = backend();
  const { thread, counts, ids } = await open();
  type('Bravo');
  // Loading is already over, so this rejection meets the read after the failed send and leaves
  // that comment in doubt.
  service.listFlashReelComments.mockRejectedValueOnce(new Error('offline'));
  const sending = thread.send();
  type('Che pialla usi?');
  await sending;
  const { clientId: request_id } = service.createFlashReelComment.mock.lastCall![0];
  const comments = [...saved, comment(4, 'me', { request_id })];
  service.listFlashReelComments.mockResolvedValue({ comments, next_cursor: null });
  type('Bravo');
  await thread.send();
  // The read finds "Bravo" as c4 and empties the draft, so there is nothing left for a second
  // call. The page is complete, which gives the count of 4.
  expect(service.createFlashReelComment).toHaveBeenCalledOnce();
  expect([typed(), ids().at(-1), counts.at(-1)]).toEqual(['', 'c4', 4]);
});

it('gives back a comment that fails after its sheet was closed, before what was written since', async () => {
  const { open } = backend();
  const { thread } = await open();
  type('Bravo');
  const sending = thread.send();
  type('Che pialla usi?');
  thread.dispose();
  await sending;
  expect(typed()).toBe('Bravo\nChe pialla usi?');
});

it('finds again a comment whose answer the application did not live to hear, but none after a sign-out', async () => {
  const { service, open } = backend();
  const answer = Promise.withResolvers<never>();
  service.createFlashReelComment.mockReturnValueOnce(answer.promise);
  const { thread } = await open();
  type('Bravo');
  const sending = thread.send();
  // Available without waiting, because send calls the service in its synchronous part. The answer
  // is held open so that the store can be copied in mid-send.
  const { clientId } = service.createFlashReelComment.mock.lastCall![0];
  // The next page knows nothing of what this one is doing.
  const kept = JSON.stringify(keptForms.entries()).replaceAll(clientId, crypto.randomUUID());
  // Stands for the sign-out. The failure that arrives afterwards must not write the words back
  // into the emptied store.
  forgetKeptForms();
  answer.reject(new Error('offline'));
  await sending;
  expect(keptForms.entries()).toEqual([]);

  // Restores the copy as a restart would. Loading finds no saved comment for it, so the words
  // return to the draft.
  keptForms.restore(JSON.parse(kept));
  await open();
  expect(typed()).toBe('Bravo');
});

it('undoes a failed block in place, and leaves a deletion beside it alone', async () => {
  const { service, open } = backend('more');
  service.deleteFlashReelComment.mockResolvedValue({});
  const { thread, counts, ids } = await open(70);
  // Blocking ada takes c1 and c3 and hiding takes c2, so the list is empty while both commands
  // run.
  const both = Promise.all([thread.block(saved[0]!), thread.remove(saved[1]!, 'hide')]);
  expect(ids()).toEqual([]);
  await both;
  // 70 - 2 - 1 = 67, then the failed block gives its 2 back. The cursor matters here: without it
  // loading would have set the count to 3.
  expect([ids(), counts.at(-1)]).toEqual([['c1', 'c3'], 69]);
});

it('leaves out a comment that its writer had deleted before it was hidden', async () => {
  const { service, open } = backend();
  // The deletion answers 404 while the list can still be read, so the comment counts as gone.
  service.deleteFlashReelComment.mockRejectedValue(createBackendError(404));
  const { thread, counts, ids } = await open();
  await thread.remove(saved[1]!, 'hide');
  expect([ids(), counts.at(-1)]).toEqual([['c1', 'c3'], 2]);
  // Whoever no longer finds the Reel has deleted nothing: others still read the comment.
  service.listFlashReelComments.mockRejectedValue(createBackendError(404));
  // Now the list answers 404 too. The deletion counts as failed, and c3 returns with the count
  // going from 1 back to 2.
  await thread.remove(saved[2]!, 'delete');
  expect([ids(), counts.at(-1)]).toEqual([['c1', 'c3'], 2]);
});

it.each([
  ['me', { can_delete: true }, 'delete'],
  ['ada', { can_delete: true }, 'hide report block'],
  ['ada', { can_block: false }, 'report'],
])('offers on a comment of %s with %o: %s', (by, rights, offered) => {
  // The viewer is worker:me, so the first case is an own comment and the others are not. In the
  // last one, reporting is offered though its flag was left out, and hiding is not because
  // can_delete was.
  const may = Object.entries(reelCommentPermissions(comment(1, by, rights), 'worker:me'));
  expect(may.flatMap(([action, is]) => (is ? action : [])).join(' ')).toBe(offered);
});
