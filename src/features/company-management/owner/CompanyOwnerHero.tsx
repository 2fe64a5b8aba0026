/*
 * Renders the top of the managed company page: the hero with its figures, then the status tiles
 * and their notes. Buttons change nothing here, they ask `open` for a dialog. The radar, jobs and
 * review figures come from a preview read of the public profile, while the tiles are computed from
 * the section data the page already holds.
 */
import { asViewer } from '#core/identity/actingScope.ts';
import { useOwnerChrome } from '#core/page/layoutContexts.ts';
import { CompanyOwnerStatusTiles } from '#features/company-profile/page/CompanyOwnerStatusTiles.tsx';
import { hasActiveVerifiedBadge } from '#features/company-profile/hero/companyIdentity.records.ts';
import { CompanyProfileHero } from '#features/company-profile/hero/CompanyProfileHero.tsx';
import { ProfileSummaryStrip } from '#features/profile/hero/ProfileSummaryStrip.tsx';
import { useOwnPublicPage } from '#features/profile/page/useOwnPublicPage.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { readOnlyText } from '../section/section.records.ts';
import type { CompanyDialog, CompanyOwnerRuntime, CompanySection } from './owner.records.ts';
import type { OwnerPage } from './useOwnerPage.ts';
import type { CompanySections } from './useCompanySections.ts';

export function CompanyOwnerHero(props: { page: OwnerPage; onJobsClick?: () => void }) {
  const { company, permissions, runtime, images, open } = props.page;
  const { networkRuntime, onCreateStory } = runtime;
  const isOwner = permissions.role === 'owner';
  const canEdit = permissions.can_edit_profile;
  // Takes a whole dialog value, unlike the helper of the same name in CompanyOwnerStatus, which
  // takes a section.
  const opens = (dialog: CompanyDialog) => () => open(dialog);
  // May be missing, so every figure below reads it with `?.`. The jobs count is null both without
  // this profile and when its jobs capability is off, which keeps "not known" apart from a real 0.
  const shown = usePublicPage(runtime);
  // The image addresses are spread in after the company and so replace its own `logo_url` and
  // `cover_image_url`; the other order would undo that. Story creation needs both the edit
  // permission and a creator callback.
  return (
    <CompanyProfileHero
      company={{ ...company, logo_url: images.logo, cover_image_url: images.cover }}
      isOwner={isOwner}
      ownerChrome={useOwnerChrome()}
      canEditBrand={canEdit}
      normalizedWebsite={company.website}
      onEditBrand={opens({ kind: 'section', section: 'brand' })}
      onOpenLogoPreview={opens({ kind: 'picture', of: 'logo' })}
      onOpenCoverPreview={opens({ kind: 'picture', of: 'cover' })}
      storyRuntime={{ canCreateStory: canEdit && !!onCreateStory, openStoryCreator: onCreateStory }}
      profileSummaryStrip={
        <ProfileSummaryStrip
          embedded
          connectionCount={runtime.connectionCount}
          radarCount={shown?.counts?.radar}
          jobsCount={shown?.capabilities.jobs ? shown.counts?.jobs : null}
          reviewCount={shown?.reviewsSummary?.count ?? null}
          rating={shown?.reviewsSummary?.average}
          onConnectionsClick={networkRuntime && opens({ kind: 'network', metric: 'connections' })}
          onRadarClick={networkRuntime && opens({ kind: 'network', metric: 'radar' })}
          onJobsClick={props.onJobsClick}
          onReviewsClick={isOwner ? runtime.parts.reviews && opens({ kind: 'reviews' }) : undefined}
        />
      }
    />
  );
}

/**
 * Reads the acting company's own profile through the public read, marked as a preview, so the
 * hero's figures come from that answer and not from the management data.
 */
function usePublicPage(runtime: CompanyOwnerRuntime) {
  const { acting, profileService, active } = runtime;
  return useOwnPublicPage(runtime, active, () =>
    profileService.getPublicProfile({
      context_type: 'company',
      context_id: acting.context_id,
      ...asViewer(acting),
      public_preview: true,
    }),
  );
}

/**
 * Condenses the reality card to the few values its status tile takes.
 */
function realitySummaryOf({ reality, realityAudience }: CompanySections) {
  const card = reality.data?.card;
  // Without reality data there is no summary. The tiles are told of that case separately, through
  // `isRealityUnread`.
  if (!card) return null;
  // The narrower of the section's audience and the card's own.
  const audiences = [realityAudience, card.visibility];
  // One limited value is enough, and 'private' is tested before this flag. 'public' with
  // 'connections' gives 'followers'; 'followers' with 'private' gives 'private'.
  const isLimited = audiences.includes('followers') || audiences.includes('connections');
  const days = card.response_target_days;
  // A card at record version 0 still gets a summary, but not as available. The type test on the
  // days keeps a target of 0, which a truthiness test would turn into null.
  return {
    available: card.record_version > 0,
    status: card.publication_status,
    published: card.publication_status === 'published',
    visibility: audiences.includes('private') ? 'private' : isLimited ? 'followers' : 'public',
    response_target_days: typeof days === 'number' ? days : null,
  };
}

/**
 * Counts the rows whose status is among those given. For rows 'declared', 'verified' and one
 * without a status, asking for 'declared' and 'verified' gives 2 and asking for 'verified' alone
 * gives 1.
 */
const countOf = (rows: readonly { status?: string | null }[], ...statuses: string[]) =>
  rows.filter(({ status }) => statuses.includes(status ?? '')).length;

/**
 * Shows the tiles to every role, with a note above them for a paused company and one below for
 * someone who cannot edit the profile.
 */
export function CompanyOwnerStatus({ page }: { page: OwnerPage }) {
  const { company, permissions, sections, runtime, open } = page;
  // Undefined until the agreements are there, and then the tiles get no summary. An empty list is
  // truthy and gives a summary of 0 and 0. Verified agreements are part of the configured count
  // too.
  const agreements = sections.ccnl.data?.agreements;
  // An empty list gives a count of 0, a missing one gives null.
  const projects = sections.projects.data?.projects;
  const opens = (section: CompanySection) => () => open({ kind: 'section', section });
  return (
    <>
      {company.lifecycle_state === 'paused' && (
        <Note tone="amber" title="Azienda in pausa">
          Gli altri vedono soltanto il nome: annunci e post sono nascosti. Chi ne ha la proprietà
          può riattivarla dalle Impostazioni.
        </Note>
      )}
      <CompanyOwnerStatusTiles
        hideUnavailable
        capabilities={{
          reality: runtime.realityService !== null,
          collective_agreements: true,
          projects: true,
        }}
        realitySummary={realitySummaryOf(sections)}
        isRealityUnread={!sections.reality.data}
        collectiveAgreementSummary={
          agreements && {
            configured_count: countOf(agreements, 'declared', 'verified'),
            verified_count: countOf(agreements, 'verified'),
          }
        }
        projectsCount={projects ? countOf(projects, 'active', 'urgent') : null}
        isVerified={hasActiveVerifiedBadge(company)}
        isOwner={permissions.role === 'owner'}
        onRealityClick={opens('reality')}
        onCcnlClick={opens('ccnl')}
        onProjectsClick={opens('projects')}
        onVerificationClick={opens('verification')}
      />
      {!permissions.can_edit_profile && (
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
        <Note role="status">{readOnlyText}</Note>
      )}
    </>
  );
}
