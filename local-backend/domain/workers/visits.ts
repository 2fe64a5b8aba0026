import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { isHeldBy } from './profiles.ts';

const sameVisitMs = 30 * 60_000;

/** For whichever context they look: nobody visits themselves. */
interface Visitor extends Party {
  accountId: string;
}

/** Whether it counted: a page that is read again and again is one visit for half an hour. */
export function countVisit(tools: Tools, viewer: Visitor, workerId: string, source = 'profile') {
  const { db, clock, now } = tools;
  const isKnown = db.get(
    'SELECT 1 FROM worker_profile_view WHERE worker_id = ? AND viewer_id = ? AND viewed_at > ?',
    workerId,
    viewer.id,
    clock.after(-sameVisitMs),
  );
  if (isKnown || isHeldBy(db, viewer.accountId, workerId)) return false;
  db.insert('worker_profile_view', {
    worker_id: workerId,
    viewer_type: viewer.type,
    viewer_id: viewer.id,
    source,
    viewed_at: now,
  });
  return true;
}
