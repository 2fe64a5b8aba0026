import type { IsCurrent } from '#core/data/currency.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type {
  JobCatalogService,
  PublicationService,
} from '#features/jobs/adapter/jobCalls.records.ts';
import type { PublicationAttempt } from '#features/job-publication/rules/attempt.records.ts';
import type { FieldErrors } from '#features/job-publication/rules/conditions.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';

/** The gate mounts a new form when one of these changes. */
export interface PublicationInputs {
  /** Only of an edit. */
  sourceJob?: JobRequest;
  accountId: string;
  actor: ProfileTarget & { display_name: string | null };
  contextReady: boolean;
  service: PublicationService;
  catalogService: JobCatalogService;
  isCurrent: IsCurrent;
  runtimeKey: string;
  onAccessLost(): void;
  onReload(): void;
  onDone(): void;
  /** Leaves no way back into a form that has nothing left to do. */
  onPublished(): void;
  onConfigureCcnl(): void;
}

export type PublicationStep = 1 | 2 | 3;

export type DraftOutcome = 'saved' | 'unavailable' | 'heldByOtherTab';

export interface PublicationState {
  step: PublicationStep;
  notice: string;
  /** Where the author is led next. A new record at every check, also for the same field. */
  fault: { step: 1 | 2; name: string } | null;
  conditionErrors: FieldErrors;
  catalogRefreshVersion: number;
  /** How the last write of the draft ended. */
  draftOutcome: DraftOutcome;
  /** Stored, and sent or waiting to be sent again. It locks the form. */
  pendingAttempt: PublicationAttempt | null;
  /** The pending attempt does not even leave the device, so no retry can end it. */
  isUnsendable: boolean;
  inFlight: boolean;
  editConflict: boolean;
}
