/*
 * Wires posts, a worker's public posts and the news. The first two share one adapter, which is
 * imported statically, while news is fetched on demand and is null unless newsEditorialEnabled is
 * set.
 */
import { createPostAdapter } from '#features/posts/adapter/post.adapter.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import type { ProfilePostService } from '#features/posts/adapter/profilePosts.records.ts';
import { createNewsService } from '#features/posts/news/newsService.adapter.ts';
import { createPostServiceFacade } from '../facades/posts.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const news = () => import('#features/posts/news/news.adapter.ts');

export function postServices({ client, options }: Wiring) {
  // The first screen shows posts, so their adapter alone comes with the start.
  const posts = createPostAdapter(client);
  const { resolve, when } = planCapabilities(
    {
      'news.editorial': lazy(news, (m) => m.createNewsAdapter(client)),
      'worker.public_posts': posts,
    },
    { 'news.editorial': options.newsEditorialEnabled },
  );
  // The switch for activity events does not close the service; it is handed to the facade as an
  // option, and posts work either way.
  const postService: PostService = createPostServiceFacade(posts, {
    activityEvents: options.postActivityEnabled,
  });
  // The declared types make the compiler compare what the adapter offers with what screens expect.
  const workerPublicPostsService: ProfilePostService = resolve('worker.public_posts');
  return {
    newsService: when('news.editorial', createNewsService),
    postService,
    workerPublicPostsService,
  };
}
