/*
 * Draws a saved Home from the snapshot alone: the frame goes around the posts, and both look up
 * their pictures in the same `saved.images`.
 */
import type { HomeSnapshot } from '../../snapshots/home.records.ts';
import type { SavedPageProps } from '../presentation.records.ts';
import { CachedHomeView } from './CachedHomeView.tsx';
import { CachedPost } from './CachedPost.tsx';
import { CachedPrimaryPage } from './CachedPrimaryPage.tsx';

export default function SavedHome({ saved, displayName }: SavedPageProps) {
  // The cast checks nothing at run time, so the page must already be a Home snapshot.
  const { frame, items } = saved.page as HomeSnapshot;
  return (
    <CachedPrimaryPage>
      <CachedHomeView frame={frame} images={saved.images} displayName={displayName}>
        {items.map((post) => (
          <CachedPost key={post.id} post={post} images={saved.images} />
        ))}
      </CachedHomeView>
    </CachedPrimaryPage>
  );
}
