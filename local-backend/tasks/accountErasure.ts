import { minute } from '../core/clock.ts';
import { defineTask } from '../core/tools.ts';
import { advanceErasure, erasuresWaitingSince } from '../domain/erasure.ts';

/** What somebody has confirmed goes on without them. */
export default defineTask({
  name: 'account erasure',
  run(tools) {
    for (const job of erasuresWaitingSince(tools.db, tools.clock.after(-minute))) {
      advanceErasure(tools, job);
    }
  },
});
