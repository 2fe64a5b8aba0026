import { day, minute } from '../core/clock.ts';
import { defineTask } from '../core/tools.ts';
import {
  advanceErasure,
  erasuresWaitingSince,
  resetsLeftSince,
  setErasureStage,
} from '../domain/erasure.ts';

/** What somebody has confirmed for themselves goes on without them; what for another one lapses. */
export default defineTask({
  name: 'account erasure',
  run(tools) {
    for (const job of erasuresWaitingSince(tools.db, tools.clock.after(-minute))) {
      advanceErasure(tools, job);
    }
    for (const job of resetsLeftSince(tools.db, tools.clock.after(-day))) {
      setErasureStage(tools, job, 'cancelled');
    }
  },
});
