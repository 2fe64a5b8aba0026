/*
 * Renders the administrator's manual review of pay tables, from the list through drafting to the
 * decision on one table. A single useTablesReview result goes to each section, so the list, the
 * outcome notes, the pasted payload, the new draft and the open table act on the same state. The
 * sections read that object and call its methods, and keep no form state of their own. While the
 * page is in the background they stay mounted but invisible, and the focus inside them is
 * remembered until the return.
 */
import { useLayoutEffect, useRef } from 'react';
import { counted, formatDate } from '#core/display/format.ts';
import { isFocusLost, moveFocusTo } from '#core/page/focus.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { Field } from '#ui/forms/Field.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { AddIcon, DocumentIcon, NextIcon, RetryIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { AdminPage } from '../area/AdminPage.tsx';
import { PreparedPayload } from './PreparedPayload.tsx';
import { unknownOutcome } from './review.controller.ts';
import { TablePreview, TableStatus } from './TablePreview.tsx';
import { type ReviewBinding, type TablesReview, useTablesReview } from './useTablesReview.ts';

export default function CcnlEconomicTablesPanel(props: ReviewBinding & { onLeave(): void }) {
  // The hook gets the binding without onLeave. The callback is handed to review.leave instead of
  // being called straight from the button, so the review has its say before the panel closes.
  const { onLeave, ...binding } = props;
  const review = useTablesReview(binding);
  const { foreground } = binding;
  const ref = useKeptPlace(foreground);
  return (
    <AdminPage
      label="Revisione manuale tabelle economiche"
      kicker="Archivio contrattuale"
      title="Tabelle economiche · revisione manuale"
      text="Inserisci i livelli confrontandoli con il documento ufficiale. Ricerca, estrazione e aggiornamenti automatici non sono disponibili."
      actions={
        <Button size="sm" onClick={() => review.leave(onLeave)}>
          Torna al catalogo
        </Button>
      }
    >
      {!foreground && <Note role="status">Revisione in pausa.</Note>}
      <div ref={ref} className={cx('flex flex-col gap-5 outline-none', !foreground && 'invisible')}>
        <TableList review={review} />
        <Outcomes review={review} />
        <PreparedPayload review={review} />
        <ManualDraft review={review} />
        {review.selected && <TablePreview table={review.selected} review={review} />}
      </div>
    </AdminPage>
  );
}

/**
 * The document is read in another window, line by line: whoever comes back goes on where they were
 * typing. The panel itself opens at its top, however far the catalogue was scrolled.
 */
function useKeptPlace(foreground: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  // Holds the element that had focus when the page went to the background. It is a ref and not
  // state because a change to it must not cause a render.
  const typing = useRef<Element>(null);
  useLayoutEffect(() => {
    // The empty dependency list limits this to the mount. The parent keys the panel by scope, so a
    // new scope mounts it afresh and starts at the top again. Outside that scrolling container the
    // optional call does nothing.
    ref.current!.closest('#quillorant-content')?.scrollTo({ top: 0 });
    // The tab that was pressed is gone.
    if (isFocusLost()) moveFocusTo(ref.current!);
  }, []);
  useLayoutEffect(() => {
    // Read in a layout effect, straight after the hiding class is committed and before the paint.
    // A hidden element cannot keep focus, so a later effect could find it already dropped.
    const { activeElement } = document;
    // With the cursor in the levels text area, that element is stored and gets focus again on
    // return. With focus on the button back to the catalogue, which lies outside this container,
    // null is stored and the return moves nothing. On a first mount in the foreground the ref is
    // still null, so that case is quiet too.
    if (!foreground) typing.current = ref.current!.contains(activeElement) ? activeElement : null;
    else if (typing.current instanceof HTMLElement) moveFocusTo(typing.current);
  }, [foreground]);
  return ref;
}

function TableList({ review }: { review: TablesReview }) {
  // Unset batches mean that no list has arrived, which is not the same as an empty one. Loading
  // shows before the first read has begun as well, since there is no error yet. After a failed
  // read it gives way to the error shown by Outcomes. The same list method serves both buttons:
  // without an argument for the start, with nextCursor for the following page.
  const { batches, nextCursor, isWaiting, selected } = review;
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <Button size="sm" icon={RetryIcon} disabled={isWaiting} onClick={() => review.list()}>
          Aggiorna elenco
        </Button>
        {nextCursor && (
          <Button
            size="sm"
            icon={NextIcon}
            disabled={isWaiting}
            onClick={() => review.list(nextCursor)}
          >
            Pagina successiva
          </Button>
        )}
      </div>
      {!batches && (review.reading || !review.error) && <Loading />}
      {batches?.length === 0 && <p className="text-muted">Nessuna tabella inserita.</p>}
      {!!batches?.length && (
        <Card list>
          {batches.map(({ batch_key, agreement_catalog_key, status, levels, updated_at }) => (
            <ListRow
              key={batch_key}
              aria-label={`${agreement_catalog_key} · ${status}`}
              aria-current={batch_key === selected?.batch_key}
              start={<DocumentIcon />}
              title={agreement_catalog_key}
              text={`${counted(levels.length, 'livello', 'livelli')} · ${formatDate(updated_at, 'dayMonth')}`}
              end={<TableStatus status={status} />}
              disabled={isWaiting}
              onClick={() => review.open(batch_key)}
            />
          ))}
        </Card>
      )}
    </>
  );
}

