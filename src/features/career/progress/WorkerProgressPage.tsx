/*
 * Renders a worker's own progress in three tabs: the path, the milestones and an activity tab that
 * holds just an empty state. WorkerProgressPage gives useOwnFigures a reading function and hands
 * the result to FiguresPage, which calls back with the data to draw. From there one WorkerProgress
 * object goes down to the panels, and the selected tab is the only state kept here. The pieces
 * lean on what the workerProgress rule in progress.records.ts guarantees, such as the single focus
 * item, and do not check it again.
 */
import { useState } from 'react';
import { TabPanel, Tabs } from '#ui/choices/Tabs.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { PercentBar } from '#ui/figures/PercentBar.tsx';
import { CheckIcon, GrowthIcon, MatchIcon, NextIcon, PersonIcon, TimeIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Emblem } from '#ui/marks/Emblem.tsx';
import type { WorkerProgressService } from '../figures/figureCalls.records.ts';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { percentOf } from '../figures/figures.records.ts';
import { FiguresPage } from '../figures/FiguresPage.tsx';
import { Remark, Rows } from '../figures/pieces.tsx';
import { type FiguresRuntime, useOwnFigures } from '../figures/useOwnFigures.ts';
import { iconOfMilestone, Milestones } from './Milestones.tsx';
import { closestMilestones, type FocusItem, type WorkerProgress } from './progress.records.ts';

/**
 * The note says that levels and points do not exist yet and are not counted as zero. That matches
 * the `none` rules for score, max_score and level in progress.records.ts, so the sentence and
 * those rules have to change together.
 */
const texts = {
  title: 'Progressi',
  refresh: 'Aggiorna progressi',
  note: 'La completezza descrive il profilo attuale, non una certificazione. Livelli, punti e cronologia professionale non sono ancora disponibili; non sono conteggiati come zero.',
  forbidden: 'Attiva il tuo profilo lavoratore per vedere i Progressi.',
  loading: 'Caricamento progressi…',
  error: 'Progressi non disponibili per la sessione e il profilo attivi.',
};

/**
 * These values must equal the TabPanel values in WorkerProgressView, and 'path' is also its
 * starting state. Renaming one here alone would leave a tab without its panel.
 */
const workerProgressTabs = [
  { value: 'path', label: 'Percorso' },
  { value: 'milestones', label: 'Traguardi' },
  { value: 'activity', label: 'Attività' },
];

export default function WorkerProgressPage(runtime: FiguresRuntime<WorkerProgressService>) {
  // The owner comes from the hook as an argument, so the request names the identity that
  // useOwnFigures settled on and not one picked separately here.
  const figures = useOwnFigures(runtime, (owner) => runtime.service.getWorkerProgressData(owner));
  return (
    <FiguresPage
      figures={figures}
      texts={texts}
      onClose={runtime.onClose}
      badge={
        <StatusPill tone="sky" icon={PersonIcon}>
          Profilo corrente
        </StatusPill>
      }
    >
      {(data) => <WorkerProgressView data={data} />}
    </FiguresPage>
  );
}

/**
 * The chosen tab lives as long as this component stays mounted; after a remount the view starts at
 * the path again.
 */
function WorkerProgressView({ data }: { data: WorkerProgress }) {
  const [tab, setTab] = useState('path');
  // Milestones is mounted only while its tab is selected, so whatever state it holds starts afresh
  // on each visit. The other two panels pass their content without such a condition.
  return (
    <div>
      <Tabs label="Progressi" value={tab} onValueChange={setTab} items={workerProgressTabs}>
        <TabPanel value="path" className="pt-4">
          <Path data={data} />
        </TabPanel>
        <TabPanel value="milestones" className="pt-4">
          {tab === 'milestones' && <Milestones data={data} />}
        </TabPanel>
        <TabPanel value="activity">
          <Empty icon={TimeIcon} title="La cronologia professionale non è ancora disponibile." />
        </TabPanel>
      </Tabs>
    </div>
  );
}

/**
 * The ring, the bar and the sentence show the same number, because the rule requires
 * progress_percent and profile_completeness to equal the checklist score. A null or empty title
 * becomes 'Inizio'. Taking items[0] without a check depends on the rule asking for exactly one
 * focus item; loosening those bounds would need an empty case here.
 */
