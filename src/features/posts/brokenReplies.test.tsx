/*
 * Checks that each screen fed by a post or news reply survives malformed replies. Every case draws
 * a screen with a good sample, remembers its content, then refetches once for each mutation of
 * that sample. After a last good reply the screen must show what it showed at first, with no alert
 * left. Cases share the fake services and differ in query key, sample and drawing function.
 */
import { act, screen } from '@testing-library/react';
import type { ReactElement } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { mutationsOf } from '#backend/mutations.fixtures.ts';
import type { Services } from '#backend/services.records.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import InlineComments from '#features/composer/comments/InlineComments.tsx';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import { activityText } from './activity/activity.records.ts';
import type { PostService } from './adapter/postService.records.ts';
import {
  idOf,
  sampleActivity,
  sampleFeedPage,
  samplePost,
  samplePostDetail,
  sampleReplies,
} from './adapter/replies.fixtures.ts';
import { fakePosts, mediaAddress, showAs } from './card/card.fixtures.tsx';
import PostDetailPage from './detail/PostDetailPage.tsx';
import type { PostDetailRuntime } from './detail/postDetail.records.ts';
import { HomeFeed, type HomeFeedProps } from './feed/HomeFeedList.tsx';
import LikesSheet from './interactions/LikesSheet.tsx';
import type { NewsRuntime } from './news/NewsList.tsx';
import News from './news/NewsPage.tsx';
import { fakeNewsService } from './news/news.fixtures.ts';
import { PostPoll } from './polls/PostPoll.tsx';

// Silences the warnings that broken replies may cause, which would otherwise fill the test output.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
});

const user = { id: 'giulia' };
const acting = { context_type: 'worker', context_id: 'g1' } as const;
const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;
const activeContext = { ...emptyActiveContext('giulia'), ...acting, isReady: true };

/**
 * Together with the sample activity this gives the post three kinds of entry, so mutations reach
 * likes and reposts as well.
 */
const liked = { ...sampleActivity, id: `like:${idOf(50)}`, kind: 'like', text: null };
const shared = { ...liked, id: `repost:${idOf(51)}`, kind: 'repost' };
const lively = {
  ...samplePost,
  activity: { version: 1, items: [sampleActivity, liked, shared] },
};
/**
 * The text of the sample activity as the screen words it, kept so that it can be taken out of the
 * comparison.
 */
const lastly = activityText(sampleActivity);
/**
 * Poll and media are null on the outer post, while the nested original keeps those of the sample.
 */
const repost = {
  ...lively,
  id: idOf(40),
  is_repost: true,
  poll: null,
  media: null,
  original_post_id: samplePost.id,
  original_post: { ...samplePost, id: idOf(41) },
};
const postWorkflow = fakePosts<PostWorkflow>({ getPostUrl: mediaAddress });
const { pollState, commentsPage } = sampleReplies;
/**
 * The given replies are spread last and so replace the defaults; each screen overrides just the
 * call it tests. The activity subscription stays silent: its stop function does nothing and its
 * ready promise never settles.
 */
const posts = (replies: Parameters<typeof fakePosts>[0]): PostService => ({
  ...fakePosts<PostService>({ getPoll: pollState, getComments: commentsPage, ...replies }),
  subscribePostActivityEvents: () =>
    Object.assign(() => {}, { ready: new Promise<void>(() => {}) }),
  isPostActivityReady: () => true,
});

/**
 * A drawing function gets a function rather than a value, because the reply has to change after
 * the screen was drawn.
 */
