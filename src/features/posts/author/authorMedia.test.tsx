/*
 * Covers what an author's card offers besides the connection: a button for their Reels and a ring
 * for their stories. Fake viewers render ids as text, so a test reads the dialog to learn what was
 * handed over, and calls the captured callbacks to act as the viewer would. Reels start from an
 * availability answer fetched for many authors together, whereas stories are put straight into the
 * query cache. The fake answers can be changed halfway, to follow an open viewer through later
 * news.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { sendWindowEvent } from '#core/page/windowEvents.ts';
import { ephemeralListKey } from '#features/ephemeral/lists/ephemeralLists.records.ts';
import {
  fakeNetwork,
  fakeRuntime,
  settle,
  showWith,
  worker,
} from '#features/ephemeral/runtime/ephemeralRuntime.fixtures.tsx';
import type {
  EphemeralMedia,
  FlashReelViewerProps,
  StoryViewerProps,
} from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { AuthorStoriesButton } from './AuthorStoriesButton.tsx';
import { PostAuthorShortcuts } from './PostAuthorShortcuts.tsx';

let view: ReturnType<typeof fakeScreen>;
beforeEach(() => {
  view = fakeScreen();
});

const reelOf = (id: string, author = 'ada') => ({
  id,
  kind: 'reel',
  state: 'published',
  author_context_type: 'worker',
  author_context_id: author,
});

/** Reels of the authors named in `visible`, page after page. */
function fakeMedia(visible = new Set<string>(), pages: object[] = []) {
  // Looks into `visible` at each call, so a test that changes the set changes the next answer. The
  // reply repeats each target, because the answer is matched against what was asked.
  const availability = vi.fn(async ({ targets }: { targets: readonly ProfileTarget[] }) => ({
    success: true,
    ...worker('me'),
    authors: targets.map((target): object => ({
      ...target,
      has_visible_reels: visible.has(target.context_id),
    })),
  }));
  const toggleLike = vi.fn(async () => ({ liked: true, likes_count: 8 }));
  // Holds the props of the latest render. Tests must read it anew after each step, since callbacks
  // and Reels may have been replaced.
  const shown = { current: null as FlashReelViewerProps | null };
  // Each read of Reels takes the next entry off `pages`, so their order in a test is the order of
  // the reads.
  const media: EphemeralMedia = {
    reelUiService: {
      getAuthorReelAvailability: availability,
      getVisibleFlashReels: vi.fn(async () => ({ success: true, ...pages.shift() })),
      toggleFlashReelLike: toggleLike,
    },
    FlashReelViewer: (props) => {
      shown.current = props;
      // A Reel without a count shows 0, so `r2:8` can come from nothing but the reply to a like.
      const ids = props.reels.map(({ id, likes_count }) => `${id}:${likes_count ?? 0}`);
      return <div role="dialog">{props.loading ? '…' : ids.join(' ') || props.emptyMessage}</div>;
    },
    StoryViewer: ({ stories = [], onStoryViewed, onOpenChange }: StoryViewerProps) => (
      <div role="dialog">
        {stories.map(({ id }) => id).join(' ')}
        <button type="button" onClick={() => onStoryViewed?.(stories[0]!.id!)}>
          Vista
        </button>
        <button type="button" onClick={() => onOpenChange(false)}>
          Chiudi
        </button>
      </div>
    ),
    StoryMedia: () => null,
    HomeEphemeralSections: () => null,
  };
  return { media, visible, availability, toggleLike, shown };
}

async function open(media: EphemeralMedia, ...authors: string[]) {
  const network = fakeNetwork();
  const runtime = fakeRuntime(network.services, worker('me'), media);
  const page = showWith(
    runtime,
    authors.map((id) => (
      <PostAuthorShortcuts
        key={id}
        author={{ ...worker(id), name: id }}
        scope={{ isReady: true, ...worker('me') }}
        accountId="account"
        isCurrent={() => true}
        enabled
      />
    )),
  );
  // All the cards appear within one `act`, which lets their questions be gathered into shared
  // requests.
  await act(async () => {
    for (const bar of document.querySelectorAll('.ql-post-shortcuts')) view.show(bar);
  });
  // Loaded code may ask for something, and an answer may render more, so a single pass could stop
  // halfway.
  for (let turn = 0; turn < 3; turn += 1) {
    await act(() => vi.dynamicImportSettled());
    await settle();
  }
  return { ...page, ...network, runtime };
}
const watch = async () => {
  fireEvent.click(screen.getByRole('button', { name: 'Apri Reel dell’autore' }));
  await settle();
};
const dialog = () => screen.queryByRole('dialog')?.textContent ?? null;

it('asks for thirty authors at a time, and for one’s own Reels too', async () => {
  const { media, availability } = fakeMedia(new Set(['me']));
  await open(media, 'me', ...Array.from({ length: 30 }, (_, n) => `a${n}`));
  // `me` and thirty others make 31 authors: a full request of 30 and a second one with the author
  // left over.
  expect(availability.mock.calls.map(([{ targets }]) => targets.length)).toEqual([30, 1]);
  expect(screen.getAllByRole('button', { name: /Reel/ })).toHaveLength(31);
  // `getByRole` fails on a second match, so this also shows that nobody but `me`, the one in
  // `visible`, can be opened.
  expect(screen.getByRole('button', { name: 'Apri Reel dell’autore' })).toBeEnabled();
});

