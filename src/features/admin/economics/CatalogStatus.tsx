/*
 * Shows how complete the stored CNEL archive is. `CatalogSummary` gives the verdict and the
 * totals, `SourceGroups` the same status source by source, with a row for each. Both read one
 * `CnelCatalogStatus` from their parent and look up a source through `entryOf`, so the count above
 * and the marks below agree. Nothing is fetched here: a refresh is passed up through `onRefresh`,
 * and `busy` comes back down.
 */
import { counted, formatDate, formatNumber } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { RetryIcon, SuccessIcon, WarningIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import {
  cnelArchiveSources,
  type CnelCatalogStatus,
  cnelSourceGroups,
  type CnelSourceKey,
  cnelSourceKeys,
  entryOf,
  primarySource,
} from './catalog.records.ts';
import { openDataAddress } from './openData.records.ts';

interface Props {
  status: CnelCatalogStatus;
}

/**
 * `busy` changes the refresh button and its text, while the figures of the last status stay on
 * screen during the check.
 */
export function CatalogSummary(props: Props & { busy: boolean; onRefresh(): void }) {
  const { status, busy, onRefresh } = props;
  // The tile for main agreements falls back with `||`, so a zero counts as missing too: with
  // `primary_effective` 0 and `primary_selectable` 12 it shows 12.
  const { agreements, levels } = status;
  const all = cnelSourceKeys.length;
  // A source is present as soon as it holds one record, whatever its age. If a single source has
  // none, `present` is one less than `all`, and the note turns amber and calls the archive
  // incomplete.
  const present = cnelSourceKeys.filter((source) => entryOf(status, source).total > 0).length;
  // Belongs to the archive as a whole, unlike the date in each row. Without one the note reads
  // "Mai".
  const updated = status.source.latest_source_updated_at;
  return (
    <>
      <Note
        tone={present === all ? 'green' : 'amber'}
        title={
          present === all ? 'Tutte le fonti CNEL sono presenti' : 'Archivio CNEL da completare'
        }
        actions={
          <>
            <Button size="sm" variant="outline" icon={RetryIcon} busy={busy} onClick={onRefresh}>
              {busy ? 'Verifica in corso…' : 'Aggiorna riepilogo'}
            </Button>
            <Button size="sm" variant="outline" disabled>
              Controlla tutte le versioni
            </Button>
          </>
        }
      >
        Copertura: {present}/{all} fonti · Ultimo aggiornamento registrato:{' '}
        {updated ? formatDate(updated, 'dateTime') : 'Mai'}
      </Note>
      <div className="grid grid-cols-2 gap-3 md:grid-cols-4">
        <StatTile label="Record CNEL" value={formatNumber(agreements.total)} />
        <StatTile
          label="CCNL principali"
          value={formatNumber(agreements.primary_effective || agreements.primary_selectable)}
          note="selezionabili dall'azienda"
        />
        <StatTile label="Fonti rappresentate" value={present} note={`su ${all} fonti`} />
        <StatTile
          label="Livelli utilizzabili"
          value={formatNumber(levels.usable)}
          note={counted(levels.total, 'livello totale', 'livelli totali')}
        />
      </div>
    </>
  );
}

/**
 * The sections come from `cnelSourceGroups`, the summary's count from `cnelSourceKeys`. A new
 * source has to stand in both, or it would be counted without having a row. Titles serve as React
 * keys and must differ from one another.
 */
export function SourceGroups({ status }: Props) {
  return cnelSourceGroups.map(({ title, description, sources }) => (
    <section key={title} aria-label={title} className="flex flex-col gap-3">
      <SectionHeading text={description}>{title}</SectionHeading>
      <Card list>
        {sources.map((source) => (
          <CnelSourceRow key={source} status={status} source={source} />
        ))}
      </Card>
    </section>
  ));
}

/**
 * One source with its mark, name, number of records and installed version. The main source also
 * gets a pill, by comparison with `primarySource`.
 */
function CnelSourceRow({ status, source }: Props & { source: CnelSourceKey }) {
  const { label, type } = cnelArchiveSources[source];
  // The name becomes a link where the source's type yields an address, and stays plain text
  // otherwise.
  const address = openDataAddress(type);
  // The two values are read separately: `total` decides the mark and the wording of the last
  // button, `updated` the version line. A source with records but no date therefore has a green
  // mark and still reads "Non disponibile".
  const { total, latest_source_updated_at: updated } = entryOf(status, source);
  return (
    <div className="flex gap-3 p-4">
      {total > 0 ? (
        <SuccessIcon className="shrink-0 text-green-ink" />
      ) : (
        <WarningIcon className="shrink-0 text-amber-ink" />
      )}
      <div className="flex min-w-0 grow flex-col gap-3 sm:flex-row sm:items-center">
        <div className="min-w-0 grow">
          <div className="mb-1 flex flex-wrap items-center gap-2">
            <h3 className="font-semibold">
              {address ? (
                <Pressable href={address} className="underline">
                  {label}
                </Pressable>
              ) : (
                label
              )}
            </h3>
            {source === primarySource && <StatusPill tone="sky">CCNL principale</StatusPill>}
          </div>
          <p className="text-muted">{counted(total, 'record archiviato', 'record archiviati')}</p>
          <p className="text-xs text-muted">
            Versione installata: {updated ? formatDate(updated, 'short') : 'Non disponibile'}
          </p>
        </div>
        {/* Nothing imports the catalogue yet, as the page's note says. */}
        <div className="flex shrink-0 gap-2">
          <Button size="sm" disabled>
            Controlla
          </Button>
          <Button size="sm" disabled>
            {total > 0 ? 'Aggiorna' : 'Scarica'}
          </Button>
        </div>
      </div>
    </div>
  );
}
