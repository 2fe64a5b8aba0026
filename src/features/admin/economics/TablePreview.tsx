/*
 * Shows one saved pay table beside its official document and, while it awaits review, the form
 * that corrects, declines or approves it. TablePreview draws the saved levels; Decision edits a
 * separate text held in the shared review. Approval depends on comparing the two, so corrections
 * have to be saved and come back in the table first. A table in another status is read-only but
 * can still be copied into a new draft.
 */
import { useEffect, useRef } from 'react';
import { parseJson } from '#core/data/guards.ts';
import { isTooLong } from '#core/data/textLength.ts';
import { missing } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { CopyIcon, ExternalIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { EconomicTableBatch } from './batch.records.ts';
import type { EconomicLevel } from './levels.records.ts';
import type { TableReview } from './useTableReviews.ts';
import type { TablesReview } from './useTablesReview.ts';

/**
 * Has an entry for each status that a batch may carry. A status added to the batch rule without a
 * tone here fails type checking in TableStatus.
 */
const tones = {
  pending_review: 'amber',
  approved: 'green',
  rejected: 'red',
  discarded: 'grey',
} as const;

export const TableStatus = ({ status }: Pick<EconomicTableBatch, 'status'>) => (
  <StatusPill tone={tones[status]}>{status}</StatusPill>
);

/**
 * Drives both the headings and the cells, so the two cannot get out of step. The names are checked
 * against EconomicLevel, and their order is the order on screen.
 */
const columns: readonly (readonly [keyof EconomicLevel, string])[] = [
  ['level_code', 'Livello'],
  ['level_name', 'Qualifica'],
  ['minimum_monthly_gross', 'Mensile lordo'],
  ['minimum_annual_gross', 'Annuale lordo'],
  ['minimum_hourly_gross', 'Orario lordo'],
  ['monthly_payments', 'Mensilità'],
  ['weekly_hours', 'Ore settimanali'],
  ['valid_from', 'Dal'],
  ['valid_to', 'Al'],
];

/**
 * The review is the whole shared object. Its own field of the same name, review.review, holds what
 * has been typed about the open table and may be absent, in which case no decision form is shown.
 */
interface Props {
  table: EconomicTableBatch;
  review: TablesReview;
}

export function TablePreview({ table, review }: Props) {
  const { status } = review;
  const ref = useRef<HTMLDivElement>(null);
  // It stands below two forms: opened from the list, it would be out of sight.
  useEffect(() => {
    // Runs at each new status but scrolls for the table kind alone, so a save or a failure told
    // elsewhere does not move the page. The optional call lets the component run where the DOM has
    // no scrollIntoView.
    if (status?.kind === 'table') ref.current?.scrollIntoView?.({ block: 'start' });
  }, [status]);
  return (
    <Card
      as="section"
      ref={ref}
      aria-label="Anteprima"
      className="flex scroll-mt-20 flex-col gap-3"
    >
      <SectionHeading className="wrap-anywhere">
        Anteprima · {table.agreement_catalog_key}
      </SectionHeading>
      {status?.kind === 'table' && (
        <Note role="status" tone="green">
          {status.text}
        </Note>
      )}
      <p>
        Stato: <TableStatus status={table.status} />
      </p>
      <p className="text-xs text-muted wrap-anywhere">
        SHA-256 del documento: <span className="font-mono">{table.source_sha256}</span>
      </p>
      <div className="flex flex-wrap gap-2">
        <Button size="sm" icon={ExternalIcon} href={table.source_url}>
          Apri documento ufficiale
        </Button>
        <Button
          size="sm"
          icon={CopyIcon}
          disabled={review.isLocked}
          onClick={() => review.reuse(table)}
        >
          Copia in una nuova bozza
        </Button>
      </div>
      <LevelsTable levels={table.levels} />
      {table.status === 'pending_review' && review.review && (
        <Decision table={table} review={review} typed={review.review} />
      )}
    </Card>
  );
}

/** Figures are not formatted: rounding would hide a difference from the document. */
function LevelsTable({ levels }: Pick<EconomicTableBatch, 'levels'>) {
  // The section takes focus so that the keyboard can scroll a table wider than the screen. Rows
  // are keyed by code and start together, because one level may appear with several periods; the
  // pair has to be unique in a table. Only null or undefined becomes the missing mark, so a 0 is
  // printed as 0.
  return (
    <section
      aria-label="Livelli della tabella"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      className="overflow-x-auto rounded-md border border-line"
    >
      <table className="w-full text-left text-xs tabular-nums">
        <thead className="bg-sunken text-muted">
          <tr>
            {columns.map(([name, title]) => (
              <th key={name} scope="col" className="p-2 font-semibold">
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="divide-y divide-line">
          {levels.map((level) => (
            <tr key={`${level.level_code}:${level.valid_from}`}>
              {columns.map(([name]) => (
                <td key={name} className="p-2 whitespace-nowrap first:font-semibold">
                  {level[name] ?? missing}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </section>
  );
}

const longestNotes = 2000;

/**
 * Offers four actions with different demands. Saving needs nothing beyond an unlocked review,
 * rejecting and discarding need notes, and approving needs notes, saved levels, the tick and the
 * typed word.
 */
function Decision({ table, review, typed }: Props & { typed: TableReview }) {
  const change = review.changeReview;
  // Notes of spaces alone count as none. The length is tested here as well as by the text area,
  // because maxLength limits typing but not a value set by code.
  const hasNotes = typed.notes.trim() !== '' && !isTooLong(typed.notes, longestNotes);
  // What gets approved is the saved table, so the editor must not show another.
  const isSaved = JSON.stringify(parseJson(typed.levels)) === JSON.stringify(table.levels);
  // The word must match exactly: "approva" or "APPROVA" with a space after it leaves the button
  // disabled. The autoCapitalize setting merely helps on virtual keyboards and changes nothing
  // typed on a physical one.
  const isConfirmed = typed.acknowledged && typed.confirmation === 'APPROVA';
  // The comparison above is between values written out again as JSON, so spacing and line breaks
  // in the editor do not matter, but the order of keys does, and 1200 differs from "1200". Two
  // empty lists would count as equal, which is why approval also asks for at least one level.
  return (
    <fieldset disabled={review.isLocked} className="flex min-w-0 flex-col gap-3">
      <TextArea
        label="Correzioni ai livelli (JSON)"
        className="[&_textarea]:font-mono"
        rows={5}
        spellCheck={false}
        autoCapitalize="none"
        value={typed.levels}
        onChange={({ target }) => change({ levels: target.value })}
      />
      <Note
        tone={isSaved ? 'grey' : 'amber'}
        actions={
          <Button size="sm" variant="outline" onClick={review.save}>
            Salva correzioni
          </Button>
        }
      >
        Le modifiche al JSON vanno salvate e rilette prima dell’approvazione.
      </Note>
      <TextArea
        label="Note di revisione"
        hint="Servono per ogni decisione."
        maxLength={longestNotes}
        value={typed.notes}
        onChange={({ target }) => change({ notes: target.value })}
      />
      <Check
        label="Ho letto il documento e confrontato tutti i livelli della bozza salvata."
        checked={typed.acknowledged}
        onCheckedChange={(acknowledged) => change({ acknowledged })}
      />
      <Field
        label="Scrivi APPROVA"
        autoComplete="off"
        autoCapitalize="characters"
        value={typed.confirmation}
        onChange={({ target }) => change({ confirmation: target.value })}
      />
      <div className="grid grid-cols-2 gap-2 sm:flex">
        <Button tone="red" disabled={!hasNotes} onClick={() => review.decline('reject')}>
          Rifiuta bozza
        </Button>
        <Button disabled={!hasNotes} onClick={() => review.decline('discard')}>
          Scarta bozza
        </Button>
        <Button
          variant="filled"
          className="col-span-2 sm:ml-auto"
          disabled={!(hasNotes && isSaved && isConfirmed && table.levels.length > 0)}
          onClick={review.approve}
        >
          Approva livelli verificati
        </Button>
      </div>
    </fieldset>
  );
}
