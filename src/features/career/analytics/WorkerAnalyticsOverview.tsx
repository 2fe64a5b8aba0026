/*
 * Lays out the overview tab: headline tiles, a chart of profile visits, recent professional events
 * and the worker's position against a checklist and job requirements. One `WorkerAnalytics` record
 * is handed down whole to each card, which reads its own part. The sole state is the chart's
 * period, kept inside `ViewsCard`, so switching it neither asks for new data nor touches the other
 * cards. Dates are handled as UTC days throughout, because that is how the record groups visits
 * and events.
 */
import { useState } from 'react';
import { counted, formatDate, formatNumber, missing } from '#core/display/format.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { LineChart } from '#ui/figures/LineChart.tsx';
import {
  CloseIcon,
  GrowthIcon,
  MatchIcon,
  NotificationsIcon,
  RadarIcon,
  SecurityIcon,
  SendIcon,
  ShowIcon,
  SuccessIcon,
  TimeIcon,
} from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { Emblem } from '#ui/marks/Emblem.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { Remark, Rows, Share } from '../figures/pieces.tsx';
import {
  buildDailyViewSeries,
  type ProfessionalEvent,
  utcDay,
  type WorkerAnalytics,
} from './analytics.records.ts';

interface Props {
  data: WorkerAnalytics;
}

export function WorkerAnalyticsOverview({ data }: Props) {
  // The tiles do not share one time window. Visits and signals cover 30 days, Radar is a current
  // total, and positive outcomes are set against all applications, so 2 outcomes beside 9
  // applications are not last month's figures.
  const { stats } = data;
  return (
    <div className="flex flex-col gap-4">
      <div className="grid grid-cols-2 gap-3 md:grid-cols-4">
        <StatTile
          icon={ShowIcon}
          label="Visite · 30 giorni"
          value={formatNumber(stats.views_30d)}
          note={`${counted(stats.unique_viewers_30d, 'visitatore unico', 'visitatori unici')} · profilo intero`}
        />
        <StatTile
          icon={RadarIcon}
          label={<span className="whitespace-normal">Radar attualmente disponibili</span>}
          value={formatNumber(stats.radar_total)}
          note="Conteggio attuale del profilo"
        />
        <StatTile
          icon={NotificationsIcon}
          label="Segnali ricevuti"
          value={formatNumber(stats.signals_30d)}
          note={counted(stats.signals_total, 'attualmente disponibile', 'attualmente disponibili')}
        />
        <StatTile
          icon={SuccessIcon}
          label="Esiti positivi"
          value={formatNumber(stats.accepted_applications)}
          note={`${counted(stats.applications_total, 'candidatura inviata', 'candidature inviate')} nel percorso`}
        />
      </div>
      <ViewsCard data={data} />
      <EventsCard data={data} />
      <PositionCard data={data} />
      <Note icon={SecurityIcon}>
        Follower, post, reazioni, visualizzazioni social e tempo trascorso nell’app hanno peso zero.
        Queste statistiche non mostrano email, numeri di telefono o identità dei visitatori.
      </Note>
    </div>
  );
}

/**
 * Values are strings because they double as the selected value of `Segmented`; `ViewsCard` turns
 * them into a number of days. The record holds 90 days of visits, so a longer range would show
 * zeros for the days before that.
 */
const ranges = [
  { value: '30', label: '30g' },
  { value: '90', label: '90g' },
];

/**
 * Keeps the chosen period and derives the chart from it on each render, so there is no second copy
 * of the series to keep in step.
 */
function ViewsCard({ data }: Props) {
  const [range, setRange] = useState('30');
  // The window ends on the UTC day of `generated_at`, not on the viewer's current day. Using the
  // clock instead would shift the window when a page stays open past midnight and add a day
  // without data, drawn as zero visits. With `'30'` selected the series has 30 points, the oldest
  // 29 days before that day.
  const series = buildDailyViewSeries(data.daily_views, Number(range), data.generated_at);
  return (
    <SectionCard
      icon={GrowthIcon}
      title="Visibilità professionale"
      text={`Andamento degli ultimi ${range} giorni`}
      action={
        <Segmented
          label="Periodo"
          value={range}
          onValueChange={setRange}
          items={ranges}
          className="shrink-0"
        />
      }
    >
      <LineChart
        label="Visite al profilo"
        points={series.map(({ date, views }) => ({ label: date, value: views }))}
        format={(views) => counted(views, 'visualizzazione', 'visualizzazioni')}
      />
      <Remark>
        Le visite sono deduplicate e aggregate. L’identità dei visitatori non viene restituita.
      </Remark>
    </SectionCard>
  );
}

