/*
 * Shows a whole job in a panel over the page, with a draggable top bar, a scrollable body and an
 * optional footer. `JobDetailSheet` handles opening, dragging and closing, and passes the job to
 * `JobDetail`, which lays out the content. The author link is built in the sheet and handed down
 * as a node, so the content does not need to know whether the author can be opened. Closing is
 * left to the caller: the sheet calls `onClose` and disappears once `open` is false or the job is
 * gone.
 */
import type { ReactNode } from 'react';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { NextIcon, SuccessIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import {
  OverlayBody,
  OverlayFooter,
  OverlayHeader,
  OverlayPanel,
} from '#ui/overlays/OverlayPanel.tsx';
import { useSheetDrag } from '#ui/overlays/useSheetDrag.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { FullScreenBar } from '#ui/overlays/FullScreen.tsx';
import type { JobDetails } from '../announcement/job.records.ts';
import { activityConfirmationBadge, formatJobPay } from '../announcement/labels.records.ts';
import { readJobPay } from '../announcement/pay.records.ts';
import { SpecificRequirementsList } from '../announcement/SpecificRequirementsList.tsx';
import { describeDays } from '../announcement/workDays.records.ts';
import { workPathOfJob } from '../discovery/workPaths.records.ts';
import { JobConditionsSummary } from './JobConditionsSummary.tsx';
import { JobContractSection } from './JobContractSection.tsx';
import { ValueTile } from './ValueTile.tsx';

interface JobDetailSheetProps {
  /**
   * May be empty while `open` is true; the sheet then renders nothing.
   */
  job: JobDetails | null | undefined;
  open: boolean;
  onClose(): void;
  /** Names the author, where the page around does not already, and leads to their page. */
  onOpenAuthor?: (author: ProfileTarget) => void;
  /** Stands above the description. */
  children?: ReactNode;
  /** What the reader can do with the announcement. */
  footer?: ReactNode;
}

/** A whole announcement, over the page. Pulled down by its top bar, it closes. */
export function JobDetailSheet(props: JobDetailSheetProps) {
  const { job, open, onClose, onOpenAuthor, children, footer } = props;
  // Has to stay above the early return below, since React needs the same hooks to run on each
  // render, open or closed.
  const { panel, handle } = useSheetDrag({
    onDown: onClose,
    farEnough: 120,
    fastEnough: 0.8,
    fadeOver: 300,
  });
  if (!open || !job) return null;
  // The drag handlers go on the bar alone, so a drag in the body is free to scroll. `touch-none`
  // keeps the browser from taking the touch on the bar as a scroll of its own.
  const bar = (
    <FullScreenBar
      {...handle}
      title="Dettaglio lavoro"
      backLabel="Chiudi dettaglio annuncio"
      className="touch-none select-none sideways:sticky sideways:top-0"
    />
  );
  // `panel` is the ref from the drag hook, which ties the gesture on the bar to this element. The
  // body is marked `last` when no footer follows it.
  return (
    <OverlayPanel
      ref={panel}
      onClose={onClose}
      className="ql-sheet worker-editor-dialog inset-0 bg-page sideways:overflow-y-auto sideways:[&>[data-editor-body]]:shrink-0 sideways:[&>[data-editor-body]]:overflow-visible"
    >
      <OverlayHeader title="Dettaglio annuncio" header={bar} />
      <OverlayBody last={!footer} tabIndex={0}>
        <JobDetail
          job={job}
          author={onOpenAuthor && <JobAuthorLink job={job} onOpen={onOpenAuthor} />}
        >
          {children}
        </JobDetail>
      </OverlayBody>
      {footer && (
        <OverlayFooter className="ql-safe-bottom">
          <div className="mx-auto flex w-full max-w-162 flex-col gap-2">{footer}</div>
        </OverlayFooter>
      )}
    </OverlayPanel>
  );
}

interface JobAuthorLinkProps {
  job: JobDetails;
  onOpen(author: ProfileTarget): void;
}

function JobAuthorLink({ job, onOpen }: JobAuthorLinkProps) {
  const { author_context_type: context_type, author_context_id: context_id, _author } = job;
  // Type and id are both needed as the target, and the name as the text. If one is missing the
  // link is left out, even though the sheet has passed an element for it.
  if (!context_type || !context_id || !_author?.name) return null;
  return (
    <button
      type="button"
      className="-my-2 flex min-h-11 items-center gap-1 self-start text-left font-semibold text-accent"
      onClick={() => onOpen({ context_type, context_id })}
    >
      <span className="wrap-anywhere">Pubblicata da {_author.name}</span>
      <NextIcon className="size-4 shrink-0" />
    </button>
  );
}

interface JobDetailProps {
  job: JobDetails;
  author: ReactNode;
  children: ReactNode;
}

/**
 * Puts the terms first and the free description near the end, with the caller's `children` just
 * above it. Empty values get a text in their place: 'Da definire' in the tiles, a sentence for a
 * missing description.
 */
function JobDetail({ job, author, children }: JobDetailProps) {
  const path = workPathOfJob(job);
  // Decides two things together: the warning look of the pay tile and the amber note that says pay
  // has to be added.
  const hasPay = readJobPay(job).available;
  // Empty ends are dropped before joining: "09:00" and "13:00" give "09:00 – 13:00", a start alone
  // gives "09:00", and neither gives an empty string, which the tile replaces.
  const hours = [job.time_start, job.time_end].filter(Boolean).join(' – ');
  // May be empty; the closing note then turns grey, loses its icon and says the state is not yet
  // confirmed.
  const activity = activityConfirmationBadge(job.activity_confirmation);
  // The chip row carries `empty:hidden` because both chips can be absent, and an empty row would
  // still take up a gap in the column.
  return (
    <article className="mx-auto flex max-w-162 flex-col gap-6 pt-5 pb-2">
      <div className="flex flex-col gap-3">
        {author}
        <h2 className="text-xl font-bold text-balance wrap-anywhere">{job.title}</h2>
        <div className="flex gap-2 empty:hidden">
          {job.urgency === 'alta' && <Chip tone="orange">⚡ URGENTE</Chip>}
          {path && <Chip tone="sky">{path.label.toUpperCase()}</Chip>}
        </div>
        <div className="grid grid-cols-2 gap-2">
          <ValueTile label="Compenso" value={formatJobPay(job)} warning={!hasPay} />
          <ValueTile label="Località" value={job.location || 'Da definire'} />
          <ValueTile label="Inizio / giorni previsti" value={describeDays(job) || 'Da definire'} />
          <ValueTile label="Orario previsto" value={hours || 'Da definire'} />
        </div>
        <JobContractSection job={job} />
        {!hasPay && (
          <Note tone="amber">
            Questo annuncio è precedente alla nuova regola. Il compenso dovrà essere aggiunto prima
            di una nuova pubblicazione o modifica.
          </Note>
        )}
      </div>
      <JobConditionsSummary job={job} />
      <SpecificRequirementsList value={job.specific_requirements} />
      {children}
      <section className="flex flex-col gap-2">
        <SectionHeading level={3}>Descrizione</SectionHeading>
        <p className="whitespace-pre-line wrap-anywhere">
          {job.description || 'Nessuna descrizione aggiunta.'}
        </p>
      </section>
      <Note tone={activity?.tone ?? 'grey'} icon={activity ? SuccessIcon : undefined}>
        {activity?.label ?? 'Stato dell’annuncio non ancora confermato'} · compenso visibile ·
        contratto e livello consultabili quando applicabili
      </Note>
    </article>
  );
}