function Path({ data: { summary, focus, milestones } }: { data: WorkerProgress }) {
  // Holds at most three unearned milestones. Once they are all earned the list is empty and the
  // whole card is left out, not shown without rows.
  const closest = closestMilestones(milestones);
  return (
    <div className="flex flex-col gap-4">
      <Card className="flex items-center gap-4">
        <ProgressRing value={summary.progress_percent} label="Profilo" />
        <div className="min-w-0 grow">
          <p className="text-xs font-semibold text-accent">Completezza</p>
          <h2 className="text-lg font-bold">{summary.title || 'Inizio'}</h2>
          <p className="text-muted">{summary.profile_completeness}% degli elementi essenziali</p>
          <PercentBar value={summary.progress_percent} className="my-2" />
          <Remark>Stato attuale, senza punteggio globale</Remark>
        </div>
      </Card>
      <SectionCard
        icon={MatchIcon}
        title="Focus attuale"
        text={`${focus.completed_count ?? 0} di ${focus.total_count} completati`}
      >
        <ProgressFocusItem item={focus.items[0]!} />
      </SectionCard>
      {closest.length > 0 && (
        <SectionCard icon={GrowthIcon} title="Più vicini" text="Traguardi quasi raggiunti">
          <Rows>
            {closest.map((milestone) => (
              <li key={milestone.key} className="flex items-center gap-3">
                <Emblem icon={iconOfMilestone(milestone)} tone="grey" />
                <PercentBar
                  label={milestone.title ?? ''}
                  value={milestone.progress_percent}
                  className="grow"
                />
              </li>
            ))}
          </Rows>
        </SectionCard>
      )}
    </div>
  );
}

/**
 * Draws the ring with a gradient instead of an SVG. One percent is 3.6 degrees, so 25 fills 90
 * degrees and 100 fills 360. The second colour's stop of 0 lies before the first one's end, and
 * CSS moves it up to that end, which gives a sharp edge. The inner disc covers the middle and
 * leaves the padding visible as the ring.
 */
function ProgressRing({ value, label }: { value: number; label: string }) {
  return (
    <div
      className="size-24 shrink-0 rounded-full p-2"
      style={{
        background: `conic-gradient(var(--color-accent) ${value * 3.6}deg, var(--color-sunken) 0)`,
      }}
    >
      <div className="flex size-full flex-col items-center justify-center rounded-full bg-surface">
        <span className="text-xl font-bold tabular-nums">{value}%</span>
        <span className="text-2xs text-muted">{label}</span>
      </div>
    </div>
  );
}

function ProgressFocusItem({ item }: { item: FocusItem }) {
  // A missing or zero target becomes 1, so the share is never taken of zero.
  const target = Math.max(1, item.target ?? 1);
  // The count is capped for display: 7 of 5 reads 5/5, and a missing count with a missing target
  // reads 0/1.
  const current = Math.min(target, item.current ?? 0);
  // Icon and colour follow `completed` alone, not the counts. The focus rule does not tie them
  // together, so an item marked completed without counts shows the check beside 0/1. A null flag
  // counts as not completed.
  const tone = item.completed ? 'green' : undefined;
  // Only the action 'applications' leads to the search page. Any other value, null included, falls
  // back to the worker's profile.
  return (
    <Pressable
      to={item.action === 'applications' ? '/Cerca' : '/ProfiloLavoratore'}
      className="ql-press flex items-center gap-3 rounded-md border border-line p-3"
    >
      <Emblem icon={item.completed ? CheckIcon : MatchIcon} tone={tone} />
      <div className="min-w-0 grow">
        <p className="font-semibold">{item.title}</p>
        <Remark>{item.description}</Remark>
        <div className="mt-1 flex items-center gap-3">
          <PercentBar value={percentOf(current, target)} tone={tone} className="grow" />
          <span className="text-xs font-semibold tabular-nums">
            {current}/{target}
          </span>
        </div>
      </div>
      <NextIcon className="shrink-0 text-muted" />
    </Pressable>
  );
}
