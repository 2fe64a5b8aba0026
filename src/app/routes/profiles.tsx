/*
 * Finds out which profile an address means and renders it. The paths are a kept preview of the
 * person's own worker page, a profile by id, a profile by alias, and a redirect for companies that
 * come back to an owner's address. The first three end in `renderProfile`, which passes companies
 * on to their own module and gives a worker's page the parts that other features supply.
 * `openTarget` is the common source for the target, both in guards and in rendering.
 */
import { type ReactNode, Suspense } from 'react';
import { AliasProfileResolver } from '#app/links/AliasProfileResolver.tsx';
import { parsePublicProfileEntry } from '#app/links/publicProfileEntry.ts';
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { isOwnerProfileQuery, ownerProfilePath, type ProfileTarget } from '#core/routing/paths.ts';
import { ProfileEphemeralSection } from '#features/ephemeral/stories/ProfileEphemeralSection.tsx';
import type { ProfileParts } from '#features/profile/page/runtime.records.ts';
import { lazyView } from '#ui/lazyView.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { renderCompanyProfile } from './companyProfile.tsx';
import { renderProposal } from './applications.tsx';
import { inCompany, inWorker, type KeptScreen, type PlainScreen } from './entries.ts';
import { renderProfileMusic } from './music.tsx';
import { PublicEvidenceReader, visitorProofParts } from './proofs.tsx';

/**
 * The page and the reader that stands around its tabs are fetched side by side, so the page does
 * not stop a second time for the reader's code. If either import fails, the whole load fails.
 */
const WorkerPublicProfile = lazyView(async () => {
  const [page] = await Promise.all([
    import('#features/worker-profile/WorkerPublicProfile.tsx'),
    PublicEvidenceReader.preload(),
  ]);
  return { default: page.WorkerPublicProfile };
});
const ProfilePosts = lazyView(() => import('#features/profile/posts/ProfilePostsSection.tsx'));
// Every author on Home leads here.
void afterFirstPage.then(WorkerPublicProfile.preload);

const loading = 'Caricamento profilo…';
/**
 * A blocked profile gives null just like an address without a target, so guards need no separate
 * test for it.
 */
const openTarget = ({ chat }: Shell) => (chat.profileBlocked ? null : chat.profileTarget);

export const preview: KeptScreen = {
  name: 'worker-preview',
  loading,
  // The chain ends in the id itself, so the screen exists only with an owned worker. The `!` in
  // `render` relies on this.
  when: (shell) => inWorker(shell) && shell.scope.role === 'owner' && shell.ownedWorkerId,
  // The path is shared with other people's profiles, and only the person's own id means this
  // screen. `render` uses the owned id rather than the open target, because a hidden screen is
  // rendered while the address may point elsewhere.
  at: (shell) => openTarget(shell)?.context_id === shell.ownedWorkerId,
  render: (shell, slot) =>
    renderProfile(shell, { context_type: 'worker', context_id: shell.ownedWorkerId! }, slot),
};

/** The worker's own page, come back to as a company: that one has a page of its own. */
export const ownAsCompany: PlainScreen = {
  // Both must hold: a company that looks at an ordinary profile address stays where it is.
  when: (shell) => inCompany(shell) && isOwnerProfileQuery(shell.location.search),
  redirect: ownerProfilePath('company'),
};

export const byId: PlainScreen = {
  loading,
  when: openTarget,
  // The `!` holds because `when` asks the same function with the shell, and a null target means
  // the screen does not apply.
  render: (shell) => renderProfile(shell, openTarget(shell)!),
};

export const byAlias: PlainScreen = {
  loading,
  // The address gives only an alias here, so the target is not known at this point. The resolver
  // hands it to `renderProfile` once it has one, and from there the path is the same as for an id.
  render: (shell) => (
    <AliasProfileResolver
      entry={parsePublicProfileEntry(shell.location)}
      identityKey={shell.actingKey}
      service={shell.services.aliasService}
      renderProfile={(target) => renderProfile(shell, target)}
    />
  ),
};

/**
 * Only `preview` passes a slot. For the other callers `routeActive` and `canParkRef` are
 * undefined, which tells the page that it is not kept. Companies leave on the first line, so
 * everything after it may assume a worker, including the parts built from `context_id`.
 */
function renderProfile(shell: Shell, target: ProfileTarget, slot?: KeptSlot): ReactNode {
  if (target.context_type === 'company') return renderCompanyProfile(shell, target);
  const { services, runtime } = shell;
  return (
    <WorkerPublicProfile
      accountId={shell.accountId}
      authGeneration={shell.auth.authGeneration}
      scope={shell.scope}
      target={target}
      ownedWorkerId={shell.ownedWorkerId}
      foreground={shell.publicForeground}
      routeActive={slot?.active}
      canParkRef={slot?.canParkRef}
      isInteractive={shell.isInteractive}
      canKeepPresentation={runtime.keepSessionView}
      presentationCache={runtime.presentationCache}
      localImages={runtime.localImages}
      profileService={services.workerProfileService}
      referenceService={services.referenceService}
      networkService={services.networkService}
      chatService={services.chatService}
      navigation={shell.chat}
      parts={workerProfileParts(shell, target.context_id)}
    />
  );
}

/** What other features show on a worker's page. */
function workerProfileParts(shell: Shell, workerId: string): ProfileParts {
  // The parts are functions that the page calls with its visit, so target and activity are those
  // of the moment of the call. `workerId` is needed earlier, to decide which proof parts exist at
  // all.
  return {
    ...visitorProofParts(shell, workerId),
    // `isOwner` is false even when people preview their own page, since that page shows what
    // visitors see.
    music: ({ target, active }) =>
      renderProfileMusic(shell, { workerId: target.context_id, isOwner: false, active }),
    proposal: (visit, scope, label) => renderProposal(shell, visit, scope, label),
    ...(shell.ephemeralEnabled && {
      // Without `ephemeralEnabled` the key is absent, so the page can tell that there is no such
      // part.
      stories: ({ target }) => (
        <ProfileEphemeralSection profileActivity targetType="worker" targetId={target.context_id} />
      ),
    }),
    // The posts have their own boundary, so `Loading` takes only their place while the code
    // arrives and the rest of the profile stays. The visit's `refreshKey` becomes the
    // `resourceKey`, which ties the posts to the page's own refresh.
    posts: (visit) => (
      <Suspense fallback={<Loading />}>
        <ProfilePosts
          service={shell.services.workerPublicPostsService}
          localImages={shell.runtime.localImages}
          accountId={shell.accountId}
          authGeneration={shell.auth.authGeneration}
          viewerContextType={shell.scope.context_type!}
          viewerContextId={shell.scope.context_id!}
          targetId={visit.target.context_id}
          previewAsVisitor={visit.previewAsVisitor}
          resourceKey={visit.refreshKey}
          foreground={visit.active}
          interactive={visit.interactive}
        />
      </Suspense>
    ),
  };
}
