/*
 * Redraws a saved hub with the hub layouts, so that the page has its shape before live data
 * arrives. The snapshot's view picks the branch: a work snapshot brings its actions, chosen path
 * and jobs, a company one only the company name. The wrapper is inert, which is why handlers may
 * do nothing and figures may stay blank.
 */
import { JobCardView } from '../cards/JobCardView.tsx';
import { CompanyHubLayout } from './CompanyHubLayout.tsx';
import { CompanyOverview } from './CompanyOverview.tsx';
import { OpportunitySearchForm } from './OpportunitySearchForm.tsx';
import { HubStatsTiles, WorkHubLayout } from './WorkHubLayout.tsx';
import { WorkPathButtons } from './WorkPathButtons.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { HubSnapshot, WorkHubSnapshot } from './savedHub.records.ts';

/**
 * The search form requires a handler, but inside the inert wrapper no press reaches it.
 */
const ignore = () => {};

/**
 * No value is given, so HubStatsTiles draws a blank in each tile and the row keeps its place.
 */
const counters = ['Annunci', 'Candidature', 'Suggerimenti'].map((label) => ({ id: label, label }));

/** The Work or Company hub as it was left; its figures wait for the live one. */
export function CachedHubView({ snapshot }: { snapshot: HubSnapshot }) {
  return (
    <div
      inert
      aria-busy
      role="group"
      aria-label="Attività salvate sul dispositivo"
      data-persistent-work-presentation
    >
      {snapshot.view === 'work' ? (
        <CachedWorkHubView snapshot={snapshot} />
      ) : (
        <CompanyHubLayout companyName={snapshot.company.name}>
          <CompanyOverview />
        </CompanyHubLayout>
      )}
    </div>
  );
}

/**
 * The saved actions decide which parts return: without 'search' there is no form, without
 * 'opportunities' no job list. The layout gets no onAction, so its tiles are disabled too.
 */
function CachedWorkHubView({ snapshot }: { snapshot: WorkHubSnapshot }) {
  const { frame, jobs } = snapshot;
  const { actions, workPath, opportunityScope } = frame;
  // The form lays this over its unfiltered defaults, so the saved path shows with empty words and
  // place.
  const search = { work_path: workPath, opportunity_scope: opportunityScope };
  return (
    <WorkHubLayout
      actions={actions}
      searchContent={
        actions.includes('search') && <OpportunitySearchForm value={search} onSearch={ignore} />
      }
      statsContent={<HubStatsTiles items={counters} />}
      opportunitiesContent={
        actions.includes('opportunities') && (
          <section className="flex flex-col gap-3">
            <SectionHeading>Opportunità</SectionHeading>
            <WorkPathButtons value={workPath} onChange={ignore} />
            {!jobs.length && (
              <p className="text-muted">Nessuna opportunità disponibile per questo percorso.</p>
            )}
            {jobs.map(({ id, title, company_name: author, location, city }) => (
              <JobCardView
                key={id}
                data={{ title, initial: author?.trim()[0], location: location ?? city }}
              />
            ))}
          </section>
        )
      }
      savedContent={<div aria-hidden className="h-24 rounded-lg bg-sunken" />}
    />
  );
}
