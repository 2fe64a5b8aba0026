/*
 * Lays out the loaded profile: hero, cards, tools, then the tabs with their content. The chosen
 * tab is held by the resume state of the route rather than by React state, and one set of image
 * options serves the portrait, the cover and the tab content. Edits leave through `selectSection`
 * or `open`, so the dialogs themselves are drawn elsewhere. The view also offers itself for
 * retention while nothing lies over it.
 */
import { useReducer, useRef } from 'react';
import { prefersReducedMotion } from '#core/page/motion.ts';
import { useUiResume } from '#core/routing/uiResume.tsx';
import { CollaborationCard } from '#features/worker-profile/hero/CollaborationCard.tsx';
import { FlashProfileCard } from '#features/worker-profile/hero/FlashProfileCard.tsx';
import { ProfileColumn } from '#features/profile/page/ProfileColumn.tsx';
import { ProfileTabsBar } from '#features/profile/tabs/ProfileTabsBar.tsx';
import { ownerTabs } from '#features/worker-profile/tabs/workerTabs.records.ts';
import { type IdentityImageOptions, useIdentityImage } from '#storage/images/useIdentityImage.ts';
import type { OwnerDialog, OwnerVisit, WorkerOwnerRuntime } from './owner.records.ts';
import { OwnerHero } from './OwnerHero.tsx';
import { OwnerTab } from './OwnerTab.tsx';
import { useOwnerViewRetention } from './useOwnerViewRetention.ts';
import type { WorkerEditor } from './useWorkerEditorData.ts';
import { WorkerOwnerTools } from './WorkerOwnerTools.tsx';

interface WorkerOwnerViewProps {
  runtime: WorkerOwnerRuntime;
  editor: WorkerEditor;
  visit: OwnerVisit;
  dialog: OwnerDialog | null;
  open(dialog: OwnerDialog): void;
}

/** It stays mounted through reads and saves, so that scroll position, tab and pictures do too. */
export function WorkerOwnerView({ runtime, editor, visit, dialog, open }: WorkerOwnerViewProps) {
  const { profile, selectSection } = visit;
  const { scope, routeActive = true } = runtime;

  const resume = useUiResume({ scope, routeKey: '/ProfiloLavoratore' });
  // The tab is read from `resume`, which is not React state here, so a saved change needs this
  // counter to cause a render.
  const [, renderAgain] = useReducer((turn: number) => turn + 1, 0);
  const tab = resume.tab ?? 'profile';
  // Renders again only when `saveTab` reports success; otherwise the current tab stays.
  function selectTab(next: string): void {
    if (resume.saveTab(next)) renderAgain();
  }
  const tabsBlock = useRef<HTMLDivElement>(null);
  // Selects the tab first and then brings the tab block into view, jumping instead of gliding for
  // people who prefer reduced motion.
  function openExperience(): void {
    selectTab('experience');
    tabsBlock.current?.scrollIntoView({ behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
  }

  // Retention is off under an open dialog, on the agenda tab and while the route is inactive.
  useOwnerViewRetention({
    runtime,
    editor,
    enabled: routeActive && !dialog && tab !== 'agenda',
    showsActivity: tab === 'activity',
  });

  // The context is the profile itself, while the viewer is the acting scope. Both image hooks add
  // their own `assetId` to this, and `OwnerTab` narrows it with `enabled`.
  const imageReader: IdentityImageOptions = {
    service: runtime.service,
    accountId: runtime.accountId,
    contextId: profile.id,
    viewerContextType: scope.context_type,
    viewerContextId: scope.context_id,
    viewMode: 'owner',
    owner: true,
    active: visit.active,
  };
  // The resulting addresses replace `profile_image` and `cover_image` in the copy of the profile
  // given to the hero.
  const avatar = useIdentityImage({ ...imageReader, assetId: profile.profile_image_asset_id });
  const cover = useIdentityImage({ ...imageReader, assetId: profile.cover_image_asset_id });
  // Any status but `pending` counts as settled, so a picture that ends without an image does not
  // hold the page back. `undefined` rather than `false` leaves the attribute out altogether.
  const isPainted = (avatar.status !== 'pending' && cover.status !== 'pending') || undefined;

  return (
    <div
      data-persistent-page-ready={isPainted}
      data-ui-navigation-ready="true"
      data-owner-profile-ready="true"
    >
      <OwnerHero
        runtime={runtime}
        profile={{ ...profile, profile_image: avatar.url, cover_image: cover.url }}
        saving={editor.saving}
        open={open}
        onOpenExperience={openExperience}
      />
      <ProfileColumn>
        <FlashProfileCard
          isOwner
          availability={profile}
          onEditFlash={() => selectSection('flash')}
        />
        <CollaborationCard
          isOwner
          profile={profile}
          availability={profile}
          onEdit={() => selectSection('contract')}
        />
        <WorkerOwnerTools runtime={runtime} isSaving={editor.saving} open={open} />
      </ProfileColumn>
      <ProfileTabsBar<string>
        ref={tabsBlock}
        tabs={ownerTabs}
        value={tab}
        onValueChange={selectTab}
      >
        <ProfileColumn>
          <OwnerTab {...{ runtime, editor, visit, tab, imageReader, open }} />
        </ProfileColumn>
      </ProfileTabsBar>
    </div>
  );
}
