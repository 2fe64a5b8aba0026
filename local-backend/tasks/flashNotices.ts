/*
 * Reminds authors first, then settles the notices of Flash jobs.
 */
import { defineTask } from '../core/tools.ts';
import { remindAuthors, settleFlashNotices } from '../domain/jobs/flashNotices.ts';

export default defineTask({
  name: 'notices of Flash jobs',
  run(tools) {
    remindAuthors(tools);
    settleFlashNotices(tools);
  },
});
