/*
 * Lays out one company's analytics: tiles for the key figures, the chart over time, then the
 * ranking of needs and projects beside the event counts. It fetches no figures itself and takes an
 * answer that has already been read. The chart's code is split off and loaded through an exported
 * function, so a screen can start that download before the figures arrive. Until the chart is
 * there, a skeleton holds its place while the rest is already readable.
 */
import { type ComponentType, lazy, type ReactNode, Suspense } from 'react';
import { formatNumber, missing } from '#core/display/format.ts';
import { CompanyEmptyNotice } from '#features/company-profile/sections/CompanyCardPieces.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import { type CompanyAnalytics, insightEventLabels } from './analytics.records.ts';

type Chart = ComponentType<Pick<CompanyAnalytics, 'timeline'>>;

/**
 * Takes no props, yet fits where the chart is expected, because a component may ignore the props
 * it is given. The alert role has the failure announced.
 */
const NoChart = () => (
  <CompanyEmptyNotice text={<span role="alert">Grafico non disponibile.</span>} />
);

/** Never rejects: the figures stay when the chart's code does not arrive. */
export const loadCompanyAnalyticsCharts = (): Promise<{ default: Chart }> =>
  import('./CompanyTimelineChart.tsx').catch(() => ({ default: NoChart }));

/**
 * Uses the same loader that a screen may have called earlier; a module already fetched by import()
 * is reused, so preloading costs no second download. It stands outside the component because a
 * lazy type created during rendering would be new each time and would remount the chart.
 */
const CompanyTimelineChart = lazy(loadCompanyAnalyticsCharts);

export function AnalyticsFigures({ analytics }: { analytics: CompanyAnalytics }) {
  // The ranking is shown in the order it arrives, with the place taken from the index, so index 0
  // is shown as 1. The events, by contrast, are sorted below.
  const { kpis, timeline, content_performance: ranking, event_breakdown: events } = analytics;
  const period = `${analytics.days}g`;
  // Null means that no rate exists, which differs from a rate of zero: null shows the missing mark
  // without a percent sign, while 0 shows the formatted zero followed by %.
  const rate = kpis.engagement_rate === null ? missing : `${formatNumber(kpis.engagement_rate)}%`;
  // Each row holds label, eyebrow, value and note, in the order the map below unpacks them. The
  // label also serves as the React key, so it must stay unique. Rows with `missing` have no figure
  // in the analytics answer, whose schema admits only null for applications, hiring days and
  // active jobs; a zero there would claim a count nobody made.
  const cards = [
    ['Visite profilo', period, formatNumber(kpis.profile_views), 'Eventi profilo nel periodo'],
    ['Candidature', period, missing, 'Career + Flash'],
    ['Richieste ricevute', period, formatNumber(kpis.interests), 'Contatti, ricerche e progetti'],
    ['Richieste / visite', 'rate', rate, 'Rapporto tra conteggi, non conversione'],
    ['Tempo medio', 'hire', missing, 'Accordi completati'],
    ['Annunci attivi', 'live', missing, 'Aperti o in corso'],
  ];
  // toSorted returns a new array, so the analytics object passed in as a prop keeps its own order.
  // Counts of 3 and 12 come out as 12, 3.
  const signals = events.toSorted((one, other) => other.count - one.count);
  return (
    <>
      <ul className="grid grid-cols-2 gap-3 sm:grid-cols-3">
        {cards.map(([label, eyebrow, value, note]) => (
          <li key={label} className="grid">
            <StatTile
              label={label}
              value={
                <span className="flex items-baseline justify-between gap-2">
                  {value}
                  <span className="text-2xs font-normal text-muted">{eyebrow}</span>
                </span>
              }
              note={note}
            />
          </li>
        ))}
      </ul>
      <Note>
        Statistiche di annunci, candidature ai lavori e accordi non ancora disponibili. Il periodo
        usa giorni di calendario UTC; le richieste archiviate restano nel conteggio storico.
      </Note>
      <AnalyticsSectionCard
        title="Andamento"
        text="Visite e richieste ricevute nel periodo selezionato."
      >
        <Suspense fallback={<Skeleton className="h-118 md:h-56" />}>
          <CompanyTimelineChart timeline={timeline} />
        </Suspense>
      </AnalyticsSectionCard>
      <div className="grid gap-4 md:grid-cols-2">
        <AnalyticsSectionCard
          title="Cosa attira interesse"
          text="Ricerche e progetti ordinati per segnali reali."
        >
          {ranking.length === 0 && (
            <CompanyEmptyNotice text="Gli interessi su progetti e ricerche appariranno qui." />
          )}
          <ol className="divide-y divide-line empty:hidden">
            {ranking.map(({ target_id, target_type, title, interests }, place) => (
              <li key={target_id} className="flex items-center gap-3 py-2">
                <span className="flex size-8 shrink-0 items-center justify-center rounded-full bg-sky-tint font-bold text-sky-ink">
                  {place + 1}
                </span>
                <div className="min-w-0 grow">
                  <p className="truncate font-semibold">{title}</p>
                  <p className="text-xs text-muted">
                    {target_type === 'company_need' ? 'Ricerca' : 'Progetto'}
                  </p>
                </div>
                <div className="text-right">
                  <p className="font-bold tabular-nums">{formatNumber(interests)}</p>
                  <p className="text-xs text-muted">
                    {interests === 1 ? 'interesse' : 'interessi'}
                  </p>
                </div>
              </li>
            ))}
          </ol>
        </AnalyticsSectionCard>
        <AnalyticsSectionCard
          title="Segnali raccolti"
          text="Dettaglio degli eventi disponibili, senza metriche inventate."
        >
          {signals.length === 0 && (
            <CompanyEmptyNotice text="Nessun insight registrato nel periodo." />
          )}
          <dl className="divide-y divide-line empty:hidden">
            {signals.map(({ event_type, count }) => (
              <div key={event_type} className="flex justify-between gap-3 py-3">
                <dt>{insightEventLabels[event_type]}</dt>
                <dd className="font-bold tabular-nums">{formatNumber(count)}</dd>
              </div>
            ))}
          </dl>
        </AnalyticsSectionCard>
      </div>
    </>
  );
}

/**
 * Gives the chart, the ranking and the event list the same frame. `min-w-0` lets a card shrink
 * inside the grid, which the truncated titles in the ranking depend on.
 */
function AnalyticsSectionCard(props: { title: string; text: string; children: ReactNode }) {
  return (
    // `relative`, or the chart's table, which is only read out, would lengthen the document.
    <Card as="section" className="relative flex min-w-0 flex-col gap-3 overflow-hidden">
      <SectionHeading text={props.text}>{props.title}</SectionHeading>
      {props.children}
    </Card>
  );
}
