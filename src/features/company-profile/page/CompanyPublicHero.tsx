/*
 * Draws the hero of a company's page and holds the overlays that open from it: connections,
 * reviews, and the logo or cover preview. The projection comes in already read; `allowedParts`
 * turns it, together with the runtime, into what this viewer may open, and `useBrandImages` swaps
 * in the image addresses before the company is handed on. The summary strip and the pictures set
 * one shared `open` state, and each overlay compares itself with it. Jobs open nothing here: their
 * click goes back to the parent through `onJobsClick`.
 */
import { useState } from 'react';
import { CompanyProfileHero } from '#features/company-profile/hero/CompanyProfileHero.tsx';
import { ProfileSummaryStrip } from '#features/profile/hero/ProfileSummaryStrip.tsx';
import { ProfileNetworkSheet } from '#features/profile/network/ProfileNetworkSheet.tsx';
import { PublicConnectionsSheet } from '#features/company-profile/network/PublicConnectionsSheet.tsx';
import { useStillOnline } from '#features/profile/page/useStillOnline.ts';
import { useIdentityImage } from '#storage/images/useIdentityImage.ts';
import { CompanyReviewsSection } from '../content/CompanyReviewsSection.tsx';
import { CompanyRequestsDialog } from '../requests/CompanyRequestsDialog.tsx';
import { CompanyVisitorActionsEntry } from '../requests/CompanyVisitorActions.tsx';
import type { InboundRequestDraft } from '../requests/useInboundRequestDraft.ts';
import { ImagePreviewDialog } from './ImagePreviewDialog.tsx';
import type { CompanyPublicProjection, PublicCompany } from './projection.records.ts';
import { allowedParts, type CompanyProfileRuntime, isVisitor } from './runtime.records.ts';
import type { CompanyProfileResource } from './useCompanyPublicProfileResource.ts';

interface HeroProps {
  runtime: CompanyProfileRuntime;
  resource: CompanyProfileResource;
  data: CompanyPublicProjection;
  draft: InboundRequestDraft;
  onJobsClick(): void;
}

/** The top of the page, with all that opens from it. */
export function CompanyPublicHero({ runtime, resource, data, draft, onJobsClick }: HeroProps) {
  const { capabilities, counts, reviewsSummary } = data;
  // Numbers and clicks follow different rules. The jobs count needs only the `jobs` capability,
  // while its click also needs section access and a signed-in reader with the content service. A
  // viewer can therefore see a count that does not respond to taps.
  const allowed = allowedParts(runtime, data);
  const isOnline = useStillOnline({
    data,
    // Judges whichever projection the hook hands over by the same rule as the rest of the page, so
    // a later reading in which any of the four signs behind `onlineDot` is not true no longer
    // counts as online.
    isOnline: (latest) => allowedParts(runtime, latest).onlineDot,
    active: resource.interactive,
    read: resource.readAgain,
  });
  // The hero, the visitor actions, the requests dialog and the previews below take this copy.
  // Using `data.company` for one of them would bypass the addresses resolved for this viewer.
  const company = useBrandImages(runtime, data.company);
  // One value for four overlays, so opening one replaces another and two can't be open together.
  // Null means all are closed.
  const [open, setOpen] = useState<'connections' | 'reviews' | 'logo' | 'cover' | null>(null);
  const close = () => setOpen(null);
  // Without the capability the summary is dropped even if the reply carried one: the strip then
  // gets a null count and an undefined rating.
  const reviews = capabilities.reviews ? reviewsSummary : null;
  // Worked out on every render, but used only while `open` is 'logo' or 'cover'; for other values
  // the logo branch is a harmless default. A company without a name gives the alt "Cover di
  // azienda" for a cover and an empty one for a logo, for which the dialog has its own title.
  const picture =
    open === 'cover'
      ? {
          imageUrl: company.cover_image_url,
          alt: `Cover di ${company.name || 'azienda'}`,
          emptyLabel: 'Nessuna cover',
        }
      : { imageUrl: company.logo_url, alt: company.name ?? '', emptyLabel: 'Nessun logo' };
  return (
    <>
      <CompanyProfileHero
        company={company}
        normalizedWebsite={allowed.website ? company.website : null}
        isOnline={isOnline}
        onOpenLogoPreview={() => setOpen('logo')}
        onOpenCoverPreview={() => setOpen('cover')}
        showVisitorActions={isVisitor(runtime)}
        visitorActions={
          <>
            <CompanyVisitorActionsEntry runtime={runtime} company={company} page={resource} />
            <CompanyRequestsDialog company={company} draft={draft} />
          </>
        }
        profileSummaryStrip={
          <ProfileSummaryStrip
            embedded
            connectionCount={counts?.connections}
            radarCount={counts?.radar}
            jobsCount={capabilities.jobs ? counts?.jobs : null}
            reviewCount={reviews?.count ?? null}
            rating={reviews?.average}
            onConnectionsClick={allowed.connections ? () => setOpen('connections') : undefined}
            onJobsClick={allowed.jobs ? onJobsClick : undefined}
            onReviewsClick={allowed.reviews ? () => setOpen('reviews') : undefined}
          />
        }
      />
      <ProfileNetworkSheet
        metric="reviews"
        description="Recensioni professionali pubblicate con il consenso di chi le ha scritte."
        open={open === 'reviews' && allowed.reviews}
        onOpenChange={close}
      >
        <CompanyReviewsSection
          runtime={runtime}
          resourceKey={resource.key}
          active={runtime.foreground}
        />
      </ProfileNetworkSheet>
      {allowed.connections && (
        <PublicConnectionsSheet
          open={open === 'connections'}
          onOpenChange={close}
          runtime={{
            ...runtime,
            accountId: runtime.accountId!,
            service: runtime.networkService!,
            // Asked at the moment of the call. A runtime without this check counts as interactive;
            // only an explicit false stops it.
            isInteractive: () => runtime.isInteractive?.() !== false,
            onProfile: (path) => runtime.navigation?.onProfile(path),
          }}
        />
      )}
      {(open === 'logo' || open === 'cover') && (
        <ImagePreviewDialog open onOpenChange={close} {...picture} />
      )}
    </>
  );
}

/** The company with the addresses at which this viewer gets its logo and cover. */
function useBrandImages(runtime: CompanyProfileRuntime, company: PublicCompany) {
  // What the two image requests below have in common: who looks, and on behalf of which company
  // the image is shown. `viewMode` is set just for anonymous viewers, and `as const` keeps the
  // literal types of the fixed strings.
  const reader = {
    service: runtime.mediaService,
    accountId: runtime.accountId,
    contextType: 'company',
    contextId: company.id,
    viewerContextType: runtime.scope.context_type,
    viewerContextId: runtime.scope.context_id,
    viewMode: runtime.anonymous ? 'anonymous_visitor' : undefined,
    active: runtime.foreground,
  } as const;
  const logo = useIdentityImage({
    ...reader,
    assetId: company.logo_asset_id,
    legacyUrl: company.logo_url,
  });
  const cover = useIdentityImage({
    ...reader,
    assetId: company.cover_asset_id,
    legacyUrl: company.cover_image_url,
  });
  // A shallow copy with two fields replaced, so the projection held by the resource stays
  // unchanged.
  return { ...company, logo_url: logo.url, cover_image_url: cover.url };
}
