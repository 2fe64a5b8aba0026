/*
 * Builds the agenda and the Google Calendar link from two adapters that load separately. The
 * agenda has no switch and is there on each page; googleCalendarService is null unless
 * googleCalendarEnabled is set.
 */
import { createAgendaServiceFacade } from '../facades/actions.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const agenda = () => import('#features/agenda/adapter/agenda.adapter.ts');
const calendar = () => import('#features/agenda/google-calendar/calendar.adapter.ts');

export function agendaServices({ client, options }: Wiring) {
  const { given } = planCapabilities(
    { 'agenda.google_calendar': lazy(calendar, (m) => m.createGoogleCalendarAdapter(client)) },
    { 'agenda.google_calendar': options.googleCalendarEnabled },
  );
  return {
    // The agenda's own adapter refuses the calendar; the link is `googleCalendarService`.
    agendaService: createAgendaServiceFacade(lazy(agenda, (m) => m.createAgendaAdapter(client))),
    googleCalendarService: given('agenda.google_calendar'),
  };
}
