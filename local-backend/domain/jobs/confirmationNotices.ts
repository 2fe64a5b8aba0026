/*
 * Asks the authors of open career jobs to confirm them, from five days before `active_until` and
 * also after it. The query leaves out jobs that already have such a notification from their
 * current thirty days.
 */
import { day } from '../../core/clock.ts';
import type { Tools } from '../../core/tools.ts';
import { isResting } from '../companies/profiles.ts';
import { notify } from '../notifications.ts';
import { confirmationHolds, dueWithin } from './activity.ts';
import type { JobRow } from './announcements.ts';

/** Whoever was asked since the last confirmation is not asked again. */
const unasked = `SELECT * FROM job_request
  WHERE status = 'aperta' AND opportunity_scope = 'career' AND active_until <= ?1
    AND NOT EXISTS (
      SELECT 1 FROM notification WHERE recipient_context_id = author_id AND type = 'job_expiring'
        AND entity_id = job_request.id
        AND julianday(created_at) > julianday(active_until) - ?2)`;

/**
 * Each text continues a sentence that starts with the title and ends with a full stop added by the
 * message.
 */
const pressing = {
  search: {
    ahead: 'esce dalla ricerca tra pochi giorni',
    lapsed: 'non è più nella ricerca',
  },
  pause: {
    ahead:
      'è nascosto finché l’azienda è in pausa, ma va confermato entro pochi giorni: senza conferma scadono anche le candidature in attesa',
    lapsed:
      'è nascosto finché l’azienda è in pausa, e senza conferma non torna nella ricerca quando la riattivi',
  },
};

/** A lasting announcement leaves the search unless it is confirmed: its author hears of it in time. */
export function askForConfirmation(tools: Tools): void {
  const { db, now } = tools;
  // Compared as text with `active_until`, which `activeUntil` also writes with `toISOString`.
  const soon = new Date(Date.parse(now) + dueWithin).toISOString();
  // `julianday` counts in days, hence the division, which gives 30. Confirming on 28 March moves
  // the end to 27 April, so a notice of 26 March no longer counts.
  for (const job of db.all<JobRow>(unasked, soon, confirmationHolds / day)) {
    const { id, title, author_type, author_id, active_until } = job;
    const place = isResting(db, author_id) ? 'pause' : 'search';
    const what = pressing[place][active_until > now ? 'ahead' : 'lapsed'];
    notify(tools, {
      to: { type: author_type, id: author_id },
      type: 'job_expiring',
      title: 'Annuncio da confermare',
      message: `«${title}» ${what}. Se cerchi ancora, conferma che è attivo; altrimenti chiudilo.`,
      entity: { type: 'job_request', id },
    });
  }
}