function Outcomes({ review }: { review: TablesReview }) {
  const { pending, error, status, isWaiting } = review;
  // True just for results that need the administrator's attention: a command with an unknown
  // outcome, or a failure. A command still running or a plain success passes false.
  const ref = useInSight<HTMLDivElement>(!!pending?.uncertain || status?.kind === 'failed');
  // A create command carries no batch_key, as its table may not exist yet. Null then hides the
  // button that rereads the draft and leaves the retry alone; for save, reject, discard and
  // approve both are offered.
  const batchKey = pending?.payload.action === 'create' ? null : pending?.payload.batch_key;
  // Falsy unless the outcome is uncertain, so the note on a command in progress has no buttons.
  const actions = pending?.uncertain && (
    <>
      <Button data-retry size="sm" variant="outline" disabled={isWaiting} onClick={review.retry}>
        Riprova lo stesso comando
      </Button>
      {batchKey && (
        <Button
          data-retry
          size="sm"
          variant="outline"
          disabled={isWaiting}
          onClick={() => review.open(batchKey)}
        >
          Rileggi lo stato della bozza
        </Button>
      )}
    </>
  );
  // The container is rendered even with nothing to say, which keeps the ref attached, and it hides
  // itself when empty. An unknown outcome is not repeated as an error because the amber note
  // already tells it, and a status text equal to the error is dropped likewise. The draft and
  // table kinds are left out here: ManualDraft and TablePreview show them beside what they
  // concern.
  return (
    <div ref={ref} className="flex scroll-my-24 flex-col gap-2 empty:hidden">
      {pending && (
        <Note role="status" tone={pending.uncertain ? 'amber' : 'sky'} actions={actions}>
          {pending.uncertain
            ? 'Esito da verificare. Il comando originale è conservato.'
            : 'Comando in corso.'}
        </Note>
      )}
      {error && error !== unknownOutcome && <ErrorBox unasked>{error}</ErrorBox>}
      {status && (status.kind === 'done' || status.kind === 'failed') && status.text !== error && (
        <Note role="status" tone={status.kind === 'done' ? 'green' : 'grey'}>
          {status.text}
        </Note>
      )}
    </div>
  );
}

/**
 * These are the literal JSON keys the administrator must type. Being plain text they are not
 * type-checked, so a field renamed in EconomicLevel has to be renamed here by hand.
 */
const levelExample =
  'Per ogni livello: level_code, level_name, valid_from (AAAA-MM-GG) e almeno uno tra minimum_monthly_gross, minimum_annual_gross e minimum_hourly_gross.';

function ManualDraft({ review }: { review: TablesReview }) {
  const { form, change, status } = review;
  // The confirmation of a new draft appears above the fields, while the button stands below them,
  // hence the separate ref for it. The fieldset disables inputs and button together when the
  // review is locked, so no field needs its own check.
  const ref = useInSight<HTMLDivElement>(status?.kind === 'draft');
  return (
    <Card>
      <fieldset
        aria-labelledby="manual-draft"
        disabled={review.isLocked}
        className="flex min-w-0 flex-col gap-4"
      >
        <SectionHeading id="manual-draft">Nuova bozza manuale</SectionHeading>
        <div ref={ref} className="scroll-my-24 empty:hidden">
          {status?.kind === 'draft' && (
            <Note role="status" tone="green">
              {status.text}
            </Note>
          )}
        </div>
        <div className="grid gap-4 sm:grid-cols-2">
          <Field
            label="Chiave del contratto"
            autoCapitalize="none"
            value={form.agreementKey}
            onChange={({ target }) => change({ agreementKey: target.value })}
          />
          <Field
            label="URL del PDF ufficiale"
            type="url"
            placeholder="https://"
            value={form.address}
            onChange={({ target }) => change({ address: target.value })}
          />
        </div>
        <TextArea
          label="Livelli JSON · massimo 100 righe"
          hint={levelExample}
          className="[&_textarea]:font-mono"
          rows={5}
          spellCheck={false}
          autoCapitalize="none"
          value={form.levels}
          onChange={({ target }) => change({ levels: target.value })}
        />
        <Button icon={AddIcon} className="self-start" onClick={review.create}>
          Crea bozza
        </Button>
      </fieldset>
    </Card>
  );
}
