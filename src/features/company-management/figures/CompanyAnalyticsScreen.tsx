/*
 * Lets a company choose a period and reads its analytics for it. The account, the scope and the
 * period together form the resource key, so a change in any of them asks for other figures. The
 * key stays null until the scope is known and belongs to a company, and the early returns explain
 * these two states. After that the page shows a skeleton, an error or the figures; if a value is
 * held beside an error, both are shown.
 */
import { useEffect, useState } from 'react';
import { useResource } from '#core/hooks/useResource.ts';
import { contextScopeKey, type ScopeBinding } from '#core/identity/scope.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { type AnalyticsPeriod, analyticsPeriodOptions } from './analytics.records.ts';
import { AnalyticsFigures, loadCompanyAnalyticsCharts } from './AnalyticsFigures.tsx';
import { FiguresPage, FiguresSkeleton } from './FiguresPage.tsx';

interface AnalyticsProps extends ScopeBinding {
  /**
   * Asks for the one call it makes, so a caller can supply an object with just that method.
   */
  service: Pick<CompanyOperations, 'getAnalytics'>;
}

export default function CompanyAnalyticsScreen({ accountId, scope, service }: AnalyticsProps) {
  const [days, setDays] = useState<AnalyticsPeriod>(30);
  const scopeKey = contextScopeKey(accountId, scope);
  const isCompany = scope.context_type === 'company';
  // The non-null assertions in `read` rest on this key: it is null without a scope key or outside
  // a company context, when `context_id` or `accountId` may be absent. Going from 30 to 90 days
  // changes the end of the key and so names a different resource.
  const { value, error, refreshing, refresh } = useResource({
    key: scopeKey && isCompany ? `${scopeKey} ${days}` : null,
    read: () =>
      service.getAnalytics({ companyId: scope.context_id!, days, expected_account_id: accountId! }),
  });
  useEffect(() => void loadCompanyAnalyticsCharts(), []);

  // The returns come after the hooks, since React needs the same hooks in the same order on every
  // render. A missing scope key is tested first, so a profile still being settled shows as waiting
  // and not as the wrong context.
  if (!scopeKey) return <Loading label="Attendi il profilo aziendale…" />;
  if (!isCompany) return <Note>Attiva un contesto azienda per vedere le analytics.</Note>;
  return (
    <FiguresPage overline="Intelligence aziendale" title="Analytics" isReady={!!(value ?? error)}>
      <div className="flex items-center gap-1">
        <Segmented
          label="Periodo"
          className="grow *:px-0"
          items={analyticsPeriodOptions}
          value={String(days)}
          onValueChange={(chosen) => setDays(Number(chosen) as AnalyticsPeriod)}
        />
        <IconButton
          icon={RetryIcon}
          label="Aggiorna statistiche"
          disabled={refreshing || !(value ?? error)}
          onClick={() => void refresh()}
        />
      </div>
      <section className="rounded-lg bg-sky-tint p-4">
        <p className="text-xs font-semibold text-sky-ink">Attività del profilo aziendale</p>
        <h2 className="text-lg font-bold">Capisci cosa genera opportunità.</h2>
        <p className="mt-1 max-w-2xl text-pretty text-sky-ink">
          {value
            ? 'Visite al profilo e richieste ricevute nel periodo selezionato. Le visite dello stesso profilo sono conteggiate al massimo una volta ogni 30 minuti; le visite del team sono escluse.'
            : 'Visite, candidature, interessi e tempi di assunzione sono aggregati dal contesto aziendale. Career e Flash restano separati e spiegabili.'}
        </p>
      </section>
      {error !== null && (
        <ErrorBox unasked>Statistiche non disponibili per il profilo attivo.</ErrorBox>
      )}
      {value ? (
        <AnalyticsFigures analytics={value} />
      ) : (
        error === null && (
          <Loading>
            <FiguresSkeleton />
          </Loading>
        )
      )}
    </FiguresPage>
  );
}
