/*
 * Runs the inserts of Home from the queries to the cards, with fake services behind them and 24
 * posts around them. Home joins the hooks as a page would: Reels feed the sources, the sources
 * feed the planner, and the planner says what follows each post. The function open prepares the
 * answers, start mounts the page, and shown turns the result into short lines such as "6: n1". The
 * tests then change an answer, a cache entry or a tab and compare those lines. After each change
 * settle must run before anything is compared, as the reads end later.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { Fragment } from 'react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import {
  fakeNetwork,
  fakeRuntime,
  settle,
  showWith,
  worker,
} from '#features/ephemeral/runtime/ephemeralRuntime.fixtures.tsx';
import type { EphemeralMedia } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import {
  directoryCompanyFields,
  directoryWorkerFields,
} from '#features/network/directory/directoryRow.fixtures.ts';
import { buildHomeSnapshot } from '#storage/snapshots/homeSnapshot.ts';
import { idOf, samplePost } from '../../adapter/replies.fixtures.ts';
import { useFeedInserts } from '../../feed/useFeedInserts.ts';
import { fakeNewsService } from '../../news/news.fixtures.ts';
import { insertCards, useHomeInsertSources } from './useHomeInsertSources.tsx';
import { useHomeReels } from './useHomeReels.ts';

// The cards are loaded once before the tests: until they are there, useHomeInsertSources returns
// null and nothing is placed.
await insertCards.load();

const nulls = (names: readonly string[]) => Object.fromEntries(names.map((name) => [name, null]));
/**
 * All directory fields start as null and the later spreads and fields overwrite them, so the order
 * counts.
 */
const workerRow = (id: string) => ({
  ...nulls(directoryWorkerFields),
  ...worker(id),
  id,
  full_name: id,
  opportunity_scope: 'career',
  categories: [],
  available: false,
  available_contract: false,
  weekly_demand_level: 'none',
});
/**
 * The company firm is in each answer, and Home names it among selfIdentities, so it must never
 * show up. The counts follow the ids given.
 */
const found = (ids: readonly string[]) => ({
  ok: true,
  workers: ids.map(workerRow),
  companies: [
    {
      ...nulls(directoryCompanyFields),
      context_type: 'company',
      context_id: 'firm',
      id: 'firm',
      name: 'firm',
      is_verified: false,
    },
  ],
  opportunity_scope: 'career',
  counts: { workers: ids.length, companies: 1 },
  has_more: { workers: false, companies: false },
});
const articleOf = (id: string) => ({
  id,
  title: id,
  source: 'La Bottega',
  summary: '',
  category: 'hr',
  published_date: '2026-03-02',
  url: 'https://bottega.example/a',
});

/**
 * Ids end in the number of the post, from 1 to 24, and the article shows the last two digits as a
 * number: 06 reads as 6.
 */
const posts = Array.from({ length: 24 }, (_, n) => ({ ...samplePost, id: idOf(n + 1) }));

interface HomeProps {
  tab?: 'community' | 'following';
  active?: boolean;
  newsService: ReturnType<typeof fakeNewsService>;
  presentationCache?: PresentationLease | null;
  onProfile?(): void;
}

function Home(props: HomeProps) {
  const { newsService, active = true, presentationCache = null, onProfile = vi.fn() } = props;
  const { tab = 'community' } = props;
  const runtime = useEphemeralRuntime();
  // The sources are null until the reads have ended, so useFeedInserts is called with null at
  // first.
  const sources = useHomeInsertSources({
    runtime,
    reels: useHomeReels(runtime).reels,
    newsService,
    selfIdentities: [{ context_type: 'company', context_id: 'firm' }],
    presentationCache,
    tab,
    active,
    isInteractive: () => true,
    onProfile,
  });
  const inserts = useFeedInserts(sources, posts, tab);
  return (
    <>
      {posts.map(({ id }) => (
        <Fragment key={id}>
          <article>{Number(id.slice(-2))}</article>
          {inserts.insertAfter(id)}
        </Fragment>
      ))}
      {inserts.canPropose && (
        <button type="button" onClick={() => void inserts.propose()}>
          Aggiorna proposte
        </button>
      )}
    </>
  );
}

/**
 * Builds the fakes for one test. They can still be changed before start, which is how a test makes
 * the first read fail.
 */
