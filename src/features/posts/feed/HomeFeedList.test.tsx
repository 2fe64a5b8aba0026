/*
 * Mounts the whole HomeFeed over a fake backend and compares the posts drawn with those expected.
 * A test usually opens the list, changes the posts or the failure of the shared feed object,
 * causes another read and looks again. The card is replaced by a bare article, so what is tested
 * is the list, its rows and its queries. Visibility comes from a fake screen that tests drive by
 * hand. After each action the helpers wait until no query is fetching, since assertions made
 * earlier would see the old list.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { StrictMode } from 'react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { Services } from '#backend/services.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import type { ManualRefreshTarget, PresentationLease } from '#core/identity/screenRuntime.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import type { PostRecord } from '../adapter/post.records.ts';
import type { PostCardProps } from '../card/usePostCard.ts';
import { busy, fakeFeed, postOf } from './feed.fixtures.ts';
import { invalidateFeedScope } from './feedQueries.adapter.ts';
import { HomeFeed, type HomeFeedProps } from './HomeFeedList.tsx';
import { patchPost } from './postPatch.adapter.ts';

/**
 * The mock factory below runs before ordinary constants of this module exist, so the spy has to be
 * hoisted with it.
 */
const drawn = vi.hoisted(() => vi.fn());
vi.mock('../card/PostCard.tsx', async () => {
  const { memo } = await import('react');
  return {
    PostCard: memo(({ post }: PostCardProps) => {
      // Counts renders, not posts: memo skips a card whose props are the same, and StrictMode
      // renders one twice.
      drawn(post.content);
      return <article>{post.content}</article>;
    }),
    PostCardSkeleton: () => <p>Caricamento post</p>,
  };
});

/**
 * Must name the same account and context as user and activeContext: HomeFeed builds its scope from
 * those two, while the tests reach its cached queries through this one.
 */
const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
const activeContext = {
  ...emptyActiveContext('giulia'),
  isReady: true,
  context_type: 'worker',
  context_id: 'g1',
} as const;
const user = { id: 'giulia' };
/**
 * Counts down, newest first, as the fake backend expects: posts(7) gives 7 to 1, posts(7, 6) gives
 * 7 and 6.
 */
const posts = (from: number, to = 1) =>
  Array.from({ length: from - to + 1 }, (_, n) => postOf(from - n));

let view: ReturnType<typeof fakeScreen>;
let client: QueryClient;
beforeEach(() => {
  view = fakeScreen();
  // Rows outside the first screen begin as far posts without an article, which shown() would miss;
  // the tall window leaves room for long lists.
  vi.stubGlobal('innerHeight', 30_000);
  HTMLElement.prototype.scrollIntoView = () => {};
  // A new client for each test, or pages cached by one would turn up in the next.
  client = new QueryClient();
  drawn.mockReset();
});

async function open(feed = fakeFeed(...posts(7)), change: Partial<HomeFeedProps> = {}) {
  // Filled by HomeFeed once it is mounted, so tests may call refresh only after open() has
  // returned.
  const refreshRef = { current: null as ManualRefreshTarget | null };
  const list = (
    <StrictMode>
      <QueryClientProvider client={client}>
        <MemoryRouter>
          <HomeFeed
            user={user}
            activeContext={activeContext}
            feedMode="community"
            services={{ postService: feed } as unknown as Services}
            postCallbacks={{} as HomeFeedProps['postCallbacks']}
            activityAuthority="rights"
            makeCopy={null}
            insertSources={null}
            manualRefreshRef={refreshRef}
            manualRefreshKey="key"
            presentationCache={null}
            viewActive
            isInteractive={() => true}
            onBeginAnew={() => {}}
            {...change}
          />
        </MemoryRouter>
      </QueryClientProvider>
    </StrictMode>
  );
  render(list);
  await settle();
  return { feed, refreshRef };
}
const settle = () =>
  act(async () => {
    const pause = () => new Promise((done) => setTimeout(done, 5));
    // Pauses before it asks, because a fetch begun by an effect may not count yet; the pause after
    // the loop lets the last answer be rendered.
    do await pause();
    while (client.isFetching());
    await pause();
  });
/**
 * Cuts off "Post ", so "Post 7" becomes "7". Far posts have no article and are left out.
 */
