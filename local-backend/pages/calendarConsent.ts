/*
 * Shows the consent page for a calendar link and turns the person's answer into a redirect to the
 * return address with a `result`. The attempt is looked up by the `state` in the query before the
 * method matters, so without one a POST changes nothing and gets the 404 page too. A POST ends the
 * attempt, and a grant also marks the link as connected; other methods list the sample events and
 * those exported for the account.
 */
import { formatAgendaUtc } from '#features/agenda/adapter/clock.records.ts';
import { authorizationPath } from '#features/agenda/google-calendar/calendar.records.ts';
import { html, page } from '../core/page.ts';
import { definePage, redirect } from '../core/plainPage.ts';
import { endAttempt, findAttempt } from '../domain/agenda/calendarLink.ts';
import { sampleCalendar } from '../domain/agenda/sampleCalendar.ts';

/** Stands in for Google's consent page, and says so. */
export default definePage({
  path: authorizationPath,
  handler(call) {
    const { db, method, query, form, origin } = call;
    const back = (result: string) => redirect(`${origin}/auth/google-calendar?result=${result}`);
    const link = findAttempt(call, query.get('state') ?? '');
    if (!link) {
      const advice = html`<p>La richiesta è scaduta o è stata annullata.</p>
        <p><a href="/auth/google-calendar?result=expired">Torna all’agenda</a></p>`;
      return page('Google Calendar (dimostrazione)', advice, 404);
    }
    if (method === 'POST') {
      // Comes before the answer is read, so a refusal ends the attempt just as a grant does.
      endAttempt(db, link.context_id);
      // A browser sends the name of the pressed button alone, so the presence of `grant` decides;
      // `deny` or an empty form returns here, before the link is updated.
      if (!form.has('grant')) return back('denied');
      db.run(
        "UPDATE agenda_calendar_link SET status = 'connected', revision = revision + 1 WHERE context_id = ?",
        link.context_id,
      );
      return back('success');
    }

    const samples = sampleCalendar.map(
      ({ day, title }) => html`<p>${title}, il ${String(day)} di ogni mese</p>`,
    );
    const exported = db
      .all<{ title: string; start_date: string }>(
        'SELECT * FROM agenda_calendar_export WHERE account_id = ? ORDER BY start_date',
        link.account_id,
      )
      .map(({ title, start_date }) => html`<p>${title}, ${formatAgendaUtc(start_date)} UTC</p>`);
    return page(
      'Google Calendar (dimostrazione)',
      html`<p class="note">
          Questa pagina sta al posto di quella di Google. Nessun dato lascia questo computer.
        </p>
        <p>Quillorant chiede di leggere questo calendario e di aggiungervi eventi.</p>
        <form method="post">
          <button name="grant" value="1">Consenti</button>
          <button name="deny" value="1">Rifiuta</button>
        </form>
        <ul>
          <li><h2>Calendario di esempio</h2>${samples}</li>
          <li><h2>Esportati da Quillorant</h2>${exported.length ? exported : html`<p>Nessun evento.</p>`}</li>
        </ul>`,
    );
  },
});
