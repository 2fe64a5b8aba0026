/*
 * Drives the comments of a post through the rendered InlineComments, with a fake post service
 * behind it, and checks a few pure helpers and the draft store directly. A rendering test starts
 * with `open`, which makes a new post, wires the fake service into the workflow and shows the
 * discussion. It then types and presses as a person would, and reads the result from the screen,
 * from the recorded service calls or from the query cache. Passing null to `show` takes the
 * discussion away, and passing `discussion(change)` shows it again or gives it a changed post
 * under the same id. The `post` variable is shared by the whole module, so a test may read it only
 * after its own `open`.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { keptForms } from '#core/data/keptForms.ts';
import { postScopeKey } from '#core/identity/actingScope.ts';
import { mentionGoneText } from '#features/posts/adapter/mentions.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { idOf, samplePost, sampleReplies } from '#features/posts/adapter/replies.fixtures.ts';
import type { PostComment } from '#features/posts/adapter/replies.records.ts';
import { choose, fakePosts, press, showAs } from '#features/posts/card/card.fixtures.tsx';
import { feedQueryKey } from '#features/posts/feed/feedQueries.adapter.ts';
import { ToastHost } from '#ui/overlays/toast.tsx';
import type { PostWorkflow } from '../workflow/postWorkflow.records.ts';
import { commentDraftOf, commentFormKey, writeCommentDraft } from './commentDrafts.controller.ts';
import { commentTree, reactTo } from './comments.records.ts';
import InlineComments from './InlineComments.tsx';

const [sample] = sampleReplies.commentsPage.items;
/**
 * `change` is spread last and can override anything. The null `client_id` keeps a built comment
 * from counting as one that was just sent here.
 */
const comment = (n: number, change: Partial<PostComment> = {}) =>
  ({ ...sample, id: idOf(n), client_id: null, content: `Commento ${n}`, ...change }) as PostComment;
let post = samplePost;
const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;

function open(replies: Parameters<typeof fakePosts>[0], as?: Parameters<typeof showAs>[1]) {
  // Drafts outlive a discussion, so every test has a post of its own.
  post = { ...samplePost, id: crypto.randomUUID() };
  const service = fakePosts<PostService>(replies);
  // The workflow gets the service's own fakes, so whatever is sent through it is recorded on
  // `service`. These two commands are all that useComments takes from a workflow.
  const { createPostComment: createComment, deletePostComment: deleteComment } = service;
  const workflow = { createComment, deleteComment } as unknown as PostWorkflow;
  // The id stays that of the current post, so a changed post still finds the same cached comments
  // and the same draft.
  const discussion = (change = {}) => (
    <InlineComments post={{ ...post, ...change }} {...{ scope, service, workflow }} />
  );
  return { service, discussion, ...showAs(discussion(), as) };
}
/**
 * Looked up anew at each call, because a discussion that was left and shown again has another
 * textarea.
 */
const field = () => screen.getByRole('textbox', { name: 'Scrivi un commento' });
const write = (value: string) => fireEvent.change(field(), { target: { value } });

it('says that it is the mention that is gone, unless the post is', async () => {
  // A mock, so that its answer can change halfway: first the post can still be read, later it is
  // gone too.
  const getComments = vi.fn(async () => ({ items: [], has_more: false }));
  open({ getComments, createPostComment: () => Promise.reject(createBackendError(404)) });
  render(<ToastHost />);
  await screen.findByText('Nessun commento ancora');
  const mentions = [{ context_type: 'worker', alias: 'luca' } as const];
  // Mentions enter a draft when a profile is picked, while typing only filters those already
  // there. Writing to the store spares the test the whole search.
  act(() => writeCommentDraft(postScopeKey(scope, post.id), { text: 'Con @luca', mentions }));
  await press('Invia commento');
  await screen.findByText(mentionGoneText);
  // With the comments answering 404 as well, the post itself counts as gone, and the original
  // error is shown instead of the text about the mention.
  getComments.mockRejectedValue(createBackendError(404));
  await press('Invia commento');
  expect(await screen.findByText('Elemento non trovato')).toBeVisible();
});

