/*
 * Drives the shortcuts of author cards through a fake network and a fake screen, from coming into
 * view to the request or the chat. Cards ask nothing until a test shows them, so the usual order
 * is to render, show, settle and then read the button labels. The fake's `standing` is what it
 * answers next, and `hint` tells the page that something changed; changing the one without the
 * other leaves the page with its old answer.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import {
  fakeNetwork,
  fakeRuntime,
  settle,
  showWith,
  worker,
} from '#features/ephemeral/runtime/ephemeralRuntime.fixtures.tsx';
import { PostAuthorShortcuts } from './PostAuthorShortcuts.tsx';
import { useFollowedAuthors } from './useFollowedAuthors.ts';

// A press waits for this code when it is the first one.
beforeAll(async () => {
  await import('#features/network/connections/networkStore.controller.ts');
});

let view: ReturnType<typeof fakeScreen>;
// A new screen for each test, so that no card counts as visible because of an earlier one.
beforeEach(() => {
  view = fakeScreen();
});

const scope = { isReady: true, ...worker('me') };
type Props = Partial<Parameters<typeof PostAuthorShortcuts>[0]>;
/**
 * The part of `id` before a space names the author, the whole of it the card: `ada` and `ada 2`
 * are two cards of one author.
 */
const bar = (id: string, props: Props = {}) => (
  <PostAuthorShortcuts
    key={id}
    author={{ ...worker(id.split(' ')[0]!), name: id }}
    scope={scope}
    accountId="account"
    isCurrent={() => true}
    enabled
    {...props}
  />
);

const bars = () => [...document.querySelectorAll('.ql-post-shortcuts')];
/**
 * Shows all the elements within one `act`, so their cards become visible together. The replies are
 * waited for last, because the asking starts once the bar's code has rendered.
 */
async function see(...shown: Element[]): Promise<void> {
  await act(async () => {
    for (const element of shown) view.show(element);
  });
  // The first card also waits for its code.
  await act(() => vi.dynamicImportSettled());
  await settle();
}
/**
 * Labels come in document order, which is how tests with several cards tell whose button is whose.
 */
const labels = () =>
  screen.getAllByRole('button').map((button) => button.ariaLabel ?? button.textContent);
/**
 * `getByRole` throws when two buttons share the name, so tests with equal labels on several cards
 * pick by position.
 */
const press = async (name: string | RegExp) => {
  fireEvent.click(screen.getByRole('button', { name }));
  await settle();
};

it('asks about authors on screen, once each, and about nobody else', async () => {
  const { getStatus, services } = fakeNetwork({ ada: 'accepted' });
  showWith(fakeRuntime(services), [bar('ada'), bar('ada 2'), bar('bea'), bar('far'), bar('me')]);
  // Five cards but four places: one's own card renders nothing in a runtime without media.
  expect(bars()).toHaveLength(4);
  // `far` is left out and must not appear among the calls below, while the two cards of `ada` make
  // one call.
  await see(...bars().slice(0, 3));
  expect(getStatus.mock.calls.map(([command]) => command.target_context_id)).toEqual([
    'ada',
    'bea',
  ]);
  // There is no chat yet, so there is nothing to do with a friend.
  expect(labels()).toEqual(['Collegati all’autore']);
});

it('asks once for a whole list, whose cards come and go', async () => {
  const { getStatus, services, listeners } = fakeNetwork({});
  const runtime = fakeRuntime(services);
  function List({ authors }: { authors: string[] }) {
    useFollowedAuthors(runtime);
    return authors.map((id) => bar(id));
  }
  const { show, unmount } = showWith(runtime, <List authors={[]} />);
  expect(listeners.size).toBe(0);
  // The card goes away and another card of the same author comes: the answer outlives the first
  // card and is not asked for again.
  for (const authors of [['ada'], [], ['ada 2']]) {
    show(runtime, <List authors={authors} />);
    await see(...bars());
  }
  // One read and one listener after all three rounds. Listening began with the first author, as
  // the empty list above had none.
  expect([getStatus.mock.calls.length, listeners.size]).toEqual([1, 1]);
  unmount();
  expect(listeners.size).toBe(0);
});

