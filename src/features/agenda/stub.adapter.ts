/*
 * Both adapter factories come from `unbuiltAdapter`, and their string arguments share the entry
 * `agenda.google_calendar`.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createAgendaAdapter = unbuiltAdapter(
  'AGENDA',
  'agenda.persistence',
  'agenda.realtime',
  'agenda.google_calendar',
);
export const createGoogleCalendarAdapter = unbuiltAdapter(
  'GOOGLE_CALENDAR',
  'agenda.google_calendar',
);