function open(change: Partial<HomeProps> = {}) {
  const network = fakeNetwork();
  network.search.mockImplementation(async () => ({ data: found(['me', 'ada', 'bea']) }));
  const page = { success: true, ...worker('me'), can_publish: false, has_more: false };
  const list = vi.fn(async () => ({
    data: { ...page, items: ['n1', 'n2'].map(articleOf), next_offset: 2 } as unknown,
  }));
  const write = vi.fn(async () => ({
    data: { success: true, ...worker('me'), article_id: 'n1', revision: 2 },
  }));
  const adapter = { list, publish: write, unpublish: write };
  const newsService = fakeNewsService(adapter);
  const start = async (media: EphemeralMedia | null = null) => {
    const runtime = fakeRuntime(network.services, worker('me'), media);
    const home = <Home newsService={newsService} {...change} />;
    // The first render is inactive on purpose: useSavedPosts remembers the tab of the start only
    // then, and with a page that is active at once no saved copy would be looked at. It also shows
    // that nothing is placed before the posts are there.
    const { show, client } = showWith(runtime, <Home {...home.props} active={false} />);
    expect(shown()).toEqual([]);
    show(runtime, home);
    await settle();
    return {
      client,
      runtime,
      show: (tab: HomeProps['tab']) => show(runtime, <Home {...home.props} tab={tab} />),
    };
  };
  return { ...network, list, newsService, start };
}

/** What stands after which post. */
const shown = () =>
  screen.queryAllByRole('region').map((insert) => {
    // An article is known by its h2 and a person by the title of the row; the heading of the
    // people card is of level 3 and stays out.
    const names = [...insert.querySelectorAll('h2, button .font-semibold.truncate')];
    const after = insert.previousElementSibling!.textContent;
    return `${after}: ${names.map(({ textContent }) => textContent).join(' ')}`;
  });

it('proposes news and people between posts, and never oneself', async () => {
  const onProfile = vi.fn();
  const { start, getStatus } = open({ onProfile });
  await start();
  // The search finds me, ada, bea and firm. The first acts now and the last is an own identity, so
  // two remain.
  expect(shown()).toEqual(['6: n1', '18: ada bea', '24: n2']);
  fireEvent.click(screen.getByRole('button', { name: /bea/ }));
  expect(onProfile).toHaveBeenCalledWith(worker('bea'));
  expect(getStatus).not.toHaveBeenCalled();
});

it('leaves the posts alone when proposals cannot be had', async () => {
  const { start, search, list } = open();
  // Both answers go wrong once only. The queries do not retry by themselves, so the failure is
  // seen, and the button then gets the usual answers. The people answer carries a field too many
  // and is expected to count as failed.
  list.mockRejectedValueOnce(createBackendError(503));
  search.mockResolvedValueOnce({ data: { ...found(['ada']), extra: true } });
  await start();
  expect(screen.getAllByRole('article')).toHaveLength(24);
  expect(shown()).toEqual([]);
  fireEvent.click(screen.getByRole('button', { name: 'Aggiorna proposte' }));
  await settle();
  expect(shown()).toEqual(['6: n1', '18: ada bea', '24: n2']);
});

it('follows what changes: an article that is gone, people who may be connected by now', async () => {
  const { start, newsService, search, hint, services, list } = open();
  await start();
  // Set after the start, so it meets the read that follows the unpublishing. The article n1 must
  // go by the direct change to the cache, while n2 stays because a 503 may pass and the earlier
  // rows are kept.
  list.mockRejectedValueOnce(createBackendError(503));
  const acting = { ...worker('me'), expected_account_id: 'account' };
  const gone = { article_id: 'n1', expected_revision: 1, mutation_id: idOf(1), ...acting };
  await act(async () => {
    await newsService.unpublish(gone);
  });
  await settle();
  expect(shown()).toEqual(['18: ada bea', '24: n2']);

  // This hint carries a reason, and people are read again only for hints without one.
  await act(async () => hint('online'));
  expect(search).toHaveBeenCalledTimes(1);
  // Keeps the new search open until the test answers it, so that the time in between can be looked
  // at.
  let answer = (_reply: object) => {};
  search.mockImplementationOnce(
    () =>
      new Promise((done) => {
        answer = done;
      }),
  );
  // A settled change of one's own connections marks people as outdated. Their rows stay but are
  // disabled, since a stale query disables its card.
  await act(async () => {
    const block = services.networkService.updateContextBlock as (command: object) => unknown;
    await block(acting);
  });
  await settle();
  // Nothing jumps while people are looked up again, but nothing opens either.
  expect(shown()).toEqual(['18: ada bea', '24: n2']);
  expect(screen.getByRole('button', { name: /ada/ })).toBeDisabled();
  // The answer leaves ada out, so her row goes; bea is fresh again and can be pressed.
  await act(async () => answer({ data: found(['bea']) }));
  await settle();
  expect(shown()).toEqual(['18: bea', '24: n2']);
  expect(screen.getByRole('button', { name: /bea/ })).toBeEnabled();
});

