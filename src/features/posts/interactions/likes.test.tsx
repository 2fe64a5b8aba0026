/*
 * Tries likes and saves through the controls a person presses, against a fake service and the
 * query cache. Cases about a feed render it with showFeed, then compare what the button shows,
 * what the cache holds and what the service was sent. Replies kept open with Promise.withResolvers
 * leave time to change the cache or the context while a command is on its way. Other cases render
 * the list of likers, or the controls alone, where new props take the place of a new read.
 */
import { skipToken, useQuery } from '@tanstack/react-query';
import { act, screen, waitFor, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { memo } from 'react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { scopedQueryKey } from '#core/identity/actingScope.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { ToastHost } from '#ui/overlays/toast.tsx';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { idOf, sampleReplies } from '../adapter/replies.fixtures.ts';
import { fakePosts, press, showAs } from '../card/card.fixtures.tsx';
import { postOf, scope } from '../feed/feed.fixtures.ts';
import { type FeedData, feedQueryKey } from '../feed/feedQueries.adapter.ts';
import { patchPost } from '../feed/postPatch.adapter.ts';
import { LikeButton } from './LikeButton.tsx';
import LikesSheet from './LikesSheet.tsx';
import { SaveButton } from './SaveButton.tsx';

const user = { id: 'giulia' };
const key = feedQueryKey(scope, 'community');
/**
 * A like that fails this way may still have been carried out, so it is sent again and offered
 * again. The errors of createBackendError are answers, and are handled differently.
 */
const lost = new Error('Failed to fetch');

/** A feed in the query cache, with a heart and a bookmark at each post. */
function showFeed(service: PostService, ...posts: PostRecord[]) {
  // Records each drawing of a row. Since Row is memoized and `post` is its only prop, an entry
  // after the first drawing means that the cache gave that post a new object.
  const drawn = vi.fn<(id: string) => void>();
  const Row = memo(function Row({ post }: { post: PostRecord }) {
    drawn(post.id);
    return (
      <section aria-label={post.content!}>
        <LikeButton post={post} currentUser={user} service={service} />
        <SaveButton post={post} service={service} />
      </section>
    );
  });
  function Feed() {
    // With skipToken the query never fetches, so the feed changes only when something writes to
    // the cache.
    const { data } = useQuery<FeedData>({ queryKey: key, queryFn: skipToken });
    return data?.pages[0]?.items.map((post) => <Row key={post.id} post={post} />);
  }
  const { client, ...shown } = showAs(null);
  // Written before the first drawing, so the rows are there at once and no case has to wait for
  // them.
  client.setQueryData(key, { pages: [{ items: posts, has_more: false }], pageParams: [0] });
  shown.show(
    <>
      <Feed />
      <ToastHost />
    </>,
  );
  // Looks into the cache anew at each call, because a patch replaces the post and an object held
  // from before would be out of date.
  const cached = (n: number) =>
    client.getQueryData<FeedData>(key)!.pages[0]!.items.find(({ id }) => id === idOf(n))!;
  return { ...shown, client, drawn, cached };
}

/**
 * A section has the role region only when it has a name, which Row takes from the content of the
 * post.
 */
const post = (n: number) => within(screen.getByRole('region', { name: `Post ${n}` }));
/**
 * Matches both labels, so the same helper finds the heart before and after a press.
 */
const heart = (n: number) => post(n).getByRole('button', { name: /^(?:Metti|Rimuovi) like$/ });
/**
 * Label and count belong to two buttons, so they are read as a pair: a change of one without the
 * other fails the comparison.
 */
const stateOf = (n: number) => [
  heart(n).getAttribute('aria-label'),
  post(n).getByRole('button', { name: 'Mostra persone a cui piace' }).textContent,
];
/**
 * The posts of these cases start with 4 likes unless a case says otherwise, so a like shows 5
 * before any reply.
 */
const liked = (count: number) => ['Rimuovi like', String(count)];
const notLiked = (count: number) => ['Metti like', String(count)];

it('shows a like at once, sends it once and changes no other post', async () => {
  const reply = Promise.withResolvers<object>();
  const service = fakePosts<PostService>({ togglePostLike: () => reply.promise });
  const { drawn, cached } = showFeed(service, postOf(2), postOf(1));
  // Forgets the first drawing, so that what follows counts redrawn rows only.
  drawn.mockClear();

  await userEvent.click(heart(1));
  expect(stateOf(1)).toEqual(liked(5));
  // The expected like is shown by the button itself. The cached post stays as it was until the
  // backend confirms, hence no row is drawn again.
  expect(drawn).not.toHaveBeenCalled();
  // A second press while the first is on its way is none.
  await userEvent.click(heart(1));
  expect(stateOf(1)).toEqual(liked(5));

  // The reply says 9 where the button had reckoned 4 + 1 = 5, which shows that the backend's count
  // wins.
  await act(async () => reply.resolve({ liked: true, likes_count: 9 }));
  await waitFor(() => expect(stateOf(1)).toEqual(liked(9)));
  await waitFor(() => expect(cached(1)).toMatchObject({ is_liked: true, likes_count: 9 }));
  // A patch must keep the objects of the other posts, or their rows would be drawn again too.
  expect(new Set(drawn.mock.calls.flat())).toEqual(new Set([idOf(1)]));
  expect(service.togglePostLike).toHaveBeenCalledOnce();
  // The command names the wanted state instead of asking for a change, so sending it twice cannot
  // take the like back.
  expect(service.togglePostLike.mock.calls[0]![0]).toEqual({
    context_type: 'worker',
    context_id: 'g1',
    expected_account_id: 'giulia',
    post_id: idOf(1),
    liked: true,
  });
});

it('undoes a failed like alone, not one confirmed meanwhile', async () => {
  const first = Promise.withResolvers<object>();
  const service = fakePosts<PostService>({
    // Post 1 waits for its reply while post 2 is confirmed at once, which puts a success between
    // the press and the failure of the other.
    togglePostLike: ({ post_id }: { post_id: string }) =>
      post_id === idOf(1) ? first.promise : { liked: true, likes_count: 5 },
  });
  // These posts do not say themselves whether they are liked.
  const silent = { is_liked: null };
  const { client } = showFeed(service, postOf(2, silent), postOf(1, silent));
  const listKey = scopedQueryKey('liked-posts', scope);
  // The list is known beforehand and holds neither post, so both count as not liked without a
  // read.
  act(() => void client.setQueryData(listKey, [idOf(7)]));

  await userEvent.click(heart(1));
  await userEvent.click(heart(2));
  await waitFor(() => expect(client.getQueryData(listKey)).toEqual([idOf(7), idOf(2)]));
  // Undoing must drop only what was expected of post 1. Putting back the list as it was at the
  // press would lose post 2, which was added since.
  await act(async () => first.reject(createBackendError(403)));
  expect(stateOf(1)).toEqual(notLiked(4));
  expect(stateOf(2)).toEqual(liked(5));
  expect(client.getQueryData(listKey)).toEqual([idOf(7), idOf(2)]);
  // The backend has refused for sure: the same again would not help.
  await screen.findByText("Errore nell'aggiornare il like");
  expect(screen.queryByRole('button', { name: 'Riprova' })).toBeNull();
});

it('does not bring a like back that was taken back elsewhere', async () => {
  const service = fakePosts<PostService>({ togglePostLike: { liked: true, likes_count: 5 } });
  const { client, drawn } = showFeed(service, postOf(1));
  drawn.mockClear();
  await userEvent.click(heart(1));
  // The row is drawn again only when the confirmed like has reached the cache, so the patch below
  // is surely the later one.
  await waitFor(() => expect(drawn).toHaveBeenCalled());
  act(() => patchPost(client, scope, idOf(1), { is_liked: false, likes_count: 4 }));
  // The button must not hold on to its own confirmed result once the cache says something newer.
  await waitFor(() => expect(stateOf(1)).toEqual(notLiked(4)));
});

it('undoes a failed like to the post as it was read meanwhile', async () => {
  const reply = Promise.withResolvers<object>();
  const service = fakePosts<PostService>({ togglePostLike: () => reply.promise });
  const { client, drawn } = showFeed(service, postOf(1));
  await userEvent.click(heart(1));
  await waitFor(() => expect(service.togglePostLike).toHaveBeenCalled());
  // Cleared so that the wait below ends with the redraw for the count of 7, not with an earlier
  // one.
  drawn.mockClear();
  act(() => patchPost(client, scope, idOf(1), { likes_count: 7 }));
  await waitFor(() => expect(drawn).toHaveBeenCalled());
  await act(async () => reply.reject(createBackendError(403)));
  // Back to 7, the count read while the like was on its way, and not to the 4 from before the
  // press.
  expect(stateOf(1)).toEqual(notLiked(7));
});

it('sends a like whose reply was lost once more, and then offers the same again', async () => {
  // One press uses up both failures, the first sending and its automatic repeat. The third call
  // belongs to the button in the message.
  const togglePostLike = vi
    .fn<(command: object) => object>()
    .mockImplementationOnce(() => Promise.reject(lost))
    .mockImplementationOnce(() => Promise.reject(lost))
    .mockReturnValue({ liked: true, likes_count: 5 });
  const service = fakePosts<PostService>({ togglePostLike });
  showFeed(service, postOf(1));
  await userEvent.click(heart(1));
  await screen.findByText("Errore nell'aggiornare il like");
  expect(stateOf(1)).toEqual(notLiked(4));
  await press('Riprova');
  expect(stateOf(1)).toEqual(liked(5));
  await waitFor(() => expect(togglePostLike).toHaveBeenCalledTimes(3));
  const [sent, again, last] = togglePostLike.mock.calls;
  // The three commands must be equal: a repeat that asked for anything else could undo a like that
  // had arrived after all.
  expect([again, last]).toEqual([sent, sent]);
});

it('complains no longer once the post is read with the like', async () => {
  // No sending ever succeeds here, so only the patched post can end the complaint.
  const togglePostLike = vi.fn().mockRejectedValue(lost);
  const { client } = showFeed(fakePosts<PostService>({ togglePostLike }), postOf(1));
  await userEvent.click(heart(1));
  await screen.findByText("Errore nell'aggiornare il like");
  // A post read with the like proves that the lost command was carried out, which leaves nothing
  // to repeat.
  act(() => patchPost(client, scope, idOf(1), { is_liked: true, likes_count: 5 }));
  await waitFor(() => expect(stateOf(1)).toEqual(liked(5)));
  await waitFor(() => expect(screen.queryByText("Errore nell'aggiornare il like")).toBeNull());
});

it('says nothing in a context about a like of another one', async () => {
  const reply = Promise.withResolvers<object>();
  const service = fakePosts<PostService>({ togglePostLike: () => reply.promise });
  const { cached } = showFeed(service, postOf(1));
  await userEvent.click(heart(1));
  await waitFor(() => expect(service.togglePostLike).toHaveBeenCalled());
  // The switch comes before the failure. In the old context this lost reply would have raised the
  // message.
  sendWindowEvent('vesk:context-changed', { context_type: 'company', context_id: 'c1' });
  await act(async () => reply.reject(lost));
  expect(screen.queryByText("Errore nell'aggiornare il like")).toBeNull();
  expect(cached(1).is_liked).toBe(false);
});

it('never counts below nothing, and keeps its own count when the reply has none', async () => {
  const service = fakePosts<PostService>({ togglePostLike: { liked: false } });
  // Liked with a count of 0 is a contradiction that can be read. Taking the like back gives max(0,
  // 0 - 1) = 0, and as the reply brings no count, that 0 stays.
  showFeed(service, postOf(1, { is_liked: true, likes_count: 0 }));
  await userEvent.click(heart(1));
  expect(stateOf(1)).toEqual(notLiked(0));
});

it('saves, says so, and reads the lists of saved posts again', async () => {
  const service = fakePosts<PostService>({ toggleSavePost: { saved: false } });
  const { client, cached } = showFeed(service, postOf(1));
  // The two keys differ only in the acting context; the first is the one of `scope`.
  const savedPage = ['post-collection', 'saved', 'giulia', 'worker', 'g1'];
  const others = ['post-collection', 'saved', 'giulia', 'company', 'c1'];
  for (const queryKey of [savedPage, others]) client.setQueryData(queryKey, { pages: [] });
  await press('Rimuovi dai salvati');
  await screen.findByText('Rimosso dai salvati');
  // Saving patches its own member and leaves the 4 likes alone.
  expect(cached(1)).toMatchObject({ is_saved: false, likes_count: 4 });
  const isOld = (queryKey: string[]) => client.getQueryState(queryKey)?.isInvalidated;
  // Only the list of the acting context is marked as old. The save says nothing about what the
  // company has saved.
  expect([isOld(savedPage), isOld(others)]).toEqual([true, false]);
});

it('asks who is signed out to sign in, and says when the state is not known', async () => {
  // The post does not say whether it is liked and the list cannot be read either, so the state
  // stays unknown.
  const service = fakePosts<PostService>({ getLikedPosts: () => Promise.reject(lost) });
  const { show } = showAs(null);
  const shown = (currentUser: typeof user | null) => (
    <>
      <LikeButton
        post={postOf(1, { is_liked: null })}
        currentUser={currentUser}
        service={service}
      />
      <ToastHost />
    </>
  );
  show(shown(null));
  await press('Metti like');
  await screen.findByText('Devi essere autenticato per mettere like');
  show(shown(user));
  await press('Metti like');
  await screen.findByText('Stato like non disponibile');
  // One read in all, over both drawings and both presses.
  expect(service.getLikedPosts).toHaveBeenCalledOnce();
});

function showLikes(getLikes: unknown) {
  const service = fakePosts<PostService>({ getLikes });
  showAs(<LikesSheet open postId={idOf(1)} service={service} onClose={() => {}} />);
}

it('lists who likes a post, page by page, and leads to their profiles', async () => {
  // Even places are workers and odd ones companies, so the second row has to lead to a company's
  // page.
  const people = (from: number, count: number) =>
    Array.from({ length: count }, (_, i) => ({
      context_type: i % 2 ? 'company' : 'worker',
      context_id: idOf(from + i),
      name: `Persona ${from + i}`,
    }));
  // Counts calls, not pages: the second call fails, and the third asks for the same page again.
  let page = 0;
  const getLikes = vi.fn(({ cursor }: { cursor: unknown }) => {
    page += 1;
    if (page === 2) throw lost;
    return cursor
      ? { items: people(80, 1), has_more: false }
      : { items: people(0, 80), has_more: true, next_cursor: { id: 'x' }, likes_count: 81 };
  });
  showLikes(getLikes);
  const sheet = within(await screen.findByRole('dialog', { name: 'Persone a cui piace' }));
  const rows = () => sheet.getAllByRole('link');
  await waitFor(() => expect(rows()).toHaveLength(80));
  // The total comes from the reply: it says 81 while 80 rows are there.
  expect(sheet.getAllByText('81 identità')).not.toHaveLength(0);
  expect(rows()[1]).toHaveAttribute('href', `/ProfiloAzienda?companyId=${idOf(1)}`);

  await press('Carica altri');
  await press('Riprova caricamento');
  // 80 + 1 rows: the failed call must neither lose the first page nor add it twice.
  await waitFor(() => expect(rows()).toHaveLength(81));
  // The retry has to carry the cursor of the first page, or it would start over.
  expect(getLikes.mock.lastCall![0]).toMatchObject({ cursor: { id: 'x' }, limit: 80 });
  expect(rows()[0]).toHaveAttribute('href', expect.stringContaining('/Profilo'));
});

// In the last case more is promised without a cursor to fetch it by. That counts as a failure,
// since showing an empty list would be untrue.
it.each([
  ['one', { ...sampleReplies.likesPage }, '1 identità'],
  ['none', { items: [], has_more: false }, 'Ancora nessun like recente'],
  [
    'a page that leads nowhere',
    { items: [], has_more: true, next_cursor: null },
    'Impossibile caricare i like',
  ],
])('shows %s in the list of likes', async (_what, getLikes, text) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  showLikes(getLikes);
  expect(await screen.findAllByText(text)).not.toHaveLength(0);
});

