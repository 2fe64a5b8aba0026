/*
 * Draws the saved Home page from a snapshot: the frame goes to the Home view, and each saved post
 * becomes a card inside it. All parts share one map of saved pictures, and nothing is requested
 * here.
 */
import { IdentityPill } from '#ui/header/IdentityPill.tsx';
import type { HomeSnapshot } from '#storage/snapshots/home.records.ts';
import type { SavedPageProps } from '#storage/presentation/presentation.records.ts';
import { CachedHomeView } from './CachedHomeView.tsx';
import { CachedPost } from './CachedPost.tsx';
import { CachedPrimaryPage } from '#storage/presentation/CachedPrimaryPage.tsx';

export default function CachedHomePage({ saved, displayName }: SavedPageProps) {
  // The cast checks nothing, so this component must be given a Home snapshot, and one that has a
  // frame.
  const { frame, items } = saved.page as HomeSnapshot;
  // Only somebody who can choose is told as whom they act.
  const { composer } = frame!;
  // Without a mode label there is no pill, though the composer still has a name.
  const identity = frame!.modeLabel && (
    <IdentityPill isCompany={composer.contextType === 'company'} name={composer.name} />
  );
  return (
    <CachedPrimaryPage identityControl={identity}>
      <CachedHomeView frame={frame} images={saved.images} displayName={displayName}>
        {items.map((post) => (
          <CachedPost key={post.id} post={post} images={saved.images} />
        ))}
      </CachedHomeView>
    </CachedPrimaryPage>
  );
}
