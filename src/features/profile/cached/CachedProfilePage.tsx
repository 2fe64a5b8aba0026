/*
 * Draws a saved profile page from the snapshot and pictures in `saved`, with `CachedPrimaryPage`
 * as the frame. A request for the preview domain is shown as a visitor would see it, any other as
 * the owner does.
 */
import { OwnerProfileChrome } from '#ui/header/OwnerProfileChrome.tsx';
import type { OwnerProfileSnapshot } from './savedProfile.records.ts';
import type { SavedPageProps } from '#storage/presentation/presentation.records.ts';
import { CachedPrimaryPage } from '#storage/presentation/CachedPrimaryPage.tsx';
import { CachedProfileView } from './CachedProfileView.tsx';

export default function CachedProfilePage({ saved }: SavedPageProps) {
  const { request, scope, images } = saved;
  const isPreview = request.domain === 'profile-preview-owner';
  // Decides both what the frame is told and whether the chrome is passed, so the two cannot
  // disagree.
  const hasOwnHeader = scope.contextType === 'worker' && !isPreview;
  return (
    <CachedPrimaryPage layout="profile" isPreview={isPreview} hasOwnHeader={hasOwnHeader}>
      <CachedProfileView
        snapshot={saved.page as OwnerProfileSnapshot}
        images={{ avatar: images.get('avatar'), cover: images.get('cover') }}
        presentationMode={isPreview ? 'visitor' : 'owner'}
        ownerChrome={hasOwnHeader && <OwnerProfileChrome />}
      />
    </CachedPrimaryPage>
  );
}