const shown = () => screen.queryAllByRole('article').map((post) => post.textContent!.slice(5));
const press = async (name: string | RegExp) => {
  fireEvent.click(screen.getByRole('button', { name }));
  await settle();
};
const readAgain = async () => {
  invalidateFeedScope(client, scope);
  await settle();
};

it('loads page after page and keeps all posts when the next page fails', async () => {
  const { feed } = await open();
  expect(shown()).toEqual(['7', '6', '5']);
  feed.failure = busy;
  await press('Carica altri 20 post');
  expect(shown()).toEqual(['7', '6', '5']);
  expect(screen.getByRole('alert')).toHaveTextContent(
    'Non è stato possibile caricare altri post. Puoi riprovare.',
  );
  feed.failure = null;
  await press('Riprova caricamento');
  expect(shown()).toEqual(['7', '6', '5', '4', '3', '2']);
  expect(screen.queryByRole('alert')).toBeNull();
  // Posts 7 to 2 are loaded and only 1 is left, so has_more is false and the button goes with this
  // page.
  await press('Carica altri 20 post');
  expect(shown()).toHaveLength(7);
  expect(screen.queryByRole('button')).toBeNull();
});

it('keeps the posts when they cannot be read again, unless the person may not see them', async () => {
  const remove = vi.fn(async () => true);
  const write = vi.fn(async () => true);
  const cache = { remove, write } as unknown as PresentationLease;
  const makeCopy = (items: readonly PostRecord[]) => items.map(({ id }) => id);
  const { feed } = await open(undefined, { presentationCache: cache, makeCopy });
  expect(write).toHaveBeenCalledWith(expect.objectContaining({ domain: 'home', key: 'community' }));
  feed.failure = busy;
  await readAgain();
  expect(shown()).toHaveLength(3);
  feed.failure = null;
  // The retry brings the same three posts. Forgetting earlier writes proves that the copy is
  // written again because of the new read time alone.
  write.mockClear();
  await press('Feed non aggiornato. Riprova');
  expect(screen.getByRole('status')).toBeEmptyDOMElement();
  expect(write).toHaveBeenCalled();

  expect(remove).not.toHaveBeenCalled();
  // A 503 left both the posts and the copy alone; a 403 is a refusal, which must empty the list
  // and delete the copy.
  feed.failure = createBackendError(403);
  await readAgain();
  expect(shown()).toEqual([]);
  expect(screen.getByRole('alert')).toHaveTextContent('Impossibile caricare il feed.');
  expect(remove).toHaveBeenCalledWith({ domain: 'home', key: 'community' });
  feed.failure = null;
  await press('Riprova');
  expect(shown()).toHaveLength(3);
});

it('announces what others publish, and shows at once what one published oneself', async () => {
  const { feed, refreshRef } = await open();
  feed.posts = posts(9);
  await readAgain();
  expect(shown()).toEqual(['7', '6', '5']);
  await press('2 nuovi post');
  expect(shown().slice(0, 3)).toEqual(['9', '8', '7']);

  feed.posts = posts(10);
  await readAgain();
  await screen.findByRole('button', { name: '1 nuovo post' });
  // Written from the context that is reading, g1. It appears without a press and takes the waiting
  // post 10 along, so the order stays 11, 10, 9.
  const own = postOf(11, { author_context_id: 'g1', _author: null });
  feed.posts = [own, ...posts(10)];
  await readAgain();
  expect(shown().slice(0, 3)).toEqual(['11', '10', '9']);

  feed.posts = [postOf(12), own, ...posts(10)];
  // A pull calls news.show() once the reads are done, so post 12 needs no button.
  await act(async () => refreshRef.current!.refresh({ assertCurrent: () => {} }));
  await settle();
  expect(shown()[0]).toBe('12');
});

it('keeps the place of whoever reads, however many others have published', async () => {
  const { feed } = await open();
  // The first page now ends at 15 and does not reach 7. Counting 17 to 8 as new takes further
  // pages, and with 7, 6 and 5 that makes 13 posts.
  feed.posts = posts(17);
  await readAgain();
  expect(shown()).toEqual(['7', '6', '5']);
  await press('10 nuovi post');
  expect(shown()).toHaveLength(13);
});

it('begins anew where nothing is left of what somebody was reading', async () => {
  const onBeginAnew = vi.fn();
  const { feed } = await open(undefined, { onBeginAnew });
  // Thirty posts above 7 still leave the reader's place intact; the 83 of the next step do not,
  // and the list restarts at 90 without a press.
  feed.posts = posts(37);
  await readAgain();
  expect(onBeginAnew).not.toHaveBeenCalled();
  feed.posts = posts(90);
  await readAgain();
  expect(onBeginAnew).toHaveBeenCalled();
  expect(shown()[0]).toBe('90');
});