type Answer = () => unknown;
/** With the beginning of the key under which the reply is kept. */
const screens: [string, string, object, (answer: Answer) => ReactElement][] = [
  [
    'the feed',
    'feed',
    { ...sampleFeedPage, items: [lively, repost], activity_snapshot: null },
    (getFeedPosts) => (
      <HomeFeed
        {...({} as HomeFeedProps)}
        user={user}
        activeContext={activeContext}
        feedMode="community"
        services={
          { postService: posts({ getFeedPosts }), postWorkflow } as Partial<Services> as Services
        }
        makeCopy={null}
        insertSources={null}
        viewActive
        isInteractive={() => true}
      />
    ),
  ],
  ...[lively, repost].map((post): (typeof screens)[0] => [
    `the page of ${post === repost ? 'a repost' : 'a post'}`,
    'post-detail',
    { ...samplePostDetail, post },
    (getDetail) => (
      <PostDetailPage
        runtime={
          {
            user,
            scope: activeContext,
            postId: post.id,
            service: posts({ getDetail }),
            postWorkflow,
            foreground: true,
            origin: 'here',
            requestOrigin: null,
          } as Partial<PostDetailRuntime> as PostDetailRuntime
        }
      />
    ),
  ]),
  [
    'a discussion',
    'comments',
    commentsPage,
    (getComments) => (
      <InlineComments
        post={samplePost}
        scope={scope}
        service={posts({ getComments })}
        workflow={{} as PostWorkflow}
      />
    ),
  ],
  [
    'a list of likes',
    'post-likes',
    sampleReplies.likesPage,
    (getLikes) => (
      <LikesSheet postId={samplePost.id} service={posts({ getLikes })} open onClose={() => {}} />
    ),
  ],
  [
    'a poll',
    'post-poll',
    pollState,
    (getPoll) => <PostPoll post={samplePost} service={posts({ getPoll })} />,
  ],
  [
    'the news',
    'news',
    { ...sampleReplies.newsPage, ...acting },
    (list) => (
      <News
        runtime={
          {
            service: fakeNewsService({
              // The news service wraps its reply in data, so the mutations apply to what is inside
              // and the wrapper stays whole.
              list: async () => ({ data: list() }),
            }),
            accountId: 'giulia',
            acting: { ...acting, expected_account_id: 'giulia' },
            scope: activeContext,
            initialCategories: [],
            foreground: true,
            canParkRef: { current: null },
          } as Partial<NewsRuntime> as NewsRuntime
        }
      />
    ),
  ],
];

// The long timeout is needed because one test reads all mutations of its sample in turn and waits
// for the screen to settle after each.
it.each(screens)(
  '%s outlives every broken reply',
  async (_name, root, sample, draw) => {
    // The fake service reads this variable at the time of the call, so assigning it changes the
    // next reply without drawing again.
    let answer: unknown = sample;
    const { client } = showAs(draw(() => answer));
    // Ends after two idle turns in a row. A running request sets the count back to 0, so a request
    // that starts in the turn after another ended is waited for too.
    const settle = async () => {
      // What was read may ask for more.
      for (let idle = 0; idle < 2; idle = client.isFetching() ? 0 : idle + 1) {
        // A timer lets pending promises finish first, and act applies the state updates they
        // cause.
        await act(() => new Promise((done) => setTimeout(done)));
      }
    };
    /** Activity that cannot be trusted leaves the screen, and costs the post nothing else. */
    const content = () =>
      [...document.querySelectorAll('article, li, a, [aria-label=Sondaggio] [aria-pressed]')].map(
        ({ textContent }) => textContent.replace(lastly, ''),
      );
    await settle();
    // Parts of a card come with code of their own.
    await act(() => vi.dynamicImportSettled());
    // Parts that have just loaded may send requests of their own, so the first content is taken
    // only after those.
    await settle();
    const good = content();
    // Without this, a screen that drew nothing would equal itself at the end and the test would
    // pass.
    expect(good.join()).not.toBe('');

    const read = async (reply: unknown) => {
      answer = reply;
      // The key is matched by its beginning, so the root alone reaches the query whatever scope or
      // id follows. A failed refetch does not reject here, and the loop goes on with the next
      // mutation.
      await act(() => client.refetchQueries({ queryKey: [root] }));
      await settle();
    };
    // Nothing is compared between the mutations. A crash of the screen shows at the end, when the
    // good reply can no longer bring the content back.
    for (const { value } of mutationsOf(sample)) await read(value);
    // What does not fit may leave the screen, but for no longer than the next good reply.
    await read(sample);
    // The feed may hold posts back behind a button for new ones. Screens without that button go
    // straight on.
    const missed = screen.queryByRole('button', { name: /nuov[oi] post/ });
    if (missed) act(() => missed.click());
    await settle();
    // Text and order of articles, list items, links and poll options must all be as before, apart
    // from the activity text that was taken out.
    expect(content()).toEqual(good);
    expect(screen.queryByRole('alert')).toBeNull();
  },
  60_000,
);