it('connects, and shows how it stands when something changes', async () => {
  const { standing, services, manage, hint, getStatus } = fakeNetwork();
  showWith(fakeRuntime(services), [bar('ada'), bar('bea')]);
  await see(...bars());
  const [button] = screen.getAllByRole('button');
  button!.focus();
  fireEvent.click(button!);
  // Read before settling, while the request is still on its way.
  expect(labels()).toEqual(['Invio richiesta di collegamento', 'Collegati all’autore']);
  await settle();
  expect(manage).toHaveBeenCalledTimes(1);
  expect(labels()).toEqual(['Richiesta di collegamento inviata', 'Collegati all’autore']);
  // The same element must carry all three commands; a new button for each would drop the focus of
  // keyboard users.
  expect(button).toHaveFocus();

  standing.ada = 'accepted';
  // Counts from here on, so the two calls below are the renewed reads of `ada` and `bea`.
  getStatus.mockClear();
  await act(async () => hint());
  await settle();
  // `ada` is a friend now and there is no chat, so the label left is that of `bea`.
  expect(labels()).toEqual(['Collegati all’autore']);
  expect(getStatus).toHaveBeenCalledTimes(2);
});

it.each([
  ['the network', () => window.dispatchEvent(new Event('online'))],
  ['the page', () => document.dispatchEvent(new Event('visibilitychange'))],
  ['the application', () => sendWindowEvent('vesk:native-app-state-change', { isActive: true })],
])('catches up with a stream that has ended when %s comes back', async (_what, comeBack) => {
  const { standing, services, getStatus, listeners, closeStream } = fakeNetwork();
  showWith(fakeRuntime(services), bar('ada'));
  await see(...bars());
  await act(async () => comeBack());
  // Still the first read: while the stream is open, coming back is no reason to ask again.
  expect(getStatus).toHaveBeenCalledOnce();
  closeStream();
  // No hint is sent with this change, so coming back is what must discover it.
  standing.ada = 'pending_incoming';
  await act(async () => comeBack());
  await settle();
  expect(labels()).toEqual(['Gestisci richiesta ricevuta in Network']);
  // The ended stream was replaced by one new listener, not by several.
  expect(listeners.size).toBe(1);
});

it('sends a request whose end is unknown again as it was, and no other meanwhile', async () => {
  const { services, manage } = fakeNetwork();
  showWith(fakeRuntime(services), [bar('ada'), bar('bea')]);
  await see(...bars());
  // A 503 does not tell whether the request arrived, so it counts as uncertain and not as failed.
  manage.mockRejectedValueOnce(createBackendError(503));
  fireEvent.click(screen.getAllByRole('button')[0]!);
  await settle();
  expect(labels()).toEqual([
    'Verifica richiesta di collegamento precedente',
    'Collegati all’autore',
  ]);
  // This is `bea`: her button looks the same as before, but the count below stays at one while the
  // request to `ada` is open.
  await press('Collegati all’autore');
  expect(manage).toHaveBeenCalledTimes(1);
  await press(/precedente/);
  // Same arguments as the first time, so what is repeated is the earlier request and not a second
  // one.
  expect(manage.mock.calls[1]).toEqual(manage.mock.calls[0]);
  expect(labels()).toEqual(['Richiesta di collegamento inviata', 'Collegati all’autore']);
});

it('says so when somebody could not be asked, and reads how it stands', async () => {
  const { services, manage, standing } = fakeNetwork();
  showWith(fakeRuntime(services), bar('ada'));
  await see(...bars());
  manage.mockRejectedValueOnce(createBackendError(409));
  await press('Collegati all’autore');
  expect(screen.getByText('Esito non confermato. Verifica richiesta')).toBeVisible();
  // The standing changes before the refusal is thrown, so the read that follows it finds the
  // request that came from the other side.
  manage.mockImplementationOnce(async () => {
    standing.ada = 'pending_incoming';
    throw createBackendError(409);
  });
  await press('Verifica la richiesta di collegamento');
  expect(labels()).toEqual(['Gestisci richiesta ricevuta in Network']);
});