it('keeps new posts waiting when the first post on screen goes', async () => {
  const { feed } = await open();
  feed.posts = posts(9);
  await readAgain();
  // Post 7 is the border between what was read and what waits. Without it, 9 and 8 must still wait
  // instead of sliding in above 6.
  act(() => patchPost(client, scope, postOf(7).id, null));
  await settle();
  expect(shown()).toEqual(['6', '5']);
  await press('2 nuovi post');
  expect(shown()).toEqual(['9', '8', '6', '5']);
});

it('reads a post that new ones pushed off its page when somebody comes to it', async () => {
  const { feed } = await open();
  // Post 5 is gone from the backend, but the first page now holds 8, 7 and 6, so reading that page
  // alone cannot tell.
  feed.posts = [postOf(8), ...posts(7, 6), ...posts(4)];
  await readAgain();
  expect(shown()).toEqual(['7', '6', '5']);
  const comeTo = async (text: string) => {
    // The parent of the article is the element FeedRow watches; showing it leads to onNear.
    act(() => view.show(screen.getByText(text).parentElement!));
    await settle();
  };
  feed.getFeedPosts.mockClear();
  await comeTo('Post 6');
  expect(feed.getFeedPosts).not.toHaveBeenCalled();
  await comeTo('Post 5');
  expect(shown()).not.toContain('5');
});

it('tells whoever follows the feed of a pull', async () => {
  const { refreshRef } = await open();
  const pulled = vi.fn();
  // onWindowEvent returns its own remover, which runs even when an assertion fails.
  onTestFinished(onWindowEvent('pullToRefresh', pulled));
  await act(async () => refreshRef.current!.refresh({ assertCurrent: () => {} }));
  expect(pulled).toHaveBeenCalledOnce();
});

it('draws only the card of the post that changed', async () => {
  await open();
  drawn.mockClear();
  act(() => patchPost(client, scope, postOf(6).id, { content: 'Post 6, corretto' }));
  await settle();
  // A set, since StrictMode doubles the calls; a redraw of any other card would add its text.
  expect(new Set(drawn.mock.calls.flat())).toEqual(new Set(['Post 6, corretto']));
});

it('keeps of posts far away no more than what they are about, and of one in use everything', async () => {
  await open();
  const [first, second] = screen.getAllByRole('article').map((post) => post.parentElement!);
  // Matches the inUse selector of FeedRow, which keeps such a row drawn when it leaves the screen.
  second!.querySelector('article')!.setAttribute('aria-busy', 'true');
  act(() => {
    // A height of 0 means that the whole page is hidden, and FeedRow then changes nothing.
    view.hide(first!, 0);
  });
  expect(shown()).toHaveLength(3);
  act(() => {
    view.hide(first!, 240);
    view.hide(second!, 240);
  });
  expect(shown()).toEqual(['6', '5']);
  expect(first).toHaveTextContent(/^Sara ContiLavoratore.*Post 7$/);
  expect(first!.firstElementChild).toHaveStyle({ height: '240px' });
  act(() => view.show(first!));
  // Drawing goes through the queue, which needs one frame to learn where the page is and another
  // to draw.
  await vi.waitFor(() => expect(shown()).toEqual(['7', '6', '5']));
});

it('says what an empty tab is for', async () => {
  await open(fakeFeed(), { feedMode: 'following' });
  expect(screen.getByText('Costruisci il tuo feed')).toBeVisible();
  expect(screen.getByRole('button', { name: 'Scopri persone' })).toBeEnabled();
});

it('leads from the empty feed into the composer, also when that came later than its picture', async () => {
  const composer = document.body.appendChild(document.createElement('div'));
  composer.id = 'vesk-composer';
  await open(fakeFeed());
  const button = screen.getByRole('button', { name: 'Crea un post' });
  const live = document.createElement('div');
  live.id = composer.id;
  live.innerHTML = '<textarea></textarea>';
  // The element that was there at render time leaves the document before the click, so the focus
  // must go to whatever bears the id at that moment.
  composer.replaceWith(live);
  fireEvent.click(button);
  expect(live.firstElementChild).toHaveFocus();
  live.remove();
});
