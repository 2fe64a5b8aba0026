/*
 * Shows the fiscal data of a worker to their owner as a collapsible form that can be saved or
 * deleted. The outer component checks the scope and mounts the inner one only for the owner. There
 * the hook supplies the stored record and a kept form holds the changes made on top of it. A save
 * rebases those changes on the record the hook has just read, and the kept form is closed only
 * once the change is confirmed. Busy and unsaved states are reported to the editor around it.
 */
import { type RefObject, memo, useEffect, useRef, useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { Button } from '#ui/commands/Button.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { showField } from '#ui/forms/showField.ts';
import { Switch } from '#ui/forms/Switch.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { BusyIcon, PayIcon, PrivateIcon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { TaxFields } from './TaxFields.tsx';
import { normalizeTaxDraft, taxEdit, taxFault, taxFormKey } from './taxForm.records.ts';
import type { TaxProfileReply, TaxProfileService, WorkerTaxProfile } from './taxProfile.records.ts';
import { type TaxRuntime, useWorkerTaxProfile } from './useWorkerTaxProfile.ts';

interface TaxProfileSectionProps {
  runtime: TaxRuntime;
  workerId: string;
  workerName: string;
  autoExpand: boolean;
  /** The editor around it is saving. */
  disabled: boolean;
  /**
   * Called with true while a save or delete runs, and with false at its end or on unmount.
   */
  onBusyChange(busy: boolean): void;
  onDirtyChange(dirty: boolean): void;
}

/** Only the worker's owner ever sees it. A keystroke in the form above does not render it. */
export const TaxProfileSection = memo(function TaxProfileSection(props: TaxProfileSectionProps) {
  // The check sits outside TaxProfileForm because hooks cannot be called conditionally: without a
  // service, or for anybody but the owner, the form never mounts and its hook is never called.
  const { scope, taxProfileService: service } = props.runtime;
  const isOwn =
    scope.isReady && scope.context_type === 'worker' && scope.context_id === props.workerId;
  return (
    service && isOwn && scope.role === 'owner' && <TaxProfileForm {...props} service={service} />
  );
});

function TaxProfileForm(props: TaxProfileSectionProps & { service: TaxProfileService }) {
  const { runtime, autoExpand, onBusyChange, onDirtyChange } = props;
  const taxes = useWorkerTaxProfile(runtime, props.service);
  const { data, saving, needsRefresh } = taxes;
  // Frozen at the first render. If the name is edited in the form above, the proposed legal name
  // must not move with it, or the base of the draft would shift under the user.
  const [fallbackName] = useState(props.workerName);
  const key = taxFormKey(runtime.accountId, props.workerId);
  // Used both for the record on screen and for the fresh one at saving, so both are filled in by
  // the same rules. While nothing is loaded it gives the defaults and the proposed name.
  const draftOf = (stored?: WorkerTaxProfile) => normalizeTaxDraft(stored, fallbackName);
  const form = useKeptForm(key, draftOf(data?.profile));
  const { values } = form;
  // Counts changes against the base draft, so a legal name that is only proposed leaves the save
  // button disabled.
  const isDirty = Object.keys(form.changes).length > 0;
  // Read at the first render only: unsaved changes that are still kept open the section at once.
  // Later the section's own toggle event sets it, and events from the disclosure nested in
  // TaxFields are ignored.
  const [isExpanded, setExpanded] = useState(autoExpand || isDirty);
  const [done, setDone] = useState<'saved' | 'removed' | null>(null);
  /** A field's message stays while it holds what was refused. */
  const [sent, setSent] = useState<WorkerTaxProfile>();
  // Covers autoExpand being turned on after mounting, which the initial state above would miss.
  // Turning it off leaves the section as it is.
  useOnChange(autoExpand, () => autoExpand && setExpanded(true));
  const section = useRef<HTMLDetailsElement>(null);
  // Passing null while saving makes the effect run again when the next refusal arrives, so the
  // user is led to the field after every attempt.
  useWrongFieldShown(section, saving ? null : taxes.validationErrors);
  useReported(saving, onBusyChange);
  useReported(isDirty, onDirtyChange);

  async function save(): Promise<void> {
    // Must be recorded before the request: a message is shown only while the field still equals
    // this value, so correcting a refused vat_number hides its message and leaves the others.
    setSent(values);
    // The callback gets the latest stored record, not the one on screen. Returning null when the
    // same data changed elsewhere sends nothing, and save then gives false.
    const isSaved = await taxes.save(({ profile }) => {
      const draft = form.over(draftOf(profile));
      return draft.changedElsewhere ? null : draft.values;
    });
    if (!isSaved) return;
    // Closed only after success. Closing earlier would lose the typed values when a save fails or
    // stays unconfirmed.
    keptForms.close(key);
    setDone('saved');
  }
  // Cancelling the question or failing to delete returns early, with the draft and the open
  // section untouched.
  async function remove(): Promise<void> {
    const title =
      'Eliminare definitivamente tutti i dati fiscali salvati? Questa operazione non può essere annullata.';
    if (!(await confirm({ title, confirm: 'Elimina dati', tone: 'red' }))) return;
    if (!(await taxes.remove())) return;
    keptForms.close(key);
    setDone('removed');
    setExpanded(false);
  }

  const failure = taxes.error && (
    <ErrorBox
      unasked={!data}
      retryLabel="Aggiorna dati fiscali"
      busy={taxes.loading}
      onRetry={needsRefresh ? () => void taxes.refresh() : undefined}
    >
      {taxes.error}
    </ErrorBox>
  );
  return (
    <>
      <Disclosure
        ref={section}
        icon={PayIcon}
        title="Partita IVA e dati fiscali"
        text={
          data?.profile.enabled
            ? 'Partita IVA attiva · dati fiscali privati'
            : 'Facoltativo per lavoratori e freelance'
        }
        className="overflow-clip rounded-lg border border-line bg-surface"
        open={isExpanded}
        onToggle={({ target, currentTarget }) =>
          target === currentTarget && setExpanded(currentTarget.open)
        }
      >
        {data ? (
          <KeptForm
            noValidate
            form={form}
            busy={saving || props.disabled}
            locked={!isDirty || needsRefresh}
            onSubmit={() => void save()}
          >
            <Switch
              label="Ho una partita IVA"
              hint="È indipendente dalla dicitura pubblica scelta per il profilo."
              checked={values.enabled}
              onCheckedChange={(enabled) => form.change({ enabled })}
            />
            {values.enabled && (
              <>
                <Note tone="green" icon={PrivateIcon} title="Dati visibili solo a te">
                  Non vengono inseriti nel profilo pubblico, nel Radar o nelle ricerche.
                </Note>
                <TaxFields
                  field={(name) => ({
                    value: values[name],
                    fault: taxFault(name, values[name]),
                    error:
                      values[name] === sent?.[name] ? taxes.validationErrors?.[name] : undefined,
                    // One event can change two fields: choosing a pension fund sets its code and
                    // its name together.
                    onChange: ({ target }) => form.change(taxEdit(name, target.value)),
                  })}
                />
                <Completion {...data.completion} />
              </>
            )}
            {failure}
            <div className="flex flex-wrap justify-end gap-2">
              {data.exists && (
                <Button
                  tone="red"
                  variant="plain"
                  className="mr-auto"
                  disabled={needsRefresh}
                  onClick={() => void remove()}
                >
                  Elimina dati
                </Button>
              )}
              <Button type="submit" busy={saving} disabled={!isDirty || needsRefresh}>
                Salva dati fiscali
              </Button>
            </div>
          </KeptForm>
        ) : (
          failure || (
            <BusyIcon aria-label="Caricamento dati fiscali" className="mx-auto animate-spin" />
          )
        )}
      </Disclosure>
      {done && data && !isDirty && !taxes.error && <Done what={done} data={data} />}
    </>
  );
}

/** The button that saved is screens away from the first fields, and some lie in a closed part. */
function useWrongFieldShown(
  section: RefObject<HTMLDetailsElement | null>,
  refused: object | null,
): void {
  // Runs after the render that marks the refused fields, so the query can find them. It takes the
  // first in document order.
  useEffect(() => {
    const field = refused && section.current?.querySelector<HTMLElement>('[aria-invalid=true]');
    if (field) showField(field);
  }, [section, refused]);
}

/** Tells the editor around, and takes it back when the form goes. */
function useReported(flag: boolean, report: (flag: boolean) => void): void {
  // The cleanup also runs before each new report, so `report` has to keep its identity between
  // renders. Otherwise every render would send false and then the flag again.
  useEffect(() => {
    report(flag);
    return () => report(false);
  }, [flag, report]);
}

/**
 * Describes the stored record and not the draft, so the percentage stays put while typing and
 * moves after a save.
 */
function Completion({ percentage, delivery_address_configured }: TaxProfileReply['completion']) {
  return (
    <>
      <Note title={`Completezza fiscale ${percentage}%`}>
        {!delivery_address_configured && 'Aggiungi PEC o codice SDI per il recapito delle fatture.'}
      </Note>
      <p className="text-xs text-muted">
        Il controllo è solo formale e non certifica la posizione presso l’Agenzia delle Entrate. Per
        regime, ATECO e previdenza confrontati con il commercialista.
      </p>
    </>
  );
}

/**
 * For a save, is_complete picks between two texts, since an incomplete record can be stored too. A
 * removal has one fixed text.
 */
function Done({ what, data }: { what: 'saved' | 'removed'; data: TaxProfileReply }) {
  const saved = data.completion.is_complete
    ? 'Dati fiscali completi e salvati'
    : 'Dati salvati. Puoi completare i campi mancanti in seguito';
  return (
    <Note ref={useInSight<HTMLDivElement>(true)} role="status" tone="green">
      {what === 'saved' ? saved : 'Dati fiscali eliminati definitivamente'}
    </Note>
  );
}