it('keeps the answers of one context out of another, also after coming back', async () => {
  const mine = fakeNetwork({ ada: 'pending_outgoing' });
  const company = fakeNetwork();
  // Replaced when the company's read starts; calling it later gives that read its answer after the
  // context has changed back.
  let late = (_reply: object) => {};
  const { show } = showWith(fakeRuntime(mine.services), bar('ada'));
  await see(...bars());
  expect(labels()).toEqual(['Richiesta di collegamento inviata']);

  company.getStatus.mockImplementationOnce(
    () =>
      new Promise((answer) => {
        late = answer as typeof late;
      }),
  );
  // Now the company acts. Its read stays open until the test answers it.
  show(fakeRuntime(company.services, { context_type: 'company', context_id: 'firm' }));
  await settle();
  // Changed while away, so showing the earlier `pending_outgoing` after coming back would be
  // wrong.
  mine.standing.ada = 'accepted';
  show(
    fakeRuntime(mine.services),
    bar('ada', { chatService: { openContextConversation: vi.fn() } }),
  );
  await settle();
  // This answer belongs to the company's read and must leave the label of the current context
  // untouched.
  await act(async () => late({ data: {} }));
  expect(labels()).toEqual(['Messaggio all’autore']);
  // Once at first and once after coming back: the earlier answer was not reused.
  expect(mine.getStatus).toHaveBeenCalledTimes(2);
});

it('opens the chat with a friend, unless the page was left meanwhile', async () => {
  const { services } = fakeNetwork({ ada: 'accepted' });
  let answer = (_reply: object) => {};
  let fail = (_error: Error) => {};
  // Each press leaves a promise open, so the test decides what happens between the press and its
  // answer.
  const openContextConversation = vi.fn(
    () =>
      new Promise((done, failed) => {
        answer = done;
        fail = failed;
      }),
  );
  const { led } = showWith(
    fakeRuntime(services),
    bar('ada', { chatService: { openContextConversation } }),
  );
  await see(...bars());
  const opened = {
    success: true,
    canChat: true,
    status: 'accepted',
    actor_context_type: 'worker',
    actor_context_id: 'me',
    conversation_id: 'talk',
    connection: {
      status: 'accepted',
      conversation_id: 'talk',
      other_context_type: 'worker',
      other_context_id: 'ada',
    },
  };
  await press('Messaggio all’autore');
  // The page is hidden between press and answer. The answer itself is valid, so hiding alone must
  // keep the reader where they are.
  const hidden = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await act(async () => document.dispatchEvent(new Event('visibilitychange')));
  await act(async () => answer({ data: opened }));
  expect(led.to).toBe('/');

  hidden.mockReturnValue('visible');
  await press('Messaggio all’autore');
  // The outer `conversation_id` no longer equals `talk` inside `connection`, and a reply that
  // contradicts itself opens no chat.
  await act(async () => answer({ data: { ...opened, conversation_id: 'another one' } }));
  expect(screen.getByRole('alert')).toHaveTextContent('Chat non disponibile');
  await settle();
  await press('Messaggio all’autore');
  await act(async () => fail(createBackendError()));
  expect(screen.getByRole('alert')).toHaveTextContent('Impossibile aprire la chat. Riprova.');
  await settle();
  await press('Messaggio all’autore');
  await act(async () => answer({ data: opened }));
  // The origin names the account and the context that opened the chat. The waiting time varies
  // from run to run, so just its type is checked.
  expect(led).toEqual({
    to: '/Messaggi?conversationId=talk',
    state: { chatOrigin: '["account","worker","me"]', waitedMs: expect.any(Number) },
  });
});
