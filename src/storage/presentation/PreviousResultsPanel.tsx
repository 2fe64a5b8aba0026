/*
 * Lists the results a page held last as inert cards under a heading chosen by page. Agenda cards
 * say only that the time is taken and give the period in UTC and, unless it lasts all day, in
 * Italian time too. Cards of other pages show a name or title and a place.
 */
import { formatRomePeriod } from '#features/agenda/adapter/clock.records.ts';
import { cx } from '#ui/cx.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import type { SecondarySnapshot } from '../snapshots/secondary.ts';
import { previousRows } from './previousRows.ts';

/**
 * Partial, since a page without an entry here gets the general heading instead.
 */
const headings: Partial<Record<SecondarySnapshot['page'], string>> = {
  agenda: 'Impegni precedenti',
  matches: 'Opportunità precedenti',
};

/** The live agenda's clock: on the device's own, every event would seem to have moved. */
const utcTime = (instant = '') =>
  new Date(instant).toLocaleString('it-IT', {
    dateStyle: 'medium',
    timeStyle: 'short',
    timeZone: 'UTC',
  });

interface PreviousResultsPanelProps {
  value: SecondarySnapshot | null;
  /** The live answer is on its way. */
  busy?: boolean;
}

/** What a page showed last, to be read only. */
export function PreviousResultsPanel({ value, busy = false }: PreviousResultsPanelProps) {
  // Null and snapshots of another kind draw nothing. A secondary snapshot without rows still draws
  // its heading above an empty list.
  if (value?.kind !== 'secondary') return null;
  const heading = headings[value.page] ?? 'Risultati precedenti';
  // Switches both layout and content: agenda cards stay in one column and leave out the row's own
  // title, the others use two columns from the sm width on.
  const isAgenda = value.page === 'agenda';
  return (
    <section inert aria-label={heading} aria-busy={busy} className="flex flex-col gap-3">
      <div>
        <h2 className="text-base font-semibold">{heading}</h2>
        {busy && <output className="block text-muted">Aggiornamento in corso…</output>}
        {value.page === 'matches' && (
          <p className="text-muted">
            Queste opportunità non confermano un suggerimento ancora valido.
          </p>
        )}
      </div>
      <ul className={cx('grid gap-3', !isAgenda && 'sm:grid-cols-2')}>
        {previousRows(value).map((row, index) => (
          <Card as="li" key={row.id ?? index}>
            <h3 className="truncate font-semibold">
              {isAgenda ? 'Occupato' : (row.name ?? row.job?.title ?? row.title)}
            </h3>
            {isAgenda && !row.all_day && (
              <p>
                {formatRomePeriod({ start_date: row.start_date!, end_date: row.end_date! })} · ora
                italiana
              </p>
            )}
            <p className={cx('text-muted', !isAgenda && 'truncate')}>
              {isAgenda
                ? `${utcTime(row.start_date)} – ${utcTime(row.end_date)} UTC`
                : (row.location ?? row.job?.location)}
            </p>
          </Card>
        ))}
      </ul>
    </section>
  );
}
