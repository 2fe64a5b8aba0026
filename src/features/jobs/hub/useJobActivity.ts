/*
 * Keeps one resource that reads a page of saved jobs with the marks of the open job, and sends the
 * commands that change them. mark builds a command from the marks last read, and the state of that
 * command becomes the flags that the hub and its controls obey. The resource is keyed by the
 * acting profile alone, so changes of cursor or job ask for a refresh themselves.
 */
import { useState } from 'react';
import { hasStatus, isAccessLost, isRefusedOrInvalid } from '#core/data/refusals.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import type {
  JobActivityCommand,
  JobActivityService,
  JobInterestMap,
  SavedJobsPage,
} from './activity.records.ts';

const savedPageSize = 30;

interface Activity {
  saved: SavedJobsPage;
  interests: JobInterestMap | null;
}

interface Options {
  service: JobActivityService;
  acting: Acting;
  active: boolean;
  keepSessionView(): boolean;
  /** The job whose detail is open: its marks are read, and can be changed. */
  jobId: string | undefined;
}

/** A page of saved jobs and the marks of the open one, which every command changes together. */
export function useJobActivity({ service, acting, active, keepSessionView, jobId }: Options) {
  const [cursor, setCursor] = useState<string | null>(null);
  const activity = useResource<Activity, JobActivityCommand>({
    key: JSON.stringify(acting),
    active,
    async read(assertCurrent) {
      // Both parts succeed or fail as one: if either request is rejected, neither result is
      // returned.
      const [saved, interests] = await Promise.all([
        service.getSavedJobs({ ...acting, limit: savedPageSize, cursor }, { assertCurrent }),
        jobId ? service.getJobInterests({ ...acting, job_ids: [jobId] }, { assertCurrent }) : null,
      ]);
      return { saved, interests };
    },
    send: (command) =>
      'saved' in command ? service.setSavedJob(command) : service.setJobInterest(command),
    isRefusal: isRefusedOrInvalid,
  });
  const { value, command, refresh } = activity;
  useOnChange(cursor, () => void refresh());
  // Closing the detail leaves no id and causes no read; the marks are needed only for an open job.
  useOnChange(jobId, () => jobId && void refresh());
  useOnChange(active, () => active && value && !keepSessionView() && void refresh());

  const refusal = command.status === 'refused' ? command.error : null;
  const hasConflict = hasStatus(404, 409)(refusal);
  // Looked up by the current id, so marks read for an earlier job are not taken for those of the
  // present one.
  const entry = jobId ? value?.interests?.map[jobId] : undefined;
  const access = value?.interests?.write_access;
  // The right comes from the interests answer, not from the saved page, so nothing can be marked
  // until the marks of the open job are read.
  const canMark = Boolean(entry && access?.can_manage) && !activity.isLocked && !hasConflict;

  function mark(change: { saved: boolean } | { interested: boolean; source: 'modal' }): void {
    // The offline check stands last, so it runs only for a mark that would otherwise be sent.
    if (!canMark || !jobId || !entry || !access || tellOffline()) return;
    // Each mark gets a new mutation id. A retry does not pass through here, so it builds no second
    // command.
    void activity.give({
      ...acting,
      ...change,
      job_id: jobId,
      expected_revision: entry.revision,
      expected_write_version: access.version,
      mutation_id: crypto.randomUUID(),
    });
  }

  return {
    saved: value?.saved ?? null,
    entry,
    canMark,
    hasFailed: activity.error !== null,
    isReading: activity.refreshing,
    isForbidden: isAccessLost(refusal) || isAccessLost(activity.error),
    /** Asking again leads to the sign-in form, while any other refusal would only be repeated. */
    isSessionClosed: hasStatus(401)(refusal) || hasStatus(401)(activity.error),
    isUncertain: command.status === 'unknown',
    isRejected: refusal !== null && !hasConflict,
    hasConflict,
    /** A command must be settled before anything else is done in the hub. */
    isUnsettled: activity.isBusy || hasConflict,
    isFirstPage: cursor === null,
    refresh,
    /** Null leads back to the first page. */
    loadSaved: setCursor,
    setSaved: (saved: boolean) => mark({ saved }),
    setInterest: (interested: boolean) => mark({ interested, source: 'modal' }),
    retryMutation: () => void activity.repeat(),
    // The refusal is dismissed only after a successful read. If the read fails, a conflict goes on
    // blocking marks that would rest on the old revision.
    async resetMutation() {
      if (await refresh()) activity.dismiss();
    },
  };
}

export type JobActivity = ReturnType<typeof useJobActivity>;
