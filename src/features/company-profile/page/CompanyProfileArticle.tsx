import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { prefersReducedMotion } from '#core/page/motion.ts';
import { useEntryState } from '#core/routing/useEntryState.ts';
import { hasActiveVerifiedBadge } from '#features/worker-profile/hero/companyIdentity.records.ts';
import { ProfileColumn } from '#features/worker-profile/tabs/ProfileColumn.tsx';
import { ProfileTabsBar } from '#features/worker-profile/tabs/ProfileTabsBar.tsx';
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

interface ArticleProps {
  runtime: CompanyProfileRuntime;
  resource: CompanyProfileResource;
  data: CompanyPublicProjection;
  draft: InboundRequestDraft;
}

type Tab = 'profile' | 'jobs' | 'activity';

/** The page itself. It stays mounted through every re-read, with its tab, lists and sheets. */
export function CompanyProfileArticle({ runtime, resource, data, draft }: ArticleProps) {
  const { foreground = true, parts } = runtime;
  const allowed = allowedParts(runtime, data);
  const hasStories = allowed.stories || allowed.reels;
  const tabs: { value: Tab; label: string }[] = [{ value: 'profile', label: 'Profilo' }];
  if (allowed.jobs) tabs.push({ value: 'jobs', label: 'Annunci' });
  if (allowed.posts || hasStories) tabs.push({ value: 'activity', label: 'Attività' });

  // The chosen one is last. A tab is built at its first visit and kept from then on.
  const [visited, setVisited] = useEntryState<readonly Tab[]>('tabs', ['profile']);
  const tab = tabs.find(({ value }) => value === visited.at(-1))?.value ?? 'profile';
  const select = (next: Tab) => setVisited([...visited.filter((one) => one !== next), next]);

  const tabsBlock = useRef<HTMLDivElement>(null);
  function show(next: Tab, anchor?: string): void {
    flushSync(() => select(next));
    const place = anchor ? tabsBlock.current?.querySelector(`#${anchor}`) : tabsBlock.current;
    place?.scrollIntoView({ behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
  }

  const projectsCount = allowed.projects ? data.publicData.projects.length : 0;
  const hasAgreements = data.collective_agreements.length > 0;
  const content = { runtime, resourceKey: resource.key };
  const isActive = (one: Tab) => foreground && tab === one;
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
      <ProfileTabsBar<Tab>
        ref={tabsBlock}
        ariaLabel="Sezioni profilo aziendale"
        uppercase={false}
        tabs={tabs}
        value={tab}
        onValueChange={select}
      >
        <div hidden={tab !== 'profile'}>
          <ProfileColumn>
            <CompanyPublicCards runtime={runtime} data={data} interest={draft.interest} />
          </ProfileColumn>
        </div>
        {allowed.jobs && visited.includes('jobs') && (
          <div hidden={tab !== 'jobs'}>
            <ProfileColumn>
              <CompanyJobsSection {...content} active={isActive('jobs')} />
            </ProfileColumn>
          </div>
        )}
        {visited.includes('activity') && (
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
