/*
 * Builds the card data from a job and renders the compact view, whose argument-free `onOpen` is
 * bound to that job.
 */
import type { JobDetails } from '../announcement/job.records.ts';
import { buildJobCardData } from '../announcement/cardData.records.ts';
import { JobCardView } from './JobCardView.tsx';

export function JobCard<Job extends JobDetails>({
  job,
  onOpen,
}: {
  job: Job;
  onOpen?: (job: Job) => void;
}) {
  return <JobCardView data={buildJobCardData(job)} onOpen={onOpen && (() => onOpen(job))} />;
}