it('hears of people again once a channel stands that could not be joined', async () => {
  const { start, search, hint, services, closeStream } = open();
  const subscribe = vi.spyOn(services.notificationService!, 'subscribeNotificationEvents');
  await start();
  expect(search).toHaveBeenCalledTimes(1);
  closeStream();
  // The second argument of the subscription holds onBack. Calling it stands for a channel that is
  // back, which reads people a second time; the hint without a reason makes it three.
  await act(async () => subscribe.mock.lastCall![1].onBack?.());
  await settle();
  expect(search).toHaveBeenCalledTimes(2);
  await act(async () => hint());
  await settle();
  expect(search).toHaveBeenCalledTimes(3);
});

it('pushes no posts apart that were painted from the saved copy', async () => {
  // Only posts 1 to 10 are in the saved copy, so the place after post 6 lies between painted posts
  // and stays empty. The first article moves on to post 24 until proposals are asked for.
  const value = buildHomeSnapshot(posts.slice(0, 10), worker('me'));
  const read = async () => ({ value, storedAt: 0, expiresAt: Infinity, presentationOnly: true });
  const { start } = open({ presentationCache: { read } as unknown as PresentationLease });
  const { show } = await start();
  expect(shown()).toEqual(['18: ada bea', '24: n1']);
  fireEvent.click(screen.getByRole('button', { name: 'Aggiorna proposte' }));
  await settle();
  expect(shown()).toEqual(['6: n1', '18: ada bea', '24: n2']);
  // Another tab, and this one when it is shown anew, were not painted from it.
  for (const tab of ['following', 'community'] as const) {
    // Leaving the first tab clears the remembered start tab for good, so coming back to community
    // no longer holds a place free.
    show(tab);
    await settle();
    expect(shown()).toEqual(['6: n1', '18: ada bea', '24: n2']);
  }
});

it('shows the Reels between posts that are not at the top of Home', async () => {
  const opened = vi.fn();
  const leave = onWindowEvent('openFlashReelViewer', opened);
  const StoryMedia = () => null;
  const { client, runtime } = await open().start({ StoryMedia } as unknown as EphemeralMedia);
  // The first four go to the top of Home and the last is for followers only, which leaves r5 and
  // r6 for the strip.
  const reels = ['r1', 'r2', 'r3', 'r4', 'r5', 'r6', 'private'].map((id) => ({
    id,
    title: id,
    state: 'published',
    privacy: id === 'private' ? 'followers' : 'public',
  }));
  client.setQueryData(ephemeralListKey(runtime, 'reel'), reels);
  await settle();
  // They came after the posts, so they wait to be asked for.
  fireEvent.click(screen.getByRole('button', { name: 'Aggiorna proposte' }));
  await settle();
  const strip = screen.getByRole('region', { name: 'Reel da scoprire' });
  // Each text is the title followed by the words used when there is no author, price or role.
  expect([...strip.querySelectorAll('button')].map((card) => card.textContent)).toEqual([
    'r5ProfiloVesk',
    'r6ProfiloVesk',
  ]);
  fireEvent.click(screen.getByRole('button', { name: /r6/ }));
  // The viewer gets only the Reels of this strip, not the whole list.
  expect(opened.mock.calls[0]![0]).toEqual({ startId: 'r6', reels: reels.slice(4, 6) });
  leave();
});

it('a Reel that was published on another page stands at the top of Home', async () => {
  const media = {} as unknown as EphemeralMedia;
  const runtime = fakeRuntime(fakeNetwork().services, worker('me'), media);
  const Top = () => useHomeReels(useEphemeralRuntime()).headerIds.join();
  const { client, show } = showWith(runtime, null);
  const queryKey = ephemeralListKey(runtime, 'reel');
  client.setQueryData(queryKey, [{ id: 'old' }]);
  // Must follow setQueryData, which would clear the mark again. The hook finds the list
  // invalidated when it mounts, so it shows old for now and chooses anew when another list
  // arrives; otherwise a top once chosen would stay.
  await client.invalidateQueries({ queryKey });
  show(runtime, <Top />);
  expect(screen.getByText('old')).toBeVisible();
  client.setQueryData(queryKey, [{ id: 'new' }, { id: 'old' }]);
  expect(await screen.findByText('new,old')).toBeVisible();
});
