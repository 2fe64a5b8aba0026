/*
 * Checks that the runtime can load a public profile at all, then derives the key under which the
 * page is mounted.
 */
import { codeError } from '#core/data/errors.ts';
import { objectKey } from '#core/data/keyedRuns.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { CompanyPublicProfilePage } from './page/CompanyPublicProfilePage.tsx';
import { type CompanyProfileRuntime, viewerKey } from './page/runtime.records.ts';

/** A company's page for visitors. Another viewer, company or service gets a new page. */
export function CompanyPublicProfile(runtime: CompanyProfileRuntime) {
  if (!runtime.scope || !runtime.profileService?.getPublicProfile) {
    throw codeError('INVALID_COMPANY_PROFILE_RUNTIME');
  }
  // The empty object serves only as an identity: it is tied to this list, and objectKey turns it
  // into the React key. A service left out of the list would not bring a new page when it changes.
  const page = useForParts(
    [
      viewerKey(runtime),
      runtime.profileService,
      runtime.publicContentService,
      runtime.chatService,
      runtime.mediaService,
      runtime.inboundService,
      runtime.insightService,
      runtime.networkService,
      runtime.notificationService,
    ],
    () => ({}),
  );
  return <CompanyPublicProfilePage key={objectKey(page)} runtime={runtime} />;
}
