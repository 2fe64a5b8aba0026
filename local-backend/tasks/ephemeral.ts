import { defineTask } from '../core/tools.ts';

/** Nobody sees an expired story any more; here it goes, with its files and its viewers. */
export default defineTask({
  name: 'expired stories',
  run({ db, now }) {
    db.run('DELETE FROM ephemeral_content WHERE expires_at <= ?', now);
  },
});
