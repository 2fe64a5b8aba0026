// The least that a React page can do with the same posts: what the application is measured against.
import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';

/** Left by the benchmark: what opens the backend, and who looks. */
const { headers, context_id } = JSON.parse(localStorage.floor) as {
  /**
   * They go to fetch unchanged; `call` adds none of its own.
   */
  headers: Record<string, string>;
  context_id: string;
};
const viewer = { viewer_context_type: 'worker', viewer_context_id: context_id };

interface Post {
  id: string;
  content: string;
  is_liked: boolean;
  media?: { id: string }[];
  _author: { name: string };
}

async function call<T>(path: string, body: object): Promise<T> {
  const reply = await fetch(path, { method: 'POST', headers, body: JSON.stringify(body) });
  return (await reply.json()) as T;
}

/**
 * Each page needs the cursor of the one before, so they are read in turn: ten times 20 is at most
 * 200 posts. Every page is handed over as it comes, so the first posts can be drawn while later
 * ones are still on their way.
 */
async function readPages(add: (posts: Post[]) => void): Promise<void> {
  let cursor: unknown;
  for (let page = 0; page < 10; page += 1) {
    // On page 0 the spread of 0 adds nothing, so the first request goes without a cursor.
    const payload = { ...viewer, feed_mode: 'community', limit: 20, ...(page && { cursor }) };
    const { items, next_cursor } = await call<{ items: Post[]; next_cursor: unknown }>(
      '/rest/v1/rpc/get_post_feed',
      { payload },
    );
    cursor = next_cursor;
    add(items);
  }
}

function Feed() {
  const [posts, setPosts] = useState<Post[]>([]);
  // The effect runs for the first render only, where `posts` is empty; appending through the
  // updater keeps the pages that came before.
  useEffect(() => void readPages((more) => setPosts((before) => [...before, ...more])), []);
  return posts.map((post) => <Card key={post.id} post={post} />);
}

function Card({ post }: { post: Post }) {
  const [isLiked, setLiked] = useState(post.is_liked);
  // The heart changes before the request is sent, and the reply is not waited for. `isLiked` is
  // the value of this render in both places, so screen and request get the same new state.
  function toggle(): void {
    setLiked(!isLiked);
    const payload = { context_type: 'worker', context_id, post_id: post.id, liked: !isLiked };
    void call('/rest/v1/rpc/manage_post_like', { payload });
  }
  return (
    <article>
      <h2>{post._author.name}</h2>
      <p>{post.content}</p>
      <div>
        {post.media?.map(({ id }) => (
          <Picture key={id} id={id} postId={post.id} />
        ))}
      </div>
      <button type="button" aria-label={isLiked ? 'Rimuovi like' : 'Metti like'} onClick={toggle}>
        {isLiked ? '♥' : '♡'}
      </button>
    </article>
  );
}

/**
 * Asks for its address as soon as it is mounted, even far below the screen; `lazy` can only put
 * off the file itself.
 */
function Picture({ id, postId }: { id: string; postId: string }) {
  const [url, setUrl] = useState<string>();
  useEffect(() => {
    const command = { action: 'get_post_url', id, post_id: postId, ...viewer };
    void call<{ signed_url: string }>('/functions/v1/post-media', command).then((reply) =>
      setUrl(reply.signed_url),
    );
  }, [id, postId]);
  return <img src={url} alt="" loading="lazy" />;
}

createRoot(document.querySelector('main')!).render(<Feed />);
