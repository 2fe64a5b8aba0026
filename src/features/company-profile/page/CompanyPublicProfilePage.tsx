/*
 * Decides what a company's page paints from the state of one reading: a skeleton, an error, a
 * saved copy, the full article or a notice that the company is at rest. The resource hook supplies
 * data, error and key; the request draft, the view report and the registration of one's own page
 * all hang on these. Once there is something to paint, a failed reading adds a reconnection notice
 * below it instead of replacing it.
 */
import { use, useEffect } from 'react';
import { hasStatus } from '#core/data/refusals.ts';
import { PagePresentationContext } from '#core/page/layoutContexts.ts';
import { CachedProfilePresentation } from '#features/profile/cached/CachedProfilePresentation.tsx';
import { ProfileReconnection, ProfileUnavailable } from '#features/profile/page/ProfileNotices.tsx';
import { CompanyIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { useInboundRequestDraft } from '../requests/useInboundRequestDraft.ts';
import { CompanyProfileArticle } from './CompanyProfileArticle.tsx';
import { CompanyProfileSkeleton } from './CompanyProfileSkeleton.tsx';
import { isOperating, type PublicCompany } from './projection.records.ts';
import { type CompanyProfileRuntime, isOwnCompany, isVisiting } from './runtime.records.ts';
import { useCompanyProfileViewTracking } from './useCompanyProfileViewTracking.ts';
import { useCompanyPublicProfileResource } from './useCompanyPublicProfileResource.ts';

export function CompanyPublicProfilePage({ runtime }: { runtime: CompanyProfileRuntime }) {
  const resource = useCompanyPublicProfileResource(runtime);
  const { data, phase, key, cachedPresentation, retry } = resource;
  // True only with data at hand, which is why `data!` is sound in the draft's arguments. For the
  // draft a company is gone when its data says it is paused or closed; with no data, only a 404
  // says so, and other errors leave the question open.
  const isVisit = isVisiting(runtime, data);
  // Held here, above all that a failed read removes: the answer to a send must find it.
  const draft = useInboundRequestDraft({
    accountId: runtime.accountId,
    scope: runtime.scope,
    companyId: runtime.target.context_id,
    company: isVisit ? data!.company : null,
    isGone: data ? !isOperating(data.company) : hasStatus(404)(resource.error),
    service: runtime.inboundService,
  });
  // The key changes with the viewer or the company, so each new pair is reported once. Null holds
  // the report back for anonymous viewers, previews, the company itself and companies not at work.
  useCompanyProfileViewTracking(runtime, isVisit ? key : null);

  const presentation = use(PagePresentationContext);
  // Needs real data: a saved copy alone does not register the page.
  const isOwnView = data !== null && isOwnCompany(runtime);
  useEffect(() => {
    // What `register` returns becomes the effect's cleanup, run when the key changes or the page
    // goes. Without a context there is nothing to register and nothing to undo.
    if (isOwnView) return presentation?.register(key);
  }, [presentation, isOwnView, key]);

  // Past this point either `data` or `cachedPresentation` exists, and the assertion on the
  // snapshot below relies on it.
  if (!data && !cachedPresentation) {
    return phase === 'error' ? (
      <ProfileUnavailable error={resource.error} busy={resource.isReading} onRetry={retry} />
    ) : (
      <CompanyProfileSkeleton />
    );
  }
  const hasFailed = resource.error !== null;
  // A saved copy that no live page is about to replace is all that will be painted.
  const isPainted = data !== null || hasFailed || undefined;
  // Undefined leaves both attributes out of the DOM; false would be written as the text "false"
  // and still match a selector that tests for their presence.
  return (
    <div data-persistent-page-ready={isPainted} data-ui-navigation-ready={isPainted}>
      {!data ? (
        <CachedProfilePresentation
          snapshot={cachedPresentation!}
          localImages={runtime.localImages}
          presentationMode="visitor"
        />
      ) : isOperating(data.company) ? (
        <CompanyProfileArticle {...{ runtime, resource, data, draft }} />
      ) : (
        <RestingCompany company={data.company} />
      )}
      {hasFailed && <ProfileReconnection busy={resource.isReading} onRetry={retry} />}
    </div>
  );
}

/**
 * Reached when the state is given and is not 'active'. Only 'closed' gets the grey closing text;
 * another value reads as a pause.
 */
function RestingCompany({ company }: { company: PublicCompany }) {
  const isClosed = company.lifecycle_state === 'closed';
  return (
    <section aria-label="Azienda non operativa" className="pt-24">
      <Empty
        isPage
        icon={CompanyIcon}
        title={company.name}
        text={
          <span className="mt-2 flex flex-col items-center gap-3">
            <output>
              <StatusPill tone={isClosed ? 'grey' : 'amber'}>
                {isClosed
                  ? 'Azienda chiusa · Attività cessata'
                  : 'Azienda temporaneamente in pausa'}
              </StatusPill>
            </output>
            <span>Nuove attività e candidature non sono disponibili.</span>
          </span>
        }
      />
    </section>
  );
}