/**
 * Combines the 30-day summary with the latest part of the timeline. The record allows up to 30
 * timeline entries, of which the first 10 are shown in the order they arrive. Type and time
 * together make a usable React key, since the record refuses two entries that share both.
 */
function EventsCard({ data }: Props) {
  const { summary_30d: summary, timeline } = data.professional_events;
  // The grid classes fit exactly five counters. On small screens there are 6 columns: the first
  // three items span 2 each and the last two span 3, giving rows of three and two. From `sm` up,
  // 10 columns hold five items of 2. Adding or removing a counter means reworking these spans.
  // Radar shows the `missing` placeholder, as the record carries no 30-day figure for it.
  return (
    <SectionCard
      icon={TimeIcon}
      title="Eventi professionali"
      text="Derivati dalle fonti operative, senza duplicare i dati personali"
    >
      <Counters
        className="grid-cols-6 *:col-span-2 max-sm:*:nth-[n+4]:col-span-3 sm:grid-cols-10"
        items={[
          ['Visite', summary.profile_views],
          ['Radar', missing],
          ['Segnali', summary.signals_received],
          ['Candidature', summary.applications_submitted],
          ['Esiti positivi', summary.positive_outcomes],
        ]}
      />
      {timeline.length === 0 ? (
        <p className="text-muted">Nessun evento professionale disponibile.</p>
      ) : (
        <Rows>
          {timeline.slice(0, 10).map((event) => (
            <ProfessionalEventRow key={event.type + event.occurred_at} event={event} />
          ))}
        </Rows>
      )}
    </SectionCard>
  );
}

/**
 * Has one entry for each type in `professionalEventTypes`, and is looked up without a fallback. A
 * type added there must be added here as well, or the lookup in `ProfessionalEventRow` no longer
 * type-checks.
 */
const eventLooks = {
  profile_views: { icon: ShowIcon, tone: 'grey' },
  application_submitted: { icon: SendIcon, tone: 'sky' },
  application_accepted: { icon: SuccessIcon, tone: 'green' },
  application_rejected: { icon: CloseIcon, tone: 'red' },
  opportunity_signal_received: { icon: NotificationsIcon, tone: 'violet' },
} as const;

/**
 * One row stands for all events of a type on one day, so a count of 3 adds a "×3" chip while a
 * single event gets none. The label may be an empty string, which the generic text replaces.
 */
function ProfessionalEventRow({ event }: { event: ProfessionalEvent }) {
  return (
    <li className="flex items-center gap-3">
      <Emblem {...eventLooks[event.type]} />
      <div className="min-w-0 grow">
        <p className="truncate font-semibold">{event.label || 'Evento professionale'}</p>
        {/* Events are summed by UTC day: they have no time, and no other day elsewhere. */}
        <Remark>{formatDate(utcDay(event.occurred_at), 'dayMonth')}</Remark>
      </div>
      {event.count > 1 && <Chip>×{event.count}</Chip>}
    </li>
  );
}

/**
 * Puts the profile checklist above the coverage of job requirements, two independent measures that
 * are not merged into one score.
 */
function PositionCard({ data }: Props) {
  // Coverage can be absent in two ways: no gap record at all, or a record whose `market_alignment`
  // is null. Both lead to the same remark. The strict null test matters, because an alignment of 0
  // is a real result and must still be shown as 0 percent.
  const { profile_completeness: checklist, skill_gap: gap } = data;
  return (
    <SectionCard
      icon={MatchIcon}
      title="Posizionamento"
      text="Checklist e requisiti strutturati, non un voto sulla persona"
    >
      <Share
        label="Completezza del profilo"
        value={checklist.score}
        detail={`${checklist.completed_count} di ${checklist.total_count} elementi completati, tutti con lo stesso peso`}
      />
      {!gap || gap.market_alignment === null ? (
        <Remark>
          La copertura dei requisiti non è disponibile per il campione e il percorso selezionati.
        </Remark>
      ) : (
        <div className="border-t border-line pt-4">
          <div className="mb-1 flex flex-wrap items-center justify-between gap-2">
            <div>
              <h3 className="font-semibold">Copertura dei requisiti</h3>
              <Remark>
                {counted(gap.coverage.satisfied, 'soddisfatto', 'soddisfatti')},{' '}
                {counted(gap.coverage.partial, 'parziale', 'parziali')},{' '}
                {counted(gap.coverage.missing, 'mancante', 'mancanti')}
              </Remark>
            </div>
            <Chip tone="sky">Campione Career visibile</Chip>
          </div>
          <Share
            label=""
            value={gap.market_alignment}
            detail={`${counted(gap.analyzed_jobs_count, 'annuncio', 'annunci')} del campione con requisiti strutturati`}
          />
        </div>
      )}
    </SectionCard>
  );
}