it('nests answers, newest first, also when what they answer is not loaded', () => {
  const on = (day: number) => ({ created_date: `2026-03-0${day}T10:00:00Z` });
  // Comments 2 and 3 answer 1, while 4 answers 9, which is not in the list. So 4 becomes a root
  // and, being the newest, comes first; under 1 the order is 3, then 2.
  const tree = commentTree([
    comment(1, on(1)),
    comment(2, { ...on(2), parent_id: idOf(1) }),
    comment(3, { ...on(3), parent_id: idOf(1) }),
    comment(4, { ...on(4), parent_id: idOf(9) }),
  ]);
  const ids = tree.map(({ comment: { id }, replies }) => [id, replies.map((r) => r.comment.id)]);
  expect(ids).toEqual([
    [idOf(4), []],
    [idOf(1), [idOf(3), idOf(2)]],
  ]);
});

it('counts one reaction for each person', () => {
  // One of the two 👍 is the viewer's own. Choosing 🙏 moves it, so 2 becomes 1 and 🙏 starts at 1.
  const one = reactTo({ counts: { '👍': 2 }, viewer_reaction: '👍' }, '🙏');
  expect(one).toEqual({ counts: { '👍': 1, '🙏': 1 }, viewer_reaction: '🙏' });
  // Pressing the reaction one already has takes it back. Its count stays in the record as 0
  // instead of disappearing.
  expect(reactTo(one, '🙏')).toEqual({ counts: { '👍': 1, '🙏': 0 }, viewer_reaction: null });
});

it('sends a comment again under its id, until somebody changes it', async () => {
  // Two sends fail with 503. After that the array is empty, `shift` gives undefined, and the third
  // send succeeds.
  const answers: unknown[] = [createBackendError(503), createBackendError(503)];
  const createPostComment = vi.fn(async () => {
    const answer = answers.shift();
    if (answer) throw answer;
    return sampleReplies.commentWritten;
  });
  const { service, client } = open({
    getComments: { items: [], has_more: false },
    createPostComment,
  });
  const feed = feedQueryKey(scope, 'community');
  // An invalidation marks only queries that exist, so the feed needs an entry in the cache, even
  // an empty one.
  client.setQueryData(feed, { pages: [], pageParams: [] });
  await screen.findByText('Nessun commento ancora');
  write('Bel lavoro ');
  await press('Invia commento');
  // A failed send leaves the draft exactly as typed, with its trailing space, although the content
  // that was sent had been trimmed.
  expect(field()).toHaveValue('Bel lavoro ');
  await press('Invia commento');
  write('Ottimo lavoro');
  await press('Invia commento');
  await waitFor(() => expect(field()).toHaveValue(''));
  // Where live hints are blocked, nothing else brings the new count into the lists.
  expect(client.getQueryState(feed)!.isInvalidated).toBe(true);
  const ids = service.createPostComment.mock.calls.map(([{ client_id }]) => client_id);
  // The first two sends carry the same text and share an id, which lets a repeat be recognised as
  // the same comment. The edit before the third send gives it a new id.
  expect(ids[0]).toBe(ids[1]);
  expect(ids[2]).not.toBe(ids[1]);
  // There is no `parent_id`, since that key is added only when the draft answers a comment.
  expect(service.createPostComment).toHaveBeenLastCalledWith({
    post_id: post.id,
    client_id: ids[2],
    content: 'Ottimo lavoro',
    mentions: [],
    image: null,
    context_type: 'worker',
    context_id: 'g1',
    expected_account_id: 'giulia',
  });
});

it('keeps what was typed when the discussion is left', async () => {
  const { show, discussion } = open({ getComments: { items: [comment(1)], has_more: false } });
  await screen.findByText('Commento 1');
  await press('Rispondi');
  write('Domani');
  // Null unmounts the discussion and with it all component state, so whatever comes back must have
  // come from the draft store.
  show(null);
  show(discussion());
  expect(field()).toHaveValue('Domani');
  expect(field()).toHaveAttribute('placeholder', 'Rispondi a Sara Conti...');
});

