import { useEffect, useRef } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { JobApplicationsService } from '#features/jobs/adapter/applicationCalls.records.ts';
import { watchOwnJobChanges } from '#features/jobs/announcement/ownJobChanges.controller.ts';
import { CompanyOpenJobsBlock } from './CompanyOpenJobsBlock.tsx';
import { OwnedJobsList } from './OwnedJobsList.tsx';
import { type OwnedJobsInputs, useOwnedJobs } from './useOwnedJobs.ts';
import { Loading } from '#ui/states/Loading.tsx';

export interface OwnedJobsManagerProps extends Omit<OwnedJobsInputs, 'jobId'> {
  scope: ActiveContext;
  /** Says who waits for an answer before an announcement is closed. */
  applications?: JobApplicationsService;
  /** The open announcements as a block of the company's page, instead of a whole screen. */
  presentation?: 'profile';
  /** False while the tab that holds it is hidden. */
  active?: boolean;
  isCurrent?: IsCurrent;
  onCreate?(): void;
  onEdit?(jobId: string): void;
  /** Leads from the block to the whole screen. */
  onManage?(): void;
}

export default function OwnedJobsManager({
  presentation,
  applications,
  active = true,
  isCurrent,
  onCreate,
  onEdit,
  onManage,
  ...inputs
}: OwnedJobsManagerProps) {
  const isProfile = presentation === 'profile';
  const owned = useOwnedJobs({
    ...inputs,
    initialStatus: isProfile ? 'aperta' : inputs.initialStatus,
  });
  const { choose, refresh } = owned;
  useEffect(() => {
    if (!active) void choose(null);
  }, [active, choose]);

  // Its page may be kept while an announcement is edited on another.
  const isOutdated = useRef(false);
  useEffect(() => {
    if (!active) return watchOwnJobChanges(() => void (isOutdated.current = true));
    if (isOutdated.current) refresh();
    isOutdated.current = false;
  }, [active, refresh]);

  if (owned.phase === 'waiting') {
    return <Loading label="Attendi il profilo attivo…" />;
  }
  const host = { owned, onEdit, onCreate: owned.canManage ? onCreate : undefined };
  return isProfile ? (
    <CompanyOpenJobsBlock
      {...host}
      onManage={onManage}
      isCurrent={() => active && isCurrent?.() !== false}
    />
  ) : (
    <OwnedJobsList {...host} {...{ applications }} actorName={inputs.scope.displayName} />
  );
}