it('shows a profile’s visitor the way out of a failed command beside the control', async () => {
  // Both failures go to the first press and its automatic repeat, so the way out appears before
  // the third call succeeds.
  const togglePostLike = vi.fn().mockRejectedValueOnce(lost).mockRejectedValueOnce(lost);
  togglePostLike.mockResolvedValue({ liked: true, likes_count: 5 });
  // A conflict is answered by reading the post again, not by the same command, so the save offers
  // a refresh.
  const toggleSavePost = () => Promise.reject(createBackendError(409));
  const service = fakePosts<PostService>({ togglePostLike, toggleSavePost });
  const visit = { service, refresh: vi.fn() };
  const controls = (post: PostRecord) => (
    <>
      <LikeButton post={post} currentUser={user} visit={visit} />
      <SaveButton post={post} visit={visit} />
    </>
  );
  // No ToastHost is rendered, so what the case finds is drawn by the controls themselves.
  const { show } = showAs(controls(postOf(1)));
  await press('Metti like');
  await screen.findByRole('button', { name: 'Riprova lo stesso like' });
  // New props with another count but still without the like settle nothing, so the offer to repeat
  // must survive them.
  show(controls({ ...postOf(1), likes_count: 7 }));
  await press('Riprova lo stesso like');
  await screen.findByRole('button', { name: 'Rimuovi like' });
  await waitFor(() => expect(togglePostLike).toHaveBeenCalledTimes(3));
  await press('Rimuovi dai salvati');
  await press('Aggiorna post');
  expect(visit.refresh).toHaveBeenCalledOnce();
  // The offer goes away with the press, although this fake refresh brings no new post.
  expect(screen.queryByRole('button', { name: 'Aggiorna post' })).toBeNull();
});

it('offers to repeat a lost like only until the post is read with it', async () => {
  const togglePostLike = vi.fn().mockRejectedValue(lost);
  const visit = { service: fakePosts<PostService>({ togglePostLike }), refresh: vi.fn() };
  // Hides the helper of the same name above: here it makes the button instead of finding it.
  const heart = (post: PostRecord) => <LikeButton post={post} currentUser={user} visit={visit} />;
  const { show } = showAs(heart(postOf(1)));
  await press('Metti like');
  await screen.findByRole('button', { name: 'Riprova lo stesso like' });
  // The props alone bring the news, as nothing is in a feed here. The checks below do not wait, so
  // the offer must be gone with this drawing.
  show(heart({ ...postOf(1), is_liked: true }));
  expect(screen.getByRole('button', { name: 'Rimuovi like' })).toBeVisible();
  expect(screen.queryByRole('button', { name: 'Riprova lo stesso like' })).toBeNull();
});