it('keeps the photo that the device gives back to a comment that was begun before', () => {
  const image = { file: new Blob(['luce']), request_id: idOf(1) };
  writeCommentDraft('post', { text: 'Ecco', image });
  // The form has to be taken out before `close`, which drops it from the store. What is written
  // next then starts a new draft, as after a reload.
  const left = [[commentFormKey('post'), keptForms.get(commentFormKey('post'))!]] as const;
  keptForms.close(commentFormKey('post'));
  writeCommentDraft('post', { text: 'il tavolo' });
  // Restoring joins both drafts: the older text comes first, the newer follows on its own line,
  // and the image of the older one is kept.
  keptForms.restore(left);
  expect(commentDraftOf('post')).toMatchObject({ text: 'Ecco\nil tavolo', image });
});

it('keeps what is written while an earlier comment is still on its way', async () => {
  // A placeholder until `createPostComment` runs and puts the promise's `resolve` here. Calling
  // `answer` before the comment was sent would do nothing.
  let answer = (_reply: unknown) => {};
  const createPostComment = () => new Promise((resolve) => (answer = resolve));
  const getComments = { items: [], has_more: false };
  const { show, discussion } = open({ getComments, createPostComment });
  write('Ottimo');
  await press('Invia commento');
  show(null);
  show(discussion());
  write('E complimenti anche a Luca');
  answer(sampleReplies.commentWritten);
  // Lets the pending promises settle. The next check is that nothing was cleared, and `waitFor`
  // would pass at once, before the answer had any effect.
  await act(async () => {});
  expect(field()).toHaveValue('E complimenti anche a Luca');
});

it('answers another comment while one is on its way, without repeating its words', async () => {
  let answer = (_reply: unknown) => {};
  open({
    getComments: { items: [comment(1)], has_more: false },
    createPostComment: () => new Promise((resolve) => (answer = resolve)),
  });
  await screen.findByText('Commento 1');
  write('Ottimo');
  await press('Invia commento');
  await press('Rispondi');
  answer(sampleReplies.commentWritten);
  // The words that were sent are cleared from the draft, but the reply chosen in the meantime
  // stays.
  await waitFor(() => expect(field()).toHaveValue(''));
  expect(field()).toHaveAttribute('placeholder', 'Rispondi a Sara Conti...');
});

it('writes an answer to a comment that was deleted meanwhile as one of its own', async () => {
  const items = [comment(1)];
  const { service } = open({
    // Copied, because `items` is emptied below and a page already in the cache must not change
    // along with it.
    getComments: () => ({ items: [...items], has_more: false }),
    createPostComment: ({ parent_id }: { parent_id?: string }) => {
      // Plays the deletion: from now on each read finds no comments. The first send still names
      // its parent and gets a 404.
      items.length = 0;
      if (parent_id) throw createBackendError(404);
      return sampleReplies.commentWritten;
    },
  });
  await press('Rispondi');
  write('A che ora?');
  await press('Invia commento');
  // Once the comments are read again without the parent, the draft stops being an answer. The
  // second press therefore sends no `parent_id` and succeeds.
  await waitFor(() => expect(screen.queryByText(/^Rispondi a/)).toBeNull());
  await press('Invia commento');
  await waitFor(() => expect(field()).toHaveValue(''));
  expect(service.createPostComment).toHaveBeenCalledTimes(2);
});

it('still answers a comment that the list of a long discussion no longer reaches', async () => {
  // Each read takes the next comment. With `limited` set, a comment that is absent from the list
  // may merely lie beyond its reach, so its absence does not prove a deletion.
  const pages = [comment(1), comment(2, { content: 'Più recente' })];
  const getComments = () => ({ items: [pages.shift()], has_more: false, limited: true });
  const { show, discussion } = open({ getComments });
  await press('Rispondi');
  // These pages carry no count of their own, so the new count on the post differs from what was
  // read and causes the second read.
  show(discussion({ comments_count: 101 }));
  await screen.findByText('Più recente');
  expect(screen.getByText(/^Rispondi a/)).toBeVisible();
});

