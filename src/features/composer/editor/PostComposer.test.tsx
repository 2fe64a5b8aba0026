/*
 * Drives the composer as a person would, by button names and typed text, then checks the command
 * given to a mocked workflow or the text of the alert. Each test calls show first: it mounts the
 * composer, returns the mock and sets the shared client. Creating and updating use the same mock,
 * so the tests see what was sent but not by which of the two methods.
 */
import type { QueryClient } from '@tanstack/react-query';
import { screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { PostRecord } from '#features/posts/adapter/post.records.ts';
import { idOf } from '#features/posts/adapter/replies.fixtures.ts';
import { press, showAs } from '#features/posts/card/card.fixtures.tsx';
import { feedQueryKey } from '#features/posts/feed/feedQueries.adapter.ts';
import { PostComposer } from './PostComposer.tsx';
import type { PostComposerProps } from './useComposer.ts';

const editPost: PostRecord = {
  id: idOf(2),
  revision: 3,
  author_context_type: 'worker',
  author_context_id: 'g1',
  content: 'Grazie @sara',
  mentions: [{ context_type: 'worker', context_id: 's1', token_alias: 'sara' }],
  poll: { question: 'Quale?', options: ['Olio', 'Cera'] },
};

const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
const feed = feedQueryKey(scope, 'community');
let client: QueryClient;

/**
 * The test's properties are spread last, so they can replace the defaults, the workflow and user
 * included.
 */
function show(props: PostComposerProps) {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  // Success always answers with editPost, whatever was sent.
  const send = vi.fn().mockResolvedValue({ success: true, post: editPost });
  const postWorkflow = { create: send, update: send } as never;
  const user = { id: 'giulia' };
  ({ client } = showAs(
    <PostComposer isModal currentUser={user} postWorkflow={postWorkflow} {...props} />,
  ));
  // Invalidating marks only queries that are in the cache. Without this empty feed there would be
  // no state to look at after publishing.
  client.setQueryData(feed, { pages: [], pageParams: [] });
  return send;
}

/**
 * Waits for the alert to appear, and fails if there is more than one.
 */
const alertText = async () => (await screen.findByRole('alert')).textContent;

it('an edit erases votes only with consent, clears removed mentions and tells of a conflict', async () => {
  const onEditSaved = vi.fn();
  const send = show({ editPost, content: 'Grazie', images: [{ id: idOf(4) }], onEditSaved });
  await press('Rimuovi sondaggio');
  // The post had a poll and the draft now has none, so this first attempt lacks the consent and
  // stops before sending.
  await press('Salva');
  expect(await alertText()).toContain('conferma l’eliminazione dei voti');
  await userEvent.click(screen.getByRole('checkbox'));
  // Refuses one call only; the next save gets the normal answer again, which is why onEditSaved is
  // expected once.
  send.mockRejectedValueOnce(createBackendError(409));
  await press('Salva');
  expect(await alertText()).toContain('Il post è cambiato.');
  await press('Salva');
  expect(send.mock.lastCall![0]).toMatchObject({
    expected_revision: 3,
    poll: null,
    mentions: [],
    images: [{ id: idOf(4) }],
  });
  expect(onEditSaved).toHaveBeenCalledOnce();
});

it('nothing goes to others by a default audience', async () => {
  const send = show({ privacy: 'followers' });
  await userEvent.type(screen.getByRole('textbox'), 'Ciao');
  await press('Conferma pubblico');
  expect(send).not.toHaveBeenCalled();
  // Choosing the same audience again is enough: the value stays "followers", but it now counts as
  // the person's own choice and the button changes to "Pubblica".
  await press('Pubblico del Post: Collegamenti');
  await press(/^Collegamenti/);
  await press('Pubblica');
  expect(send.mock.lastCall![0]).toMatchObject({ content: 'Ciao', privacy: 'followers' });
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('');
  // Where live hints are blocked, nothing else brings the post into the lists.
  expect(client.getQueryState(feed)!.isInvalidated).toBe(true);
});

it('a change that came back without its audience asks for it', async () => {
  const send = show({ editPost, content: 'Dopo', draftMetadata: { privacyOrigin: 'auto' } });
  await press('Conferma pubblico');
  expect(await alertText()).toContain('conferma la tua scelta');
  expect(send).not.toHaveBeenCalled();
});

it('repeating an unconfirmed send to a default audience asks first', async () => {
  const locked = { draftLocked: true, commandPrivacy: 'public', postRequestId: idOf(1) } as const;
  const send = show({ ...locked, content: 'Ciao' });
  await press('Riprova');
  expect(send).not.toHaveBeenCalled();
  await press('Conferma invio a Tutti');
  // The repeated send keeps the request id with which the draft came.
  expect(send.mock.lastCall![0]).toMatchObject({ request_id: idOf(1) });
});

it('a written poll is not left out because its editor was closed', async () => {
  const send = show({ privacy: 'private', content: 'Votate' });
  const toggle = () => press('Aggiungi o modifica sondaggio');
  await toggle();
  await userEvent.type(screen.getByLabelText('Domanda del sondaggio'), 'Quale?');
  // Closing the editor leaves the question "Quale?" unconfirmed, and that alone makes the poll
  // unfinished.
  await toggle();
  await press('Pubblica');
  expect(await alertText()).toBe('Conferma il sondaggio prima di pubblicare.');
  await toggle();
  // With the question empty and both options still blank, nothing has been begun, so the post goes
  // out with no poll.
  await userEvent.clear(screen.getByLabelText('Domanda del sondaggio'));
  await toggle();
  await press('Pubblica');
  expect(send.mock.lastCall![0]).toMatchObject({ content: 'Votate', poll: null });
});

it('a ninth photo is refused', async () => {
  // Eight photos are there already, so a single file goes over the limit.
  show({ images: Array.from({ length: 8 }, (_, n) => ({ id: idOf(n + 1) })) });
  const file = new File(['x'], 'foto.jpg', { type: 'image/jpeg' });
  await userEvent.upload(document.querySelector<HTMLInputElement>('[type=file]')!, file);
  expect(await alertText()).toBe('Puoi allegare al massimo 8 immagini.');
});
