/*
 * Reduces an agenda reply to the busy times worth saving and builds a reply from them again. keep
 * checks that the data belongs to the scope and the requested range before it copies anything;
 * answerOf puts back the owner, status and summary that were left out.
 */
import {
  also,
  type Checked,
  count,
  exact,
  flag,
  having,
  list,
  oneOf,
  record,
  text,
  timestamp,
} from '#core/data/exact.ts';
import { dayMs } from '#core/data/time.ts';
import { keepOnly, type SavedResults } from '#storage/snapshots/secondary.records.ts';

const schedule = 'supabase-agenda-schedule-v1';
const longestRange = 400 * dayMs;

const filters = also(
  exact({ start: timestamp, end: timestamp, timezone: text(0, 80) }),
  ({ start, end }) => {
    // An unreadable date gives NaN and fails both comparisons, as does an empty span.
    const length = Date.parse(end) - Date.parse(start);
    return length > 0 && length <= longestRange;
  },
);

/** The saved agenda keeps when somebody is busy, and not with what. */
export const savedAgenda: SavedResults<Checked<typeof filters>> = {
  page: 'agenda',
  filters,
  keep(data, { start, end }, { scope }) {
    // Parsed once, so that ranges match by instant even when their text differs.
    const from = Date.parse(start);
    const to = Date.parse(end);
    const range = also(
      having({ start: timestamp, end: timestamp }),
      (range) => Date.parse(range.start) === from && Date.parse(range.end) === to,
    );
    const event = also(
      having({
        owner_context_type: oneOf(scope.context_type),
        owner_context_id: oneOf(scope.context_id),
        status: oneOf('active'),
        start_date: timestamp,
        end_date: timestamp,
        all_day: flag,
      }),
      ({ start_date, end_date }) => {
        const [begins, ends] = [Date.parse(start_date), Date.parse(end_date)];
        // An event that only touches an edge of the range counts as inside.
        return ends > begins && begins <= to && ends >= from;
      },
    );
    const answer = also(
      having({
        function_version: oneOf(schedule),
        range,
        events: list(event, 500),
        summary: having({ upcoming_events_count: count }),
        has_more: flag,
      }),
      ({ events, summary }) => summary.upcoming_events_count === events.length,
    );
    const { events, has_more } = keepOnly(answer, data);
    // Three fields are copied by name, so titles, places and descriptions never enter the saved
    // items.
    return {
      items: events.map(({ start_date, end_date, all_day }) => ({ start_date, end_date, all_day })),
      has_more,
    };
  },
  answerOf({ items, filters: range }, echo) {
    const events = keepOnly(list(record), items).map((event) => ({
      ...event,
      owner_context_type: echo.context_type,
      owner_context_id: echo.context_id,
      status: 'active',
    }));
    // Counted afresh from the items, which keeps the summary equal to the list.
    const summary = { upcoming_events_count: events.length };
    return { ...echo, function_version: schedule, range, summary, events };
  },
};