it('gives a reaction whose reply was lost once more before anybody hears of it', async () => {
  const toggleCommentReaction = vi.fn(async (_command: object) => sampleReplies.doneReply);
  toggleCommentReaction.mockRejectedValueOnce(createBackendError(503));
  const getComments = { items: [comment(1)], has_more: false };
  const { show } = open({ getComments, toggleCommentReaction });
  await press('Reagisci');
  await press('🙏');
  // Whoever leaves does not wait for further presses.
  show(null);
  // Leaving flushes the queue, so the first call does not wait for the usual delay. The second is
  // the repeat after the 503, and no error is reported between them.
  await waitFor(() => expect(toggleCommentReaction).toHaveBeenCalledTimes(2));
  const [first, second] = toggleCommentReaction.mock.calls;
  expect(second).toEqual(first);
});

it('offers a role that only reads nothing but the report', async () => {
  const reactions = { counts: { '👍': 2 }, viewer_reaction: null };
  const items = [comment(1, { can_delete: false, reactions })];
  open({ getComments: { items, has_more: false } }, { type: 'company', role: 'viewer' });
  expect(await screen.findByRole('button', { name: '👍 2' })).toBeDisabled();
  for (const name of ['Rispondi', 'Reagisci', 'Invia commento']) {
    // Checked only after the comment has appeared, since before that the buttons would be absent
    // for any role.
    expect(screen.queryByRole('button', { name })).toBeNull();
  }
  await press('Opzioni commento');
  await screen.findByRole('menuitem', { name: 'Segnala commento' });
});

it('reads on, says what failed, and reads again when somebody else wrote', async () => {
  // Each read takes the next entry. The second page repeats the cursor that led to it, which
  // counts as a failed read, so its comment is not shown and a retry is offered.
  const pages: object[] = [
    { items: [comment(1)], has_more: true, next_cursor: { id: 1 } },
    // Leads to itself.
    { items: [comment(2)], has_more: true, next_cursor: { id: 1 } },
    { items: [comment(3), comment(1)], has_more: false, comments_count: 3 },
  ];
  const { show, discussion, service } = open({ getComments: () => pages.shift() });
  await screen.findByText('Commento 1');
  await press('Carica altri commenti');
  await screen.findByRole('button', { name: 'Riprova caricamento' });
  expect(screen.queryByText('Commento 2')).toBeNull();
  show(discussion({ comments_count: 2 }));
  await screen.findByText('Commento 3');
  // The post hears later of what was read already.
  show(discussion({ comments_count: 3 }));
  // Gives the comparison of counts time to finish. The last page already said 3, so a fourth read
  // would be wrong.
  await act(async () => {});
  expect(service.getComments).toHaveBeenCalledTimes(3);
});

it('deletes an own comment after asking, and waits for no further read to show it', async () => {
  const items = [comment(1, { can_delete: false }), comment(2)];
  let isDeleted = false;
  const { service } = open({
    // After the deletion a read never ends. The comment can then vanish only because it is taken
    // out of the cached list directly.
    getComments: () => (isDeleted ? new Promise(() => {}) : { items, has_more: false }),
    deletePostComment: () => {
      isDeleted = true;
      return sampleReplies.doneReply;
    },
  });
  await screen.findByText('Commento 2');
  // The second button belongs to the comment that may be deleted.
  await userEvent.click(screen.getAllByRole('button', { name: 'Opzioni commento' })[1]!);
  await choose('Elimina');
  expect(service.deletePostComment).not.toHaveBeenCalled();
  await press('Sì');
  await waitFor(() => expect(screen.queryByText('Commento 2')).toBeNull());
});
