/*
 * Loads the Radar for one view and search by paging two server lists side by side, the rows and
 * the visibility entries, as if they were one. Each page carries a cursor for both, and a list
 * that has ended is skipped while the other goes on. The pages are then merged, stripped of
 * repeats and filtered so that a privately listed entry never appears as a named row.
 */
import { isPassing } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { NetworkService } from '../connections/networkStore.records.ts';
import { nextCursorOf, type RadarView } from './follows.records.ts';

/**
 * A null member means that list has ended. A first page is marked by having no Cursors object at
 * all.
 */
interface Cursors {
  rows: string | null;
  visibility: string | null;
}

interface RadarListsOptions {
  service: NetworkService;
  acting: Acting;
  view: RadarView;
  search: string;
}

/** Both lists at once or neither: a row must never show whom the other list keeps hidden. */
async function readBoth(
  { service, acting, view, search }: RadarListsOptions,
  after: Cursors | null,
) {
  const question = { ...acting, view, search, limit: 30 };
  // With after null, after?.rows is undefined and not null, so a first page reads both lists. With
  // { rows: 'a', visibility: null } only the rows are fetched. Promise.all rejects when either
  // read fails, so no page holds just one of them by accident.
  const [radar, visibility] = await Promise.all([
    after?.rows === null
      ? null
      : service.getRadarNetwork({ ...question, cursor: after?.rows, include_summary: !after }),
    after?.visibility === null
      ? null
      : service.manageRadarVisibility({ ...question, action: 'list', cursor: after?.visibility }),
  ]);
  // A skipped list adds nothing and hands on null, so it stays ended on later pages.
  return {
    rows: radar?.rows ?? [],
    privateEntries: visibility?.private_entries ?? [],
    requests: visibility?.requests ?? [],
    next: {
      rows: radar?.next_cursor ?? null,
      visibility: visibility ? nextCursorOf(visibility) : null,
    },
  };
}

/** A later entry takes the place of an earlier one with its id. */
const onceEach = <T extends { radar_id?: string | null }>(entries: T[]) => [
  ...new Map(entries.map((entry, index) => [entry.radar_id ?? index, entry])).values(),
];

export function useRadarLists(options: RadarListsOptions) {
  const { acting, view, search } = options;
  const { pages, ...reading } = useLongList({
    queryKey: ['network-radar', acting, view, search],
    queryFn: ({ pageParam }) => withWriteTimeout(() => readBoth(options, pageParam)),
    initialPageParam: null as Cursors | null,
    // Goes on while either list has a cursor: { rows: null, visibility: 'b' } still asks for a
    // page.
    getNextPageParam: ({ next }) => (next.rows || next.visibility ? next : undefined),
    refetchOnMount: 'always',
    gcTime: 0,
    isPassing,
  });
  if (!pages) return { ...reading, lists: null };

  // A repeated id keeps its first place but takes the latest value, as Map does. Entries without
  // an id are keyed by a number and cannot clash with a text id.
  const privateEntries = onceEach(pages.flatMap((page) => page.privateEntries));
  // Gathered from all pages before the rows are filtered, so a private entry on page two also
  // removes a matching row that came with page one.
  const hidden = new Set(privateEntries.flatMap(({ radar_id }) => radar_id ?? []));
  const rows = onceEach(pages.flatMap((page) => page.rows));
  const requests = onceEach(pages.flatMap((page) => page.requests));
  return {
    ...reading,
    lists: {
      privateEntries,
      rows: rows.filter(({ radar_id }) => !hidden.has(radar_id ?? '')),
      requests: requests.filter(({ role }) => role === 'responder'),
    },
  };
}

export type RadarLists = NonNullable<ReturnType<typeof useRadarLists>['lists']>;
