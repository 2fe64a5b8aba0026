/*
 * Tries the repost button and the frame around a reposted original. A press on the button reads
 * the state first, and the cases set what that read and the write that may follow reply, then
 * check label, count and the commands sent. Since a repost is a post of its own, the cases insist
 * on no needless write and on a mere read after an unclear outcome. The last two press inside the
 * frame and count how often the original opens.
 */
import { act, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { ConfirmHost } from '#ui/overlays/Confirm.tsx';
import { ImageViewerDialog } from '#ui/overlays/ImageViewer.tsx';
import { ToastHost } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { idOf, samplePost, sampleReplies } from '../adapter/replies.fixtures.ts';
import { fakePosts, hidePage, press, showAs } from '../card/card.fixtures.tsx';
import { RepostButton } from './RepostButton.tsx';
import { RepostFrame } from './RepostFrame.tsx';

/**
 * The two states fit together: 8 reposts with the person's own, 7 without it. A case picks one for
 * the read and one for the reply to the write.
 */
const on = { ...sampleReplies.repostState, reposts_count: 8 };
const off = { ...on, reposted: false, repost: null, reposts_count: 7 };

/**
 * `replies` holds a value or a function for each operation of the service, and `post` changes the
 * sample post. With readAs the same button gets the post as if read again, keeping its own state.
 */
function showButton(replies: object, post: Partial<PostRecord> = {}) {
  const service = fakePosts<PostService>(replies);
  const page = (read: Partial<PostRecord>) => (
    <>
      <RepostButton
        post={{ ...samplePost, ...read }}
        currentUser={{ id: 'giulia' }}
        service={service}
      />
      <ToastHost />
      <ConfirmHost />
    </>
  );
  const { client, show } = showAs(page(post));
  const readAs = (read: Partial<PostRecord>) => show(page(read));
  // The wanted state of each command sent, in order; an empty list means that the press only read.
  const writes = () => service.toggleRepost.mock.calls.map(([command]) => command.reposted);
  return { service, client, writes, show, readAs };
}

/**
 * Covers the labels for reposting, removing and checking. It throws if more than one button
 * matches.
 */
const button = () => screen.getByRole('button', { name: /repost|riposta/i });
const stateOf = () => [button().getAttribute('aria-label'), button().textContent];

it('reads how things stand, then reposts the original', async () => {
  // Both replies carry the id of the original, because the button acts on that one and a reply
  // about another post is not accepted.
  const { service, client, writes } = showButton(
    { getRepostState: { ...off, post_id: idOf(99) }, toggleRepost: { ...on, post_id: idOf(99) } },
    { original_post_id: idOf(99) },
  );
  const invalidate = vi.spyOn(client, 'invalidateQueries');
  await press('Riposta');
  await screen.findByText('Post ripostato');
  expect(stateOf()).toEqual(['Rimuovi repost', '8']);
  expect(writes()).toEqual([true]);
  expect(service.toggleRepost.mock.calls[0]![0].post_id).toBe(idOf(99));
  // The feeds have one post more.
  expect(invalidate).toHaveBeenCalled();
});

it('does not take a repost back that another device has made meanwhile', async () => {
  // The post was shown without a repost, so the press wants true. The read already says true, and
  // pressRepost ends as done without a write.
  const { writes } = showButton({ getRepostState: on, toggleRepost: off });
  await press('Riposta');
  await screen.findByText('Post ripostato');
  expect(writes()).toEqual([]);
  expect(stateOf()).toEqual(['Rimuovi repost', '8']);
});

const [comment] = sampleReplies.commentsPage.items;
/**
 * One comment for each author given. With `_author` empty, only author_context_id can tell whose
 * it is; g1 is the context that acts here.
 */
const commentsOf = (...authors: string[]) => ({
  items: authors.map((id) => ({ ...comment, _author: null, author_context_id: id })),
  has_more: false,
});
// The last column tells whether the person is asked first. Comments that cannot be read count as
// somebody else's, since removing the repost would delete them.
it.each<[string, unknown, boolean]>([
  ['nobody wrote under it', commentsOf(), false],
  ['only its author wrote under it', commentsOf('g1'), false],
  ['somebody else wrote under it', commentsOf('g1', 's1'), true],
  ['its comments cannot be read', () => Promise.reject(createBackendError(503)), true],
])('takes a repost back where %s', async (_case, getComments, isAsked) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // `on` serves twice: as the state that is read and as the post shown, so the button starts out
  // offering the removal.
  const { writes } = showButton({ getRepostState: on, toggleRepost: off, getComments }, on);
  await press('Rimuovi repost');
  if (isAsked) {
    await screen.findByText(/i commenti che altri hanno scritto/);
    expect(writes()).toEqual([]);
    // Declining must leave no trace: nothing is written, and the next press asks again.
    await press('Annulla');
    await press('Rimuovi repost');
    await screen.findByRole('alertdialog');
    // This press answers the dialog, whose confirming button bears the same name as the one at the
    // post.
    await press('Rimuovi repost');
  }
  await screen.findByText('Repost rimosso');
  expect(writes()).toEqual([false]);
});

