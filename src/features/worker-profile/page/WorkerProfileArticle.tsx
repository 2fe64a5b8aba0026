/*
 * Composes the public profile of a worker: hero, availability cards, optional music and the tabs.
 * It derives from the runtime and the loaded data what the visitor may see, whether the page is
 * active and one visit object that the optional parts share. Pictures are resolved once and the
 * resulting profile goes to the hero, the collaboration card and the tabs. The chosen tab is kept
 * in entry state and checked against the tabs now on offer. A check registered for parking decides
 * whether the page may be kept while it is not in use.
 */
import { useRef } from 'react';
import { useParkable } from '#core/hooks/useParkable.ts';
import { prefersReducedMotion } from '#core/page/motion.ts';
import { useEntryState } from '#core/routing/useEntryState.ts';
import { type IdentityImageOptions, useIdentityImage } from '#storage/images/useIdentityImage.ts';
import { cx } from '#ui/cx.ts';
import { CollaborationCard } from '../hero/CollaborationCard.tsx';
import { FlashProfileCard } from '../hero/FlashProfileCard.tsx';
import { ProfileVisitorActions } from '#features/profile/network/ProfileVisitorActions.tsx';
import { ProfileColumn } from '#features/profile/page/ProfileColumn.tsx';
import { ProfileTabsBar } from '#features/profile/tabs/ProfileTabsBar.tsx';
import { visitorTabs, visitorTabsWithPosts } from '../tabs/workerTabs.records.ts';
import { grantsOf } from '#features/profile/page/audiences.records.ts';
import type { WorkerPublicProjection } from '#features/profile/page/projection.records.ts';
import {
  allowedParts,
  isOwnerPreviewPresentation,
  type ProfileVisit,
  type WorkerProfileRuntime,
} from '#features/profile/page/runtime.records.ts';
import type { WorkerPublicResource } from './useWorkerPublicProfileResource.ts';
import { VisitorTab } from './VisitorTab.tsx';
import { WorkerPublicHero } from './WorkerPublicHero.tsx';

interface ArticleProps {
  runtime: WorkerProfileRuntime;
  resource: WorkerPublicResource;
  data: WorkerPublicProjection;
}

