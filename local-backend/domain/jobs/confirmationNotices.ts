import { day } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import { notify } from '../notifications.ts';
import { confirmationHolds, dueWithin } from './activity.ts';
import type { JobRow } from './announcements.ts';

/** Whoever was asked since the last confirmation is not asked again. A resting company has nothing to show. */
const unasked = `SELECT * FROM job_request
  WHERE status = 'aperta' AND opportunity_scope = 'career' AND active_until <= ?1
    AND author_id NOT IN company_resting AND NOT EXISTS (
      SELECT 1 FROM notification WHERE recipient_context_id = author_id AND type = 'job_expiring'
        AND entity_id = job_request.id
        AND julianday(created_at) > julianday(active_until) - ?2)`;

/** A lasting announcement leaves the search unless it is confirmed: its author hears of it in time. */
export function askForConfirmation(tools: Tools): void {
  const { db, now } = tools;
  const soon = new Date(Date.parse(now) + dueWithin).toISOString();
  for (const job of db.all<JobRow>(unasked, soon, confirmationHolds / day)) {
    const { id, title, author_type, author_id, active_until } = job;
    const what =
      active_until > now
        ? 'esce dalla ricerca tra pochi giorni. Se cerchi ancora, conferma che è attivo'
        : 'non è più nella ricerca. Se cerchi ancora, conferma che è attivo';
    notify(tools, {
      to: { type: author_type, id: author_id },
      type: 'job_expiring',
      title: 'Annuncio da confermare',
      message: `«${title}» ${what}; altrimenti chiudilo.`,
      entity: { type: 'job_request', id },
    });
  }
}