// After each of these the repost may or may not exist. Even a refusal and a well-formed reply with
// the old state count as unclear, because neither confirms what was wanted.
it.each<[string, unknown]>([
  ['a lost reply', () => Promise.reject(new Error('Failed to fetch'))],
  ['a refusal', () => Promise.reject(createBackendError(409))],
  ['a repost without its post', { ...on, repost: null }],
  ['the reply for another post', { ...on, post_id: idOf(98) }],
  ['the state before', off],
])('after %s, the next press only reads', async (_what, toggleRepost) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { writes } = showButton({ getRepostState: off, toggleRepost });
  await press('Riposta');
  await screen.findByText('Esito da verificare. Tocca Repost per aggiornare lo stato.');
  // Neither count is certain now, so a dash stands in place of 7 or 8.
  expect(stateOf()).toEqual(['Verifica esito repost', '—']);
  await press('Verifica esito repost');
  await waitFor(() => expect(stateOf()).toEqual(['Riposta', '7']));
  // Still the one write from before: the press that checks has only read.
  expect(writes()).toHaveLength(1);
  await press('Riposta');
  // Once the state is known again, a press is an ordinary one and may write.
  expect(writes()).toHaveLength(2);
});

it('is not sure of a repost that was on its way when the page was hidden', async () => {
  const reply = Promise.withResolvers<object>();
  showButton({ getRepostState: off, toggleRepost: () => reply.promise });
  await press('Riposta');
  expect(button()).toHaveAttribute('aria-busy', 'true');
  await hidePage();
  // The reply is a good one, but it comes after the page was hidden, so it is not taken as the
  // outcome.
  await act(async () => reply.resolve(on));
  expect(stateOf()).toEqual(['Verifica esito repost', '—']);
  expect(screen.queryByText('Post ripostato')).toBeNull();
});

// A negative count or the id of another post is treated like a read that failed: no write may rest
// on it.
it.each<[string, () => unknown]>([
  ['cannot be read', () => Promise.reject(createBackendError(503))],
  ['makes no sense', () => ({ ...off, reposts_count: -1 })],
  ['is that of another post', () => ({ ...off, post_id: idOf(98) })],
])('says that nothing was done when the state %s', async (_what, first) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const getRepostState = vi.fn().mockImplementationOnce(first).mockReturnValue(off);
  const { writes } = showButton({ getRepostState, toggleRepost: on });
  await press('Riposta');
  await screen.findByText('Repost non disponibile');
  // Nothing was sent, so the button returns to what the post itself says instead of asking for a
  // check.
  expect(stateOf()).toEqual(['Riposta', '0']);
  await press('Riposta');
  await screen.findByText('Post ripostato');
  expect(writes()).toEqual([true]);
});

it('does not repost as a context that was left while the state was read', async () => {
  const state = Promise.withResolvers<object>();
  // The read is held open so that the button can disappear between it and the write.
  const { writes, show } = showButton({ getRepostState: () => state.promise, toggleRepost: on });
  await press('Riposta');
  // Another context has buttons of its own.
  show(<ToastHost />);
  await act(async () => state.resolve(off));
  // After the read pressRepost asks isCurrent, and no longer being current it ends before any
  // command.
  expect(writes()).toEqual([]);
});

it.each([
  ['getRepostState', ['Riposta', '3']],
  ['toggleRepost', ['Verifica esito repost', '—']],
])('after the post was read again and then %s failed, shows %j', async (operation, shown) => {
  const reply = Promise.withResolvers<object>();
  // The computed key comes last, so it replaces the good read in the first case and adds the write
  // in the second.
  const { readAs } = showButton({ getRepostState: off, [operation]: () => reply.promise });
  await press('Riposta');
  readAs({ reposts_count: 3 });
  await act(async () => reply.reject(createBackendError(503)));
  // A failed read has changed nothing, so the newer count of 3 is shown. After a failed write even
  // a newer post does not settle the outcome.
  expect(stateOf()).toEqual(shown);
});

it('opens the original from its frame, but not by a press on what is in it', async () => {
  const open = vi.fn();
  const vote = vi.fn();
  const frame = (change: Partial<PostRecord>) => (
    <RepostFrame original={{ ...samplePost, ...change }} onClick={open}>
      <p>Testo</p>
      <button type="button" onClick={vote}>
        Vota
      </button>
    </RepostFrame>
  );
  // A count of null is no count, so the whole figure is left out rather than shown as 0.
  const { show } = showAs(frame({ privacy: 'followers', likes_count: null }));
  expect(screen.getByText('Visibile ai collegamenti')).toBeVisible();
  expect(screen.queryByLabelText('Mi piace')).toBeNull();
  await userEvent.click(screen.getByText('Testo'));
  await press('Apri post di Sara Conti');
  // One opening for the text and one for the name. The name is a button too, but its
  // data-open-original lets the press through to the frame's handler, which runs once.
  expect(open).toHaveBeenCalledTimes(2);
  await press('Vota');
  // The vote reaches its own handler while the frame, finding an ordinary button under the press,
  // stays at 2.
  expect([open.mock.calls.length, vote.mock.calls.length]).toEqual([2, 1]);
  // An audience without a text of its own and a post without any name both fall back to the
  // general wording.
  show(frame({ privacy: 'altro', _author: null, creator_full_name: null }));
  expect(screen.getByText('Contenuto originale')).toBeVisible();
  expect(screen.getByText('Autore originale')).toBeVisible();
});

it('does not open the original by a press in the viewer of its pictures', async () => {
  const open = vi.fn();
  showAs(
    <RepostFrame original={samplePost} onClick={open}>
      <ImageViewerDialog open imageUrl="https://a.test/1.png" />
    </RepostFrame>,
  );
  // React passes this press up to the frame although the picture is not inside it in the page, so
  // only the frame's check with `contains` keeps the original closed.
  await userEvent.click(screen.getByRole('img', { name: 'Immagine del post' }));
  expect(open).not.toHaveBeenCalled();
});
