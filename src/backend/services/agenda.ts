import { createAgendaServiceFacade } from '../facades/actions.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { unbuiltService } from '../unbuilt.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const adapters = () => import('#features/agenda/stub.adapter.ts');

export function agendaServices({ client, options }: Wiring) {
  const { when } = planCapabilities(
    { 'agenda.google_calendar': lazy(adapters, (m) => m.createGoogleCalendarAdapter(client)) },
    { 'agenda.google_calendar': options.googleCalendarEnabled },
  );
  return {
    // The agenda's own adapter refuses the calendar; the link is `googleCalendarService`.
    agendaService: createAgendaServiceFacade(lazy(adapters, (m) => m.createAgendaAdapter(client))),
    googleCalendarService: when('agenda.google_calendar', () => unbuiltService()),
  };
}
