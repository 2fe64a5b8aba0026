/*
 * One announcement as a card in the owner's list: scope and status on top, then title, pay,
 * conditions, place and time, and a button that opens it. It keeps no state: the parent decides
 * whether it can be pressed and whether it is being opened, and is told of a press through onOpen.
 * An amber note appears when needsVerification holds for the job.
 */
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { formatJobPay } from '#features/jobs/announcement/labels.records.ts';
import { hasFlashEnded } from '#features/jobs/announcement/workHours.records.ts';
import { JobConditionsSummary } from '#features/jobs/cards/JobConditionsSummary.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { AgendaIcon, BusyIcon, FlashIcon, JobsIcon, NextIcon, PlaceIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { formatJobWhen, needsVerification, ownedJobStatus } from './ownedJobLabels.records.ts';

interface OwnedJobListItemProps {
  job: JobRequest;
  disabled: boolean;
  /**
   * Swaps the arrow for a spinner and nothing more; blocking a second press is up to `disabled`.
   */
  isOpening: boolean;
  onOpen(): void;
}

export function OwnedJobListItem({ job, disabled, isOpening, onOpen }: OwnedJobListItemProps) {
  // Every scope other than 'flash' gets the career icon and the 'Carriera' label.
  const isFlash = job.opportunity_scope === 'flash';
  const ScopeIcon = isFlash ? FlashIcon : JobsIcon;
  const { label, tone } = ownedJobStatus(job.status);
  // Used for the heading and both aria-labels, so an untitled job still has an accessible name.
  const title = job.title || 'Titolo da completare';
  // `relative` on the card is what the button's `after:absolute after:inset-0` layer is measured
  // against; without it the clickable area would stretch to some outer positioned element.
  return (
    <Card as="article" aria-label={title} className="relative flex flex-col gap-3">
      <div className="flex items-center gap-1.5 text-xs font-semibold text-muted">
        <ScopeIcon className="size-4" />
        <span className="grow">{isFlash ? 'Flash' : 'Carriera'}</span>
        <StatusPill tone={tone}>{label}</StatusPill>
      </div>
      <div>
        <h3 className="text-base font-semibold wrap-anywhere">{title}</h3>
        <p className="font-semibold text-accent">{formatJobPay(job)}</p>
      </div>
      <JobConditionsSummary compact job={job} />
      <div className="grid grid-cols-[auto_1fr] gap-x-2 gap-y-1 text-muted">
        <PlaceIcon className="mt-0.5 size-4" />
        <p className="truncate">{job.location || 'Luogo da completare'}</p>
        <AgendaIcon className="mt-0.5 size-4" />
        <p>{formatJobWhen(job)}</p>
      </div>
      {needsVerification(job) && (
        <Note tone="amber">
          {hasFlashEnded(job)
            ? 'Questo Flash è terminato'
            : 'Richiede una verifica prima di tornare visibile'}
        </Note>
      )}
      {/* Its area covers the whole card. */}
      <Pressable
        aria-label={`Gestisci annuncio: ${title}`}
        disabled={disabled}
        onClick={onOpen}
        className="flex items-center justify-between border-t border-line pt-3 font-semibold after:absolute after:inset-0 after:rounded-lg"
      >
        Gestisci annuncio
        {isOpening ? (
          <BusyIcon className="animate-spin text-muted" />
        ) : (
          <NextIcon className="text-muted" />
        )}
      </Pressable>
    </Card>
  );
}
