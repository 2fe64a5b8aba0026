/*
 * Stands in for a Google Calendar link: it shows the link, begins and ends attempts to connect,
 * imports sample events for a period and records exports of private events. Only the owner of the
 * context gets past the first check. Apart from `status`, each command repeats the revision, epoch
 * and ownership version that the caller read, and one difference is enough for a 409. Import and
 * export also need a connected link. The other commands change the link and answer with a view
 * that is read afterwards.
 */
import { also, type Checked, either, exact, oneOf, text } from '#core/data/exact.ts';
import {
  authorizationPath,
  calendarReceipts,
  expectationFields,
  exportFields,
  importFields,
  isAllowedImport,
  viewFields,
} from '#features/agenda/google-calendar/calendar.records.ts';
import type { Database } from '../core/database.ts';
import { defineFunction } from '../core/procedure.ts';
import { refuse } from '../core/refusal.ts';
import { findEvent, writeVersionOf } from '../domain/agenda/agenda.ts';
import {
  beginAttempt,
  type CalendarLink,
  calendarView,
  endAttempt,
  forgetLink,
  linkOf,
} from '../domain/agenda/calendarLink.ts';
import { sampleEvents } from '../domain/agenda/sampleCalendar.ts';
import { actingMembers } from '../domain/contexts.ts';

/**
 * What a command must repeat from the view it was based on, besides the context it acts in.
 */
const expecting = { ...actingMembers, ...expectationFields };
const importing = exact({ ...expecting, ...importFields, action: oneOf('import') });
const exporting = exact({ ...expecting, ...exportFields, action: oneOf('export') });
const command = either(
  either(
    exact({ ...actingMembers, action: oneOf('status') }),
    exact({ ...expecting, action: oneOf('begin', 'cancel', 'disconnect') }),
  ),
  either(also<Checked<typeof importing>>(importing, isAllowedImport), exporting),
);

// The client's rule for the address holds only in a browser that this server delivered to.
const begun = exact({ ...viewFields, authorization_url: text(1) });
const receipt = either(
  either(calendarReceipts.status, begun),
  either(calendarReceipts.import, calendarReceipts.export),
);

/** Other periods keep their events, and the consent that was given for them. */
function importEvents(
  db: Database,
  { context_id }: CalendarLink,
  asked: Checked<typeof importing>,
) {
  const { time_min, time_max, share_busy, command_id } = asked;
  const events = sampleEvents(time_min, time_max, share_busy);
  // `REPLACE` lets an event that is already stored under the same key take its new values, so
  // importing a period twice does not fail on it. Nothing is removed here.
  for (const event of events) {
    // The times are stored as milliseconds beside the whole event, which makes them plain numbers
    // to compare: `1970-01-02T00:00:00Z` becomes 86,400,000.
    const times = [Date.parse(event.start_date), Date.parse(event.end_date)];
    db.run(
      'REPLACE INTO agenda_calendar_import VALUES (?, ?, ?, ?, ?)',
      context_id,
      event.id,
      ...times,
      event,
    );
  }
  // The choice is kept on the link and not on the events, and the latest import decides it, even
  // one whose period held no events.
  db.run(
    'UPDATE agenda_calendar_link SET share_busy = ? WHERE context_id = ?',
    share_busy,
    context_id,
  );
  return { ok: true, action: 'import', command_id, imported: events.length } as const;
}

/** Refuses with 400: after a 409 the client would keep a command that can never succeed. */
function exportEvent(db: Database, link: CalendarLink, asked: Checked<typeof exporting>) {
  const { event_id, event_revision, command_id } = asked;
  const { account_id } = link;
  const event = findEvent(db, link.context_id, event_id);
  // A missing event has no revision, so it fails the same comparison as an outdated one and gets
  // the same refusal.
  if (event?.revision !== event_revision || event.input.visibility !== 'private')
    refuse(400, 'event_not_exportable');
  // An event is exported once per account. After an export at revision 2, asking again at revision
  // 2 succeeds without a second row, while revision 3 is refused.
  const earlier = db.get<{ event_revision: number }>(
    'SELECT * FROM agenda_calendar_export WHERE account_id = ? AND event_id = ?',
    account_id,
    event_id,
  );
  if (earlier && earlier.event_revision !== event_revision) refuse(400, 'event_already_exported');
  const { title, start_date } = event.input;
  if (!earlier)
    db.insert('agenda_calendar_export', {
      account_id,
      event_id,
      event_revision,
      title,
      start_date,
    });
  return { ok: true, action: 'export', command_id, exported: 1 } as const;
}

export default defineFunction({
  name: 'google-calendar',
  actor: 'context',
  accepts: command,
  // Only import and export carry a `command_id`; the others give null.
  idempotency: (payload) => ('command_id' in payload ? payload.command_id : null),
  check: receipt,
  handler(call): Checked<typeof receipt> {
    const { db, account, context, payload, origin } = call;
    if (context.role !== 'owner') refuse(403, 'owner_required');
    // A function, because the view must be read anew after a command has changed the link.
    const view = () => calendarView(db, context, account.id);
    if (payload.action === 'status') return view();

    const link = linkOf(db, context.id, account.id);
    // All three must agree, since the link and the rights over the context can change
    // independently of each other.
    const isUnchanged =
      payload.expected_revision === link.revision &&
      payload.expected_epoch === link.epoch &&
      payload.expected_ownership_version === writeVersionOf(context);
    if (!isUnchanged) refuse(409, 'calendar_changed');
    if ('command_id' in payload) {
      if (link.status !== 'connected') refuse(409, 'calendar_not_connected');
      return payload.action === 'import'
        ? importEvents(db, link, payload)
        : exportEvent(db, link, payload);
    }
    if (payload.action === 'begin') {
      // The attempt is begun before `view()` is called, so the view in the reply is read with the
      // attempt in place. The state travels in the address.
      const state = beginAttempt(call, context.id);
      return { ...view(), authorization_url: `${origin}${authorizationPath}?state=${state}` };
    }
    if (payload.action === 'cancel') endAttempt(db, context.id);
    else forgetLink(db, context.id);
    // Reached by `cancel` and `disconnect`, with the link as they left it.
    return view();
  },
});
