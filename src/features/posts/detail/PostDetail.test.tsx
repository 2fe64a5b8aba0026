/*
 * Mounts the whole detail page over a fake post service with a scripted `getDetail`, and follows
 * what stays on screen through reads, failures and interruptions. Where a second read matters, the
 * next answer is prepared first and the read is set off afterwards, by an invalidated query entry,
 * a page that is hidden and shown, a feed event or a retry. The address helpers are tested apart,
 * without a page.
 */
import { onlineManager, type QueryClient } from '@tanstack/react-query';
import { act, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { idOf, samplePost, samplePostDetail } from '../adapter/replies.fixtures.ts';
import { choose, fakePosts, hidePage, hideReply, press, showAs } from '../card/card.fixtures.tsx';
import { feedEvents } from '../feed/feedEvents.controller.ts';
import { invalidateFeedScope } from '../feed/feedQueries.adapter.ts';
import { ownQuery, readPostIdFromQuery } from './postAddress.records.ts';
import PostDetailPage from './PostDetailPage.tsx';
import type { PostDetailRuntime } from './postDetail.records.ts';

const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;

/**
 * `change` overrides parts of the runtime and `replies` adds further service methods, such as
 * `toggleSavePost`. The cast lets the runtime leave out members that these tests do not need.
 */
function open(getDetail: () => unknown, change: Partial<PostDetailRuntime> = {}, replies = {}) {
  const service = fakePosts<PostService>({ getDetail, ...replies });
  const runtime = {
    user: { id: 'giulia' },
    scope: {
      ...emptyActiveContext('giulia'),
      isReady: true,
      context_type: 'worker',
      context_id: 'g1',
    },
    postId: samplePost.id,
    service,
    origin: 'here',
    requestOrigin: null,
    ...change,
  } as unknown as PostDetailRuntime;
  const shown = showAs(<PostDetailPage runtime={runtime} />);
  // Merges into the runtime that `open` built, not into the last one shown, so the changes of an
  // earlier call are not kept.
  const showWith = (next: Partial<PostDetailRuntime>) =>
    shown.show(<PostDetailPage runtime={{ ...runtime, ...next }} />);
  return { service, runtime, showWith, ...shown };
}
/**
 * Media and poll are emptied, so the text alone tells one read from another.
 */
const detailOf = (content: string) => ({
  ...samplePostDetail,
  post: { ...samplePost, content, media: [], poll: null },
});

// Only a lone `id` that holds a UUID is accepted: upper case is lowered, while a second parameter,
// a repeated `id` or '12' gives null.
it.each([
  [`?id=${idOf(10).toUpperCase()}`, idOf(10)],
  [`?id=${idOf(10)}&di=x`, null],
  [`?id=${idOf(10)}&id=${idOf(10)}`, null],
  ['?id=12', null],
])('reads the post of %s', (search, id) => {
  expect(readPostIdFromQuery(search)).toBe(id);
});

it('opens a shared link to which other sites have added something', () => {
  // `fbclid` ends in "clid" and `utm_source` begins with "utm_", so `ownQuery` drops both and
  // leaves `id` alone. Read directly, this query would give null, because its first parameter is
  // not `id`.
  const shared = `?fbclid=x&id=${idOf(10)}&utm_source=posta`;
  expect(readPostIdFromQuery(ownQuery(shared))).toBe(idOf(10));
});

it('shows nothing of a post that was opened under another profile', () => {
  // The page's own origin is 'here', so it stops before the view is mounted and the service is not
  // asked.
  const { service } = open(() => detailOf('Testo'), { requestOrigin: 'there' });
  expect(screen.getByRole('status')).toHaveTextContent('Post non disponibile nel profilo attivo.');
  expect(service.getDetail).not.toHaveBeenCalled();
});

it('reads the post again when it changed, and keeps it on screen meanwhile', async () => {
  // One text for each expected read: the mount, the invalidated entry and the return of the page.
  const texts = ['Prima', 'Seconda', 'Terza'];
  const { client } = open(() => detailOf(texts.shift()!));
  expect(screen.getByRole('status', { name: 'Caricamento post' })).toBeVisible();
  await screen.findByText('Prima');
  act(() => invalidateFeedScope(client, scope, samplePost.id));
  expect(screen.getByText('Prima')).toBeVisible();
  await screen.findByText('Seconda');
  await hidePage();
  await hidePage(false);
  // A loading status here would mean that the post had left the screen while the third read was on
  // its way.
  expect(screen.queryByRole('status', { name: 'Caricamento post' })).toBeNull();
  await screen.findByText('Terza');
});

it.each<[string, (client: QueryClient) => unknown]>([
  ['it changed', (client) => act(async () => invalidateFeedScope(client, scope, samplePost.id))],
  ['the page was hidden', () => hidePage().then(() => hidePage(false))],
])(
  'keeps the post when it cannot be read again after %s, and says so',
  async (_what, interrupt) => {
    let answer: unknown = detailOf('Prima');
    const { client } = open(() => answer);
    await screen.findByText('Prima');
    // An answer without a post counts as a failed read, even though the service did not throw.
    answer = { success: true };
    await interrupt(client);
    const retry = await screen.findByRole('button', { name: 'Pagina non aggiornata. Riprova' });
    expect(screen.getByText('Prima')).toBeVisible();
    answer = detailOf('Seconda');
    await userEvent.click(retry);
    await screen.findByText('Seconda');
    expect(retry).not.toBeInTheDocument();
  },
);

it('takes away a post that another screen deleted, and asks again when told to', async () => {
  let answer: unknown = detailOf('Testo');
  open(async () => {
    if (answer instanceof Error) throw answer;
    return answer;
  });
  await screen.findByText('Testo');
  // Set before the event, since the deletion makes the page read again and that read has to fail.
  answer = createBackendError(404);
  const deleted = { type: 'DELETE', post: { id: samplePost.id } } as const;
  // Same account and post, but context 'g2' instead of 'g1': a deletion in another scope must
  // leave this page alone.
  act(() => feedEvents.emit({ ...deleted, scope: { ...scope, contextId: 'g2' } }));
  expect(screen.getByText('Testo')).toBeVisible();
  act(() => feedEvents.emit({ ...deleted, scope }));
  expect(screen.queryByText('Testo')).toBeNull();
  expect(await screen.findByRole('alert')).toHaveTextContent('Post non disponibile');
  answer = detailOf('Di nuovo');
  await press('Riprova');
  await waitFor(() => expect(screen.getByText('Di nuovo')).toBeVisible());
});

it('learns that its post was saved from the menu', async () => {
  const detail = detailOf('Testo');
  // Looked up at each `getDetail` call, so a read that follows the save agrees with it.
  let is_saved = false;
  const toggleSavePost = ({ saved }: { saved: boolean }) => {
    is_saved = saved;
    return { saved };
  };
  open(() => ({ ...detail, post: { ...detail.post, is_saved } }), {}, { toggleSavePost });
  await press('Altre azioni del post');
  await press('Azioni post');
  await choose('Salva post');
  expect(await screen.findByRole('button', { name: 'Rimuovi dai salvati' })).toBeVisible();
});

it('leaves a page whose post was hidden', async () => {
  const onClose = vi.fn();
  // The page hands `onClose` to the card as `onHidden`, which is called once the service has
  // answered `hidePost`.
  open(() => detailOf('Testo'), { onClose }, { hidePost: hideReply });
  await press('Altre azioni del post');
  await press('Azioni post');
  await choose('Nascondi');
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());
});

