/*
 * Renders a saved profile as a still picture of the real page, from the snapshot and picture URLs
 * it is given. `CachedProfileView` first checks that the needed pictures are there, then picks the
 * layout for a company or a worker. Both layouts reuse the hero, tabs and sections of the live
 * profile, with options that switch off what a copy cannot answer, such as counts and visitor
 * actions.
 */
import type { ReactNode } from 'react';
import { CompanyProfileSections } from '#features/company-profile/sections/CompanyProfileSections.tsx';
import { CollaborationCard } from '#features/worker-profile/hero/CollaborationCard.tsx';
import { CompanyProfileHero } from '#features/company-profile/hero/CompanyProfileHero.tsx';
import { FlashProfileCard } from '#features/worker-profile/hero/FlashProfileCard.tsx';
import { ProfileSummaryStrip } from '#features/profile/hero/ProfileSummaryStrip.tsx';
import { WorkerProfileHero } from '#features/worker-profile/hero/WorkerProfileHero.tsx';
import { ProfileColumn } from '#features/profile/page/ProfileColumn.tsx';
import { ProfileTabContent } from '#features/worker-profile/tabs/ProfileTabContent.tsx';
import { ProfileTabsBar } from '#features/profile/tabs/ProfileTabsBar.tsx';
import { ownerTabs, visitorTabs } from '#features/worker-profile/tabs/workerTabs.records.ts';
import {
  assetsOfCopy,
  type OwnerProfileSnapshot,
  type ProfileImages,
} from './savedProfile.records.ts';

export interface CachedProfileViewProps {
  snapshot: OwnerProfileSnapshot;
  images?: ProfileImages;
  presentationMode?: 'owner' | 'visitor';
  /**
   * Used for a worker in owner mode; the company layout ignores it.
   */
  ownerChrome?: ReactNode;
}

/** A profile as its owner left it, or nothing while one of its pictures is missing. */
export function CachedProfileView(props: CachedProfileViewProps) {
  const { snapshot, images = {}, presentationMode = 'owner' } = props;
  const assets = assetsOfCopy(snapshot);
  // A picture counts as needed when the snapshot names an asset for it. A profile without a cover
  // is therefore drawn without one, not held back.
  if ((assets.avatar && !images.avatar) || (assets.cover && !images.cover)) return null;
  // Both are components defined once in this module, so a new render keeps the mounted tree as
  // long as the kind stays the same.
  const Profile = snapshot.kind === 'company' ? SavedCompany : SavedWorker;
  // `inert` keeps clicks and focus out of the whole copy, so the buttons and links inside it do
  // nothing. `aria-busy` tells assistive technology that the content is still to change.
  return (
    <article
      inert
      aria-busy
      aria-label="Profilo salvato sul dispositivo"
      data-persistent-profile-presentation
    >
      <Profile {...props} images={images} isOwner={presentationMode === 'owner'} />
    </article>
  );
}

type SavedProps = CachedProfileViewProps & { images: ProfileImages; isOwner: boolean };

/** A copy keeps no more rows than this, so it cannot know whether there are more. */
const maxRows = 40;
/**
 * Passed as the section access of a worker's copy, which opens all five sections without asking
 * anybody.
 */
const savedSections = {
  technical_skills: true,
  languages: true,
  education: true,
  work_experiences: true,
  portfolio: true,
};

function SavedWorker({ snapshot, images, isOwner, ownerChrome }: SavedProps) {
  const { profile: saved, sections } = snapshot;
  // Spread after the saved fields, so the URLs found on the device replace whatever addresses the
  // copy contains, even when there is none to put in their place.
  const pictures = { profile_image: images.avatar, cover_image: images.cover };
  const profile = { ...saved, ...pictures, id: String(saved.id) };
  // With 12 saved jobs the hero shows 12. With 40 the list may have been cut, so it gets null, as
  // it does when the copy has no such section.
  const jobs = sections.work_experiences?.length;
  return (
    <>
      <WorkerProfileHero
        profile={profile}
        isOwner={isOwner}
        ownerChrome={isOwner && ownerChrome}
        animateIdentity={false}
        unknownCounts
        experienceCount={jobs !== undefined && jobs < maxRows ? jobs : null}
      />
      {isOwner && (
        <ProfileColumn>
          <FlashProfileCard presentationOnly />
          <CollaborationCard presentationOnly />
        </ProfileColumn>
      )}
      <ProfileTabsBar tabs={isOwner ? ownerTabs : visitorTabs} value="profile">
        <ProfileColumn>
          <ProfileTabContent
            activeTab="profile"
            profile={profile}
            sections={sections}
            sectionAccess={savedSections}
            viewMode="cached_presentation"
            presentationActive={false}
            imageReader={{ enabled: false }}
          />
        </ProfileColumn>
      </ProfileTabsBar>
    </>
  );
}

/**
 * The pictures go to the hero alone; the sections below get the profile as it was saved. There is
 * a single tab, and the review count is null because the snapshot is not asked for one.
 */
function SavedCompany({ snapshot: { profile }, images, isOwner }: SavedProps) {
  return (
    <>
      <CompanyProfileHero
        company={{ ...profile, logo_url: images.avatar, cover_image_url: images.cover }}
        isOwner={isOwner}
        canEditBrand={false}
        showVisitorActions={false}
        profileSummaryStrip={<ProfileSummaryStrip embedded reviewCount={null} />}
      />
      <ProfileTabsBar
        tabs={[{ value: 'profile', label: 'Profilo' }]}
        value="profile"
        ariaLabel="Sezioni profilo aziendale"
        uppercase={false}
      >
        <ProfileColumn>
          <CompanyProfileSections company={profile} sectionAccess={{ culture: true }} />
        </ProfileColumn>
      </ProfileTabsBar>
    </>
  );
}
