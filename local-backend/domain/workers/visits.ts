import type { Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';

const sameVisitMs = 30 * 60_000;

/** Whether it counted: a page that is read again and again is one visit for half an hour. */
export function countVisit(tools: Tools, viewer: Party, workerId: string, source = 'profile') {
  const { db, clock, now } = tools;
  const isKnown = db.get(
    'SELECT 1 FROM worker_profile_view WHERE worker_id = ? AND viewer_id = ? AND viewed_at > ?',
    workerId,
    viewer.id,
    clock.after(-sameVisitMs),
  );
  if (isKnown || viewer.id === workerId) return false;
  db.insert('worker_profile_view', {
    worker_id: workerId,
    viewer_type: viewer.type,
    viewer_id: viewer.id,
    source,
    viewed_at: now,
  });
  return true;
}
