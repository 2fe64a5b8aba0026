/*
 * Assembles the worker's analytics page, from the request for figures to the tabs that show them.
 * The chosen path, career or flash, lives in the page and goes into the request; `FiguresPage`
 * receives the outcome and calls the render function with the data. Below the path switch come the
 * tabs, then the evidence card, which sits outside them and so stays visible whichever tab is
 * open.
 */
import { useState } from 'react';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { TabPanel, Tabs } from '#ui/choices/Tabs.tsx';
import { PrivateIcon, ValueIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import type { WorkerAnalyticsService } from '../figures/figureCalls.records.ts';
import { FiguresPage } from '../figures/FiguresPage.tsx';
import { type FiguresRuntime, useOwnFigures } from '../figures/useOwnFigures.ts';
import type { AnalyticsPath, WorkerAnalytics } from './analytics.records.ts';
import { EvidenceCoverageCard } from './EvidenceCoverageCard.tsx';
import { SkillGapView } from './SkillGapView.tsx';
import { WorkerAnalyticsOverview } from './WorkerAnalyticsOverview.tsx';

const texts = {
  title: 'Analytics professionali',
  refresh: 'Aggiorna analytics',
  note: 'Lo storico precedente non è ancora incluso. Visite e Radar disponibili riguardano tutto il profilo; candidature e segnali seguono il percorso selezionato.',
  forbidden: 'Attiva il tuo profilo lavoratore per vedere le analytics.',
  loading: 'Caricamento analytics…',
  error: 'Analytics non disponibili per la sessione e il profilo attivi.',
};

/**
 * `as const` keeps the values as literals, so that they fit `AnalyticsPath`, the type of the state
 * they set; plain strings would not.
 */
const paths = [
  { value: 'career', label: 'Carriera' },
  { value: 'flash', label: 'Flash' },
] as const;

/**
 * Each value must equal that of a `TabPanel` in `WorkerAnalyticsView`; a tab without its panel
 * would have nothing to show.
 */
const workerAnalyticsTabs = [
  { value: 'overview', label: 'Panoramica' },
  { value: 'skills', label: 'Skill Gap' },
  { value: 'ai', label: 'Piano AI' },
];

export default function WorkerAnalyticsPage(runtime: FiguresRuntime<WorkerAnalyticsService>) {
  const [path, setPath] = useState<AnalyticsPath>('career');
  // The path is passed twice: inside the request and as the last argument, next to the callback
  // that closes over it. `opportunity_scope` is written after the spread, so the page's choice
  // wins over a field of that name in `owner`.
  const figures = useOwnFigures(
    runtime,
    (owner) => runtime.service.getWorkerAnalyticsData({ ...owner, opportunity_scope: path }),
    path,
  );
  return (
    <FiguresPage
      figures={figures}
      texts={texts}
      onClose={runtime.onClose}
      badge={
        <StatusPill tone="green" icon={PrivateIcon}>
          Solo tu
        </StatusPill>
      }
    >
      {(data) => (
        <>
          <Segmented
            label="Percorso professionale"
            value={path}
            onValueChange={setPath}
            items={paths}
          />
          <WorkerAnalyticsView data={data} />
          {data.evidence_analytics && <EvidenceCoverageCard evidence={data.evidence_analytics} />}
        </>
      )}
    </FiguresPage>
  );
}

/**
 * Holds the open tab apart from the path, so changing tabs sends no request. The choice lasts as
 * long as this component stays mounted; a fresh mount starts again at the overview.
 */
function WorkerAnalyticsView({ data }: { data: WorkerAnalytics }) {
  const [tab, setTab] = useState('overview');
  return (
    <div>
      <Tabs label="Analytics" value={tab} onValueChange={setTab} items={workerAnalyticsTabs}>
        <TabPanel value="overview" className="pt-4">
          <WorkerAnalyticsOverview data={data} />
        </TabPanel>
        <TabPanel value="skills" className="pt-4">
          <SkillGapView gap={data.skill_gap} />
        </TabPanel>
        <TabPanel value="ai">
          <Empty icon={ValueIcon} title="Il piano AI non è ancora disponibile." />
        </TabPanel>
      </Tabs>
    </div>
  );
}