/** The profile itself. It stays mounted through every re-read, with its tab and what is typed in it. */
export function WorkerProfileArticle({ runtime, resource, data }: ArticleProps) {
  const { parts = {}, routeActive = true, foreground = true, canKeepPresentation } = runtime;
  const { availability } = data;
  const access = grantsOf(data.sectionAccess);
  const allowed = allowedParts(runtime, data);
  const isPreview = isOwnerPreviewPresentation(runtime, data);
  // Both must hold: the route is the current one and the page is in the foreground. Missing flags
  // count as true.
  const active = routeActive && foreground;
  // The parts get this one object instead of the whole runtime, so each works with the same
  // target, name and state of activity.
  const visit: ProfileVisit = {
    target: runtime.target,
    name: data.profile.full_name ?? '',
    previewAsVisitor: data.previewAsVisitor === true,
    refreshKey: resource.key,
    active,
    interactive: resource.interactive,
    isInteractive: resource.isInteractive,
    // A function rather than a value, so the answer is that of the moment of asking. A runtime
    // without canKeepPresentation counts as no.
    canKeepReady: () => resource.canKeepPresentationReady() && canKeepPresentation?.() === true,
  };
  const { profile, imageReader } = usePictures(runtime, data, active);

  const tabs = allowed.posts || allowed.stories ? visitorTabsWithPosts : visitorTabs;
  const [chosenTab, setTab] = useEntryState<string>('tab', 'profile');
  // The posts tab can vanish when permissions change. The chosen value is not overwritten, only
  // replaced for display by 'profile', so the choice holds again once the tab returns.
  const tab = tabs.some(({ value }) => value === chosenTab) ? chosenTab : 'profile';
  const tabsBlock = useRef<HTMLDivElement>(null);
  function openExperience(): void {
    // The tab is set first, then the page scrolls to the tabs block, which is mounted whichever
    // tab is shown.
    setTab('experience');
    tabsBlock.current?.scrollIntoView({ behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
  }

  // Only an owner's preview may be parked, and neither on the posts tab nor with a dialog open.
  // The document is queried at the time of the check, because dialogs belong to other components
  // and their state is not known here.
  useParkable(
    runtime.canParkRef,
    () =>
      isPreview &&
      tab !== 'posts' &&
      visit.canKeepReady() &&
      !document.querySelector('[role=dialog][data-state=open]'),
  );

  // Openness must be exactly true, so an unknown value offers no proposal; a part that is not
  // supplied gives nothing either.
  const proposal = (scope: 'flash' | 'career', label: string, isOpenToIt?: boolean) =>
    allowed.proposals && isOpenToIt === true ? parts.proposal?.(visit, scope, label) : null;
  // Either form of availability is enough to offer a career proposal, while a Flash proposal
  // depends on its own flag alone.
  const takesOffers = availability.available_contract || availability.available_for_opportunities;
  // An inactive article is inert but still mounted, which preserves its state. It is also made
  // invisible unless the runtime says that its presentation can be kept.
  return (
    <article
      data-worker-public-profile=""
      aria-label="Profilo pubblico lavoratore"
      inert={!active}
      className={cx(!active && !canKeepPresentation?.() && 'invisible')}
    >
      <WorkerPublicHero
        profile={profile}
        data={data}
        resource={resource}
        animateIdentity={!isPreview}
        onOpenExperience={openExperience}
        visitorActions={
          allowed.visitorActions && (
            <ProfileVisitorActions
              runtime={{
                ...runtime,
                relationship: data.viewerRelationship,
                name: visit.name,
                resourceKey: resource.key,
                active,
                interactive: resource.interactive,
                isInteractive: resource.isInteractive,
                onChanged: resource.settleRelationship,
              }}
            />
          )
        }
      />
      <ProfileColumn>
        {access.availability && access.flash_profile && (
          <FlashProfileCard
            availability={availability}
            proposalAction={proposal('flash', 'Proponi Flash', availability.available_for_flash)}
          />
        )}
        {access.availability && (
          <CollaborationCard
            profile={profile}
            availability={availability}
            proposalAction={proposal('career', 'Collaborazione', takesOffers)}
          />
        )}
        {allowed.music && routeActive && parts.music?.(visit)}
      </ProfileColumn>
      <ProfileTabsBar<string> ref={tabsBlock} tabs={tabs} value={tab} onValueChange={setTab}>
        <VisitorTab
          visit={visit}
          parts={parts}
          allowed={allowed}
          activeTab={tab}
          profile={profile}
          sections={data.sections}
          sectionAccess={access}
          reviewsSummary={data.reviewsSummary}
          viewMode={data.viewMode}
          previewAsVisitor={visit.previewAsVisitor}
          anonymousMode={runtime.anonymous}
          presentationActive={active}
          imageReader={{ ...imageReader, enabled: tab === 'experience' }}
        />
      </ProfileTabsBar>
    </article>
  );
}

/** The profile with the addresses of its pictures, and how its other pictures are read. */
function usePictures(runtime: WorkerProfileRuntime, data: WorkerPublicProjection, active: boolean) {
  const { profile } = data;
  // The same options serve the avatar and the cover here and are returned for the other pictures.
  // The caller adds its own enabled flag, so those are read only on the experience tab.
  const imageReader: IdentityImageOptions = {
    service: runtime.profileService,
    accountId: runtime.accountId,
    contextId: profile.id,
    viewerContextType: runtime.scope.context_type,
    viewerContextId: runtime.scope.context_id,
    viewMode: data.viewMode,
    previewAsVisitor: data.previewAsVisitor === true,
    active,
  };
  // Both the asset id and the stored address are passed, so the hook has what it needs for either
  // way of naming a picture.
  const avatar = useIdentityImage({
    ...imageReader,
    assetId: profile.profile_image_asset_id,
    legacyUrl: profile.profile_image,
  });
  const cover = useIdentityImage({
    ...imageReader,
    assetId: profile.cover_image_asset_id,
    legacyUrl: profile.cover_image,
  });
  const pictures = { profile_image: avatar.url, cover_image: cover.url };
  // The order of the spreads matters: the resolved addresses come after the profile and replace
  // its stored ones. Spread the other way round, the stored addresses would win.
  return { profile: { ...profile, ...pictures, contact_info: data.contactInfo }, imageReader };
}