it.each<[string, (page: ReturnType<typeof open>) => unknown]>([
  ['it is opened again', ({ showWith }) => showWith({ resourceKey: 'again' })],
  ['the page is hidden and shown', () => hidePage().then(() => hidePage(false))],
  ['it changes', ({ client }) => act(() => invalidateFeedScope(client, scope, samplePost.id))],
])('reads the post anew when %s before the first reply', async (_what, interrupt) => {
  // Held open so that the interruption falls before the first reply. 'Prima' then arrives late,
  // and the page must still end with 'Dopo'.
  const first = Promise.withResolvers<object>();
  const page = open(vi.fn().mockReturnValueOnce(first.promise).mockReturnValue(detailOf('Dopo')));
  await interrupt(page);
  await act(async () => first.resolve(detailOf('Prima')));
  expect(await screen.findByText('Dopo')).toBeVisible();
});

it('says so when it is opened offline, and offers to try again', async () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // TanStack Query keeps an online state of its own, shared by the whole module, so it is set
  // beside `navigator.onLine` and put back for the tests that follow.
  onlineManager.setOnline(false);
  onTestFinished(() => onlineManager.setOnline(true));
  const lost = new Error('Failed to fetch');
  open(vi.fn().mockRejectedValueOnce(lost).mockReturnValue(detailOf('Testo')));
  expect(await screen.findByRole('alert')).toHaveTextContent('Sei offline.');
  await press('Riprova');
  await screen.findByText('Testo');
});

it('stays, and is read again, when whoever looks at it gets another role', async () => {
  const texts = ['Prima', 'Dopo'];
  const { runtime, showWith } = open(() => detailOf(texts.shift()!));
  await screen.findByText('Prima');
  // A new role must not remount the view, which would lose the post it shows and fall back to the
  // skeleton.
  showWith({ scope: { ...runtime.scope, role: 'viewer', authority_version: 'other' } });
  expect(screen.getByText('Prima')).toBeVisible();
  act(() => void sendWindowEvent('vesk:rights-changed'));
  await screen.findByText('Dopo');
});
