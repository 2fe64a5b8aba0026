/*
 * Takes a pasted create command, has it verified and lays out its contents before a draft is made
 * from it. The text lives in the shared review, which also does the verifying and the sending.
 * Once form.verified is set, the facts appear together with the choice to create the draft or go
 * back to the text.
 */
import { counted } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { PreparedCreatePayload } from './batch.records.ts';
import { levelsText } from './levels.records.ts';
import type { TablesReview } from './useTablesReview.ts';

/** A draft from a command that an outside planning tool wrote. */
export function PreparedPayload({ review }: { review: TablesReview }) {
  // Two flags with different reach: isLocked closes the pasted text and its verification, while
  // the buttons under a verified payload depend on isWorking alone. They can therefore stay usable
  // when the text no longer is.
  const { form, pending, isLocked, isWorking } = review;
  // The verified payload comes first. Failing that, a create command still pending is shown, even
  // one typed in the manual form, so its identifier and levels remain readable while the outcome
  // is open. Pending commands of other kinds have no such facts and give null.
  const shown = form.verified ?? (pending?.payload.action === 'create' ? pending.payload : null);
  return (
    <Card
      as="section"
      aria-label="Payload preparato per riapertura bozza"
      className="flex flex-col gap-4"
    >
      <SectionHeading text="Incolla il comando del planner e verifica contratto, fonte, livelli e provenienza. L’importazione è locale: la bozza verrà creata soltanto con la tua conferma. Nessun livello sarà approvato automaticamente.">
        Riapri una bozza da payload preparato
      </SectionHeading>
      <TextArea
        label="Payload create preparato"
        className="[&_textarea]:font-mono"
        rows={2}
        spellCheck={false}
        disabled={isLocked}
        value={form.pasted}
        onChange={({ target }) => review.change({ pasted: target.value })}
      />
      <Button
        className="self-start"
        disabled={isLocked || !form.pasted.trim()}
        onClick={review.verifyPayload}
      >
        Verifica payload preparato
      </Button>
      {shown && <PayloadFacts payload={shown} />}
      {form.verified && (
        <div className="flex flex-wrap gap-2">
          <Button variant="filled" disabled={isWorking} onClick={review.createFromPayload}>
            Crea bozza dal payload preparato
          </Button>
          <Button disabled={isWorking} onClick={review.revisePayload}>
            Rivedi il payload
          </Button>
        </div>
      )}
    </Card>
  );
}

/**
 * Shows what the command holds, for comparison with the document. The levels are written back as
 * text in a read-only area. Notes are optional, so absent and empty ones both read as "Nessuna
 * nota", and line breaks in them are kept.
 */
function PayloadFacts({ payload }: { payload: PreparedCreatePayload }) {
  return (
    <div className="flex flex-col gap-2 rounded-md bg-sunken p-3 wrap-anywhere">
      <p className="font-semibold">Contratto: {payload.agreement_catalog_key}</p>
      <p>Fonte: {payload.source_url}</p>
      <p>Identificativo comando: {payload.command_id}</p>
      <p>{counted(payload.levels.length, 'livello', 'livelli')}</p>
      <TextArea
        label="Livelli del payload preparato"
        hideLabel
        readOnly
        className="[&_textarea]:font-mono"
        value={levelsText(payload.levels)}
      />
      <p className="font-semibold">Note di provenienza</p>
      <p className="whitespace-pre-wrap">{payload.notes || 'Nessuna nota'}</p>
      <p className="text-xs text-muted">
        Il documento sarà verificato dal server alla creazione. Il comando verificato conserva UUID,
        dati e note originali. Per ritentare dopo una riapertura, reimporta lo stesso payload senza
        modificarlo, usando lo stesso account amministratore.
      </p>
    </div>
  );
}
