/*
 * Lays out a company's public page: hero, status tiles, and tabs for the profile, the jobs and the
 * activity. `allowedParts` decides what this viewer may see, and that decides in turn which tabs
 * there are and what they hold. Hero and tiles can switch the tab through `show`. The lists of
 * jobs and posts get the key of the page's resource, so that they are read again with it.
 */
import { hasActiveVerifiedBadge } from '#features/company-profile/hero/companyIdentity.records.ts';
import { ProfileColumn } from '#features/profile/page/ProfileColumn.tsx';
import { ProfileTabsBar } from '#features/profile/tabs/ProfileTabsBar.tsx';
import { CompanyJobsSection } from '../content/CompanyJobsSection.tsx';
import { CompanyPostsSection } from '../content/CompanyPostsSection.tsx';
import { realityAnchor } from '../reality/realityLabels.records.ts';
import type { InboundRequestDraft } from '../requests/useInboundRequestDraft.ts';
import { projectsAnchor } from '../sections/items.records.ts';
import { CompanyOwnerStatusTiles } from './CompanyOwnerStatusTiles.tsx';
import { CompanyPublicCards } from './CompanyPublicCards.tsx';
import { CompanyPublicHero } from './CompanyPublicHero.tsx';
import type { CompanyPublicProjection } from './projection.records.ts';
import { allowedParts, type CompanyProfileRuntime } from './runtime.records.ts';
import type { CompanyProfileResource } from './useCompanyPublicProfileResource.ts';
import { useCompanyTabs } from './useCompanyTabs.ts';

interface ArticleProps {
  runtime: CompanyProfileRuntime;
  resource: CompanyProfileResource;
  data: CompanyPublicProjection;
  draft: InboundRequestDraft;
}

/** The page itself. It stays mounted through every re-read, with its tab, lists and sheets. */
export function CompanyProfileArticle({ runtime, resource, data, draft }: ArticleProps) {
  const { foreground = true, parts } = runtime;
  const allowed = allowedParts(runtime, data);
  // Stories and reels share one part of the activity tab, so either is enough to draw it.
  const hasStories = allowed.stories || allowed.reels;
  // The activity tab is offered if there are posts, stories or reels to show; the profile tab is
  // not among the conditions, as it is always built.
  const { tab, isBuilt, show, bar } = useCompanyTabs({
    jobs: allowed.jobs,
    activity: allowed.posts || hasStories,
  });

  // Projects that may not be seen count as none. With 0 the tile gets no handler, so it cannot
  // lead to an anchor with nothing under it.
  const projectsCount = allowed.projects ? data.publicData.projects.length : 0;
  const hasAgreements = data.collective_agreements.length > 0;
  // Shared by both lists. A new `key` makes them read again without being mounted anew.
  const content = { runtime, resourceKey: resource.key };
  // A list is active only while its tab is chosen and the page is in the foreground; `foreground`
  // counts as true when left out. With tab "jobs" and the page in the background, neither list is
  // active.
  const isActive = (one: typeof tab) => foreground && tab === one;
  // A built tab is hidden, not unmounted, when another is chosen, which keeps its state. The tiles
  // get no `isOwner`, so they read as for a visitor whoever is looking. Stories are drawn by a
  // function from `parts`; without it their place stays empty.
  return (
    <article aria-label="Profilo pubblico aziendale">
      <CompanyPublicHero {...{ runtime, resource, data, draft }} onJobsClick={() => show('jobs')} />
      <ProfileColumn>
        <CompanyOwnerStatusTiles
          hideUnavailable
          capabilities={data.capabilities}
          realitySummary={data.realitySummary}
          collectiveAgreementSummary={data.collectiveAgreementSummary}
          projectsCount={projectsCount}
          isVerified={hasActiveVerifiedBadge(data.company)}
          onProjectsClick={projectsCount > 0 ? () => show('profile', projectsAnchor) : undefined}
          onCcnlClick={hasAgreements ? () => show('profile', realityAnchor) : undefined}
        />
      </ProfileColumn>
      <ProfileTabsBar {...bar}>
        <div hidden={tab !== 'profile'}>
          <ProfileColumn>
            <CompanyPublicCards runtime={runtime} data={data} interest={draft.interest} />
          </ProfileColumn>
        </div>
        {isBuilt('jobs') && (
          <div hidden={tab !== 'jobs'}>
            <ProfileColumn>
              <CompanyJobsSection {...content} active={isActive('jobs')} />
            </ProfileColumn>
          </div>
        )}
        {isBuilt('activity') && (
          <div hidden={tab !== 'activity'}>
            <ProfileColumn>
              {hasStories &&
                parts?.stories?.({
                  stories: allowed.stories,
                  reels: allowed.reels,
                  active: isActive('activity'),
                })}
              {allowed.posts && <CompanyPostsSection {...content} active={isActive('activity')} />}
            </ProfileColumn>
          </div>
        )}
      </ProfileTabsBar>
    </article>
  );
}
