/*
 * Drives the comment sheet of a profile through its visible texts and buttons, with a mocked
 * backend behind it. Each test opens the sheet through one helper that renders it over two sample
 * comments and hands back the mocks, then makes a command fail in one way and looks at what the
 * visitor can still do. The cases differ in the status of the failure: an unclear end keeps the
 * same command for a repeat, a changed context asks for a fresh read, and a plain refusal leaves
 * the draft open to editing.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { refusedImageText } from '#features/composer/comments/comments.records.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { idOf, samplePost, sampleReplies } from '#features/posts/adapter/replies.fixtures.ts';
import { choose, fakePosts, press, showAs } from '#features/posts/card/card.fixtures.tsx';
import ProfileCommentSheet from './ProfileCommentSheet.tsx';
import type { ProfilePost } from './profilePost.records.ts';

const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
const [sample] = sampleReplies.commentsPage.items;
const field = () => screen.getByRole('textbox', { name: 'Testo del commento' });
const write = (value: string) => fireEvent.change(field(), { target: { value } });

async function openComments() {
  // Only this comment can be deleted, so a deletion in these tests can concern no other id.
  const own = { ...sample, client_id: null, id: idOf(1), parent_id: null, can_delete: true };
  // Its parent is in the same page, which makes its note the plain "Risposta a un commento" that
  // the helper waits for below.
  const answer = { ...own, id: idOf(2), parent_id: idOf(1), can_delete: false };
  const getComments = vi.fn(async () => ({ items: [answer, own], has_more: false }));
  const workflow = { createComment: vi.fn(), deleteComment: vi.fn() };
  const visit = {
    service: fakePosts<PostService>({ getComments }),
    workflow,
    refresh: vi.fn(),
    readCommentImageUrl: vi.fn(),
  };
  // Drafts are stored by scope and post id, so a new id gives every test an empty draft of its
  // own.
  const post = { ...samplePost, id: crypto.randomUUID() } as unknown as ProfilePost;
  const props = { post, visit, scope, canWrite: true, interactive: true, onClose: vi.fn() };
  const sheet = (open = true) => <ProfileCommentSheet {...props} open={open} />;
  const { show } = showAs(sheet());
  await screen.findByText('Risposta a un commento');
  return {
    ...workflow,
    visit,
    getComments,
    // Closes the sheet and opens it again with the same props, so that what a command left behind
    // has to outlast the closing.
    reopen: () => [false, true].map((is) => show(sheet(is))),
  };
}

it('holds an unconfirmed comment through a closed sheet, and allows nothing else meanwhile', async () => {
  const { createComment, reopen } = await openComments();
  // A 503 leaves open whether the comment was written. The sheet therefore holds the command
  // instead of calling it refused.
  createComment.mockRejectedValueOnce(createBackendError(503));
  createComment.mockResolvedValue({ success: true, comment_id: idOf(3) });
  write('Bello');
  await press('Invia commento');
  await screen.findByText('Invio non confermato. Riprova lo stesso commento.');
  reopen();
  expect(field()).toHaveAttribute('readonly');
  expect(screen.getAllByRole('button', { name: 'Rispondi' })[0]).toBeDisabled();
  await press('Riprova invio');
  await waitFor(() => expect(field()).toHaveValue(''));
  // The repeat must carry the very same argument, its id included, or the backend could take it
  // for a second comment.
  const [[first], [second]] = createComment.mock.calls as [[object], [object]];
  expect(second).toEqual(first);
});

it('keeps a comment that was not sent offline, and sends it when the network is back', async () => {
  const { createComment } = await openComments();
  createComment.mockResolvedValue({ success: true, comment_id: idOf(3) });
  // Replaces only the getter. The browser's event has to be fired by hand further down, because a
  // changed getter notifies nobody.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  write('Bello');
  await press('Invia commento');
  await screen.findByText(/^Sei offline/);
  expect(field()).toHaveValue('Bello');
  // The field must still take changes after the offline attempt: nothing was sent, so no command
  // is held.
  write('Bellissimo');
  network.mockRestore();
  fireEvent(window, new Event('online'));
  await waitFor(() => expect(screen.queryByText(/^Sei offline/)).toBeNull());
  await press('Invia commento');
  await waitFor(() => expect(field()).toHaveValue(''));
  // Exactly one call shows that the offline attempt never reached the backend, and the content is
  // the later text rather than the first.
  expect(createComment).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ content: 'Bellissimo' }),
  );
});

it('says that it is the image that was refused', async () => {
  const { createComment } = await openComments();
  // 415 is not among the statuses that mean a changed context, so no reload is offered and the
  // draft stays editable.
  createComment.mockRejectedValue(createBackendError(415));
  vi.spyOn(URL, 'createObjectURL').mockReturnValue('blob:nota');
  const file = new File(['testo'], 'nota.jpg', { type: 'image/jpeg' });
  fireEvent.change(document.querySelector('input[type=file]')!, { target: { files: [file] } });
  await press('Invia commento');
  await screen.findByText(refusedImageText);
  expect(field()).not.toHaveAttribute('readonly');
});

it('shows what others wrote since it was last open', async () => {
  const { getComments, reopen } = await openComments();
  expect(getComments).toHaveBeenCalledOnce();
  reopen();
  // The second read comes from opening alone, since nothing tells a profile about new comments.
  await waitFor(() => expect(getComments).toHaveBeenCalledTimes(2));
});

it.each([409, 403])(
  'reads everything again after a %i, and sends the text as a new comment',
  async (status) => {
    const { createComment, visit, getComments } = await openComments();
    createComment.mockRejectedValueOnce(createBackendError(status));
    write('Bello');
    await press('Invia commento');
    // Drops the calls made while opening but keeps the mocked reply, so the check below sees only
    // reads caused by the reload.
    getComments.mockClear();
    await press('Ricarica commenti');
    expect(visit.refresh).toHaveBeenCalledOnce();
    expect(getComments).toHaveBeenCalled();
    await waitFor(() => expect(field()).not.toHaveAttribute('readonly'));
    await press('Invia commento');
    const [[first], [second]] = createComment.mock.calls as [[object], [object]];
    expect(second).toMatchObject({ content: 'Bello' });
    // The text stays but the reload resets the stored draft, so the second command has a new id
    // and differs from the first.
    expect(second).not.toEqual(first);
  },
);

it('deletes an own comment, and sends the same deletion again', async () => {
  const { deleteComment } = await openComments();
  deleteComment.mockRejectedValueOnce(createBackendError(503));
  await press('Opzioni commento');
  await choose('Elimina');
  await press('Sì');
  await press('Riprova eliminazione');
  expect(deleteComment).toHaveBeenCalledTimes(2);
  expect(deleteComment).toHaveBeenLastCalledWith(expect.objectContaining({ comment_id: idOf(1) }));
});
