/*
 * Sows the job catalog and then publishes the demo jobs through the command their authors would
 * use. A status beyond that is set afterwards by a direct change.
 */
import { changeJob, findJob } from '../domain/jobs/announcements.ts';
import { careers, internships } from './jobs/careers.ts';
import { sowCatalog } from './jobs/catalog.ts';
import { publicationOf } from './jobs/demoJob.ts';
import { engagements, flashJobs } from './jobs/engagements.ts';
import { defineSeed } from './world.ts';

export default defineSeed(async ({ as, backend, daysAgo }) => {
  daysAgo(60);
  backend.command(({ db, now }) => sowCatalog(db, now));

  for (const [index, demo] of [
    ...careers,
    ...internships,
    ...engagements,
    ...flashJobs,
  ].entries()) {
    // Spreads the times of day: the job with index 12 appears at 10:24.
    daysAgo(demo.daysAgo, `${8 + (index % 10)}:${(index * 17) % 60}`);
    const publication = publicationOf(backend.db, backend.clock.ms(), demo);
    // Without a publication the job is left out, so later seeds have to cope with its absence.
    if (!publication) continue;
    const { job } = await as(demo.by[0]).call<{ job: { id: string } }>(
      'create_job_request',
      publication,
    );
    // No command of its author sets a job going or completes it.
    const { status } = demo;
    if (status)
      backend.command((tools) => changeJob(tools, findJob(tools.db, job.id)!, { status }));
  }
});