// Asked about `ada` and `bea`, the spoiled answers hold `bea` alone, `ada` twice, and `ada` with
// `eve`. The last two have the right length, so counting is not enough.
it.each<[string, (authors: object[]) => object[]]>([
  ['fewer authors', (authors) => authors.slice(1)],
  ['an author twice', ([first]) => [first!, first!]],
  ['somebody else', ([first]) => [first!, { ...first, context_id: 'eve' }]],
])('trusts no answer with %s', async (_what, spoil) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { media, availability } = fakeMedia(new Set(['ada']));
  // Kept so that one answer can be spoiled while the retry gets the usual one.
  const answer = availability.getMockImplementation()!;
  availability.mockImplementationOnce(async (command) => {
    const reply = await answer(command);
    return { ...reply, authors: spoil(reply.authors) };
  });
  await open(media, 'ada', 'bea');
  // The answer is refused as a whole: `ada` is unavailable too, although two of the spoiled
  // answers describe her correctly.
  expect(screen.getAllByRole('button', { name: 'Reel non disponibili' })).toHaveLength(2);
  const retries = () => screen.queryAllByRole('button', { name: 'Riprova disponibilità Reel' });
  fireEvent.click(retries()[0]!);
  // Before the answer arrives both retry buttons are still there, so pressing one does not make it
  // vanish under the pointer.
  expect(retries()).toHaveLength(2);
  await settle();
  expect(screen.getByRole('button', { name: 'Apri Reel dell’autore' })).toBeEnabled();
});

it('shows an author’s Reels until none is left, whatever happens meanwhile', async () => {
  // The first page is empty but has a cursor, so reading must go on to the second. The third
  // repeats `r1`, which may appear once in the viewer.
  const { media, visible, toggleLike, shown } = fakeMedia(new Set(['ada']), [
    { reels: [], next_cursor: 'two' },
    { reels: [reelOf('r1')], next_cursor: 'three' },
    { reels: [reelOf('r1'), reelOf('r2')], next_cursor: null },
  ]);
  const { hint } = await open(media, 'ada');
  await watch();
  // One press was enough to get past the empty page.
  expect(dialog()).toBe('r1:0');
  act(() => shown.current!.onLoadMore?.());
  await settle();
  // Index 1 is `r2`, which came with the last page; its like must reach the right Reel in the
  // joined list.
  act(() => shown.current!.onToggleLike?.(shown.current!.reels[1]!));
  await settle();
  expect(dialog()).toBe('r1:0 r2:8');

  await act(async () => hint());
  await settle();
  // News about connections leaves the open viewer, its pages and the new count of likes as they
  // were.
  expect(dialog()).toBe('r1:0 r2:8');
  // From now on the availability answer says that `ada` has no Reels; the event below makes the
  // page find out, and the viewer closes.
  visible.clear();
  await act(async () => {
    sendWindowEvent('flashReelLifecycleChanged', { action: 'deleted', reelId: 'r1' });
  });
  await settle();
  expect(dialog()).toBeNull();
  expect(toggleLike).toHaveBeenCalledWith({ flashReelId: 'r2' });
});

// An empty last page is a valid answer and gets its own words. A Reel of another author or one not
// published makes the page unusable, and the reader is told to try again.
it.each([
  [{ reels: [], next_cursor: null }, 'Questi Reel non sono più disponibili.'],
  [{ reels: [reelOf('r1', 'eve')], next_cursor: null }, 'Reel non disponibili. Chiudi e riprova.'],
  [{ reels: [{ ...reelOf('r1'), state: 'archived' }], next_cursor: null }, /Chiudi e riprova/],
])('says so when there is nothing to watch: %j', async (page, text) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await open(fakeMedia(new Set(['ada']), [page]).media, 'ada');
  await watch();
  expect(dialog()).toMatch(text);
});

it('opens the stories that an author told lately, on one card at a time', async () => {
  const { services } = fakeNetwork();
  const runtime = fakeRuntime(services, worker('me'), fakeMedia().media);
  const card = (id: string) => (
    <AuthorStoriesButton key={id} author={{ ...worker(id), name: id }} isCurrent={() => true}>
      <p>{id} tace</p>
    </AuthorStoriesButton>
  );
  // Negative minutes give a story that has already expired.
  const story = (id: string, author: string, minutes: number) => ({
    id,
    author_context_type: 'worker',
    author_context_id: author,
    expires_at: new Date(Date.now() + minutes * 60_000).toISOString(),
  });
  const { client } = showWith(runtime, ['ada', 'bea', 'cora'].map(card));
  // The cache holds no list yet, so each card shows its children.
  expect(screen.getAllByText(/tace/)).toHaveLength(3);
  await act(async () => {
    const told = [story('s1', 'ada', 5), story('old', 'ada', -5), story('s2', 'bea', 5)];
    // `ada` has one running and one expired story, `bea` one running, `cora` just an expired one.
    client.setQueryData(ephemeralListKey(runtime, 'story'), [...told, story('s3', 'cora', -1)]);
  });
  await settle();
  const [ada, bea] = screen.getAllByRole('button', { name: 'Apri Stories dell’autore' });
  // `cora` keeps her text: an expired story counts as none.
  expect(screen.getAllByText(/tace/)).toHaveLength(1);
  fireEvent.click(ada!);
  expect(dialog()).toContain('s1');
  fireEvent.click(bea!);
  // `dialog` throws if two are open, so reading it shows that the stories of `bea` took the place
  // of those of `ada`.
  expect(dialog()).toContain('s2');
  const isNew = () => bea!.querySelector('.ql-ring')?.getAttribute('data-active');
  expect(isNew()).toBe('true');
  // The fake viewer reports its first story, `s2`. The ring goes out although nothing was read
  // again, because the cached story itself was marked.
  fireEvent.click(screen.getByRole('button', { name: 'Vista' }));
  await settle();
  expect(isNew()).toBe('false');
  fireEvent.click(screen.getByRole('button', { name: 'Chiudi' }));
  expect(dialog()).toBeNull();
});
