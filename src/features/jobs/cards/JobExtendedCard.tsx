/*
 * Renders a job as a large card with its author, title, main conditions, contract note, activity
 * mark and three figures. Most text comes ready-made from `data`, while the job itself feeds the
 * conditions and the pay warning and is what `onOpen` receives. `job` and `data` must therefore
 * describe the same announcement, or the card would show one and open another.
 */
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import {
  CompanyIcon,
  FlashIcon,
  InfoIcon,
  JobsIcon,
  NextIcon,
  PayIcon,
  PersonIcon,
  PlaceIcon,
  SecurityIcon,
  SuccessIcon,
} from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { JobDetails } from '../announcement/job.records.ts';
import type { JobCardData } from '../announcement/cardData.records.ts';
import { payWarning } from '../announcement/labels.records.ts';
import { JobAuthorAvatar } from './JobAuthorAvatar.tsx';
import { JobConditionsSummary } from './JobConditionsSummary.tsx';
import { JobStatCell } from './JobStatCell.tsx';

interface JobExtendedCardProps<Job> {
  /**
   * Generic so that the caller gets its own job type back in `onOpen`, with the fields that go
   * beyond `JobDetails`.
   */
  job: Job;
  /** `buildJobCardData` of the same job. */
  data: JobCardData;
  /**
   * Without it the card has no pointer cursor and no 'Dettagli' button, and a click on it has no
   * effect.
   */
  onOpen?: (job: Job) => void;
}

/**
 * Statuses that turn the contract note amber; others leave it sky. The note's icon is chosen
 * separately, by `ccnlVerified`.
 */
const doubtfulContracts = ['legacy_missing', 'pending_review', 'non_compliant'];

/** The large card of search results, of the owner's list and of a company's page. */
export function JobExtendedCard<Job extends JobDetails>({
  job,
  data,
  onOpen,
}: JobExtendedCardProps<Job>) {
  const warning = payWarning(job);
  // Author types other than 'company' get the person icon.
  const AuthorIcon = data.authorType === 'company' ? CompanyIcon : PersonIcon;
  // The card opens on a click anywhere except inside a button. The 'Dettagli' button calls
  // `onOpen` itself and its click bubbles up to the card, so without the `closest` test one press
  // would open the job twice. Keyboard users rely on that button, since the card element takes
  // clicks but no focus or key handling here.
  return (
    <Card
      as="article"
      aria-label={data.title}
      className={cx(
        'flex flex-col gap-3',
        onOpen && 'cursor-pointer transition-transform active:scale-[0.992]',
      )}
      onClick={({ target }) => !(target as Element).closest('button') && onOpen?.(job)}
    >
      <header className="flex items-start gap-3">
        <JobAuthorAvatar data={data} size={54} />
        <div className="min-w-0 grow text-xs text-muted">
          <p className="truncate text-sm font-semibold text-text">{data.displayName}</p>
          <p className="flex items-center gap-1">
            <AuthorIcon className="size-3.5 shrink-0" />
            <span className="truncate">{data.authorLabel}</span>
          </p>
          {data.createdLabel && <p className="mt-0.5">{data.createdLabel}</p>}
        </div>
        <StatusPill tone={data.status.tone}>{data.status.label}</StatusPill>
      </header>
      <div className="flex items-center gap-3">
        <span className="flex size-9 shrink-0 items-center justify-center rounded-full bg-sky-tint text-sky-ink">
          <JobsIcon className="size-4.5" />
        </span>
        <h3 className="min-w-0 text-lg font-bold wrap-anywhere">{data.title}</h3>
      </div>
      <JobConditionsSummary job={job} compact />
      <Note
        tone={doubtfulContracts.includes(data.ccnlStatus) ? 'amber' : 'sky'}
        icon={data.ccnlVerified ? SecurityIcon : InfoIcon}
        className="items-center"
      >
        <p className="text-xs">Contratto e inquadramento</p>
        <p className="truncate font-semibold">{data.ccnlLabel}</p>
        {warning && <p className="text-xs">{warning}</p>}
      </Note>
      {data.activity && (
        <StatusPill tone={data.activity.tone} icon={SuccessIcon} className="self-start">
          {data.activity.label}
        </StatusPill>
      )}
      <div className="mt-auto grid grid-cols-3 py-1">
        <JobStatCell icon={PayIcon} label="Compenso" value={data.payLabel} />
        <JobStatCell icon={FlashIcon} label="Urgenza" value={data.urgencyLabel} divider />
        <JobStatCell icon={PlaceIcon} label="Luogo" value={data.location} divider />
      </div>
      {onOpen && (
        <Button onClick={() => onOpen(job)}>
          Dettagli
          <NextIcon className="size-4" />
        </Button>
      )}
    </Card>
  );
}
