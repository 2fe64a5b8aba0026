/*
 * The form with which a company declares that it applies an agreement, or changes such a
 * declaration. Its first values come from the company's link to the entry, where there is one, and
 * otherwise from the entry and fixed defaults. Saving trims the texts and hands the whole
 * declaration to the editor as an add or an update. The form closes itself only after a successful
 * save.
 */
import { trimmedTexts } from '#core/data/textLength.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { useInSight } from '#ui/states/useInSight.ts';
import {
  type CatalogEntry,
  ccnlTextLimits,
  type CompanyAgreementLink,
  type Declaration,
} from './ccnl.records.ts';
import type { CcnlEditor } from './useCollectiveAgreements.ts';

interface DeclarationProps {
  /**
   * Passed to useKeptForm as the key of the values, so it has to differ between forms that must
   * not share them.
   */
  formKey: string;
  entry: CatalogEntry;
  /** The company's link to the entry. A removed one lends its texts to the new declaration. */
  link: CompanyAgreementLink | undefined;
  editor: CcnlEditor;
  onClose(): void;
}

export function DeclarationForm({ formKey, entry, link, editor, onClose }: DeclarationProps) {
  // A removed link counts as not declared. Its two choices, primary and public, go back to the
  // defaults while its texts are kept: one removed as private with the scope "Sede di Roma" opens
  // as public with that scope filled in. It also makes the save an add.
  const declared = link?.status === 'removed' ? undefined : link;
  const form = useKeptForm<Declaration>(formKey, {
    is_primary: declared?.is_primary ?? entry.is_primary_selectable === true,
    is_public: declared?.is_public ?? true,
    application_scope: link?.application_scope ?? '',
    company_agreement_present: link?.company_agreement_present ?? false,
    company_agreement_note: link?.company_agreement_note ?? '',
  });

  async function save(values: Declaration): Promise<void> {
    // Both ids are given whatever the action: buildCcnlCommand finds the link of an add by its
    // agreement and that of an update by its own id, and sends just the one that it used.
    const named = { link_id: link?.id, collective_agreement_id: entry.id };
    // When mutate does not report success the form stays open, with what was typed still in it.
    if (
      await editor.mutate({
        action: declared ? 'update' : 'add',
        ...named,
        ...trimmedTexts(values),
      })
    )
      onClose();
  }

  // The box for the primary agreement is offered only for an entry that can be one; for others
  // is_primary is still sent with its first value. The note's field appears once a company
  // agreement is ticked. Submitting needs the editor in its ready phase, while cancelling is left
  // open.
  return (
    <KeptForm
      form={form}
      aria-label={entry.name ?? undefined}
      busy={editor.saving}
      locked={editor.isLocked}
      onSubmit={(values) => void save(values)}
      className="rounded-lg border border-accent bg-surface p-3"
    >
      <h4 ref={useInSight<HTMLHeadingElement>(true)} className="font-semibold">
        {entry.name}
      </h4>
      <TextArea
        label="Ambito di applicazione"
        rows={2}
        maxLength={ccnlTextLimits.application_scope}
        {...form.field('application_scope')}
      />
      <div className="-my-2">
        <Check
          label="È presente un accordo aziendale"
          {...form.check('company_agreement_present')}
        />
        {form.values.company_agreement_present && (
          <TextArea
            label="Accordo aziendale"
            aria-label="Nota accordo aziendale"
            placeholder="Descrivi in modo sintetico l’accordo aziendale"
            rows={2}
            maxLength={ccnlTextLimits.company_agreement_note}
            className="mb-2"
            {...form.field('company_agreement_note')}
          />
        )}
        <Check label="Pubblico sul profilo aziendale" {...form.check('is_public')} />
        {entry.is_primary_selectable && (
          <Check label="CCNL principale" {...form.check('is_primary')} />
        )}
      </div>
      <p className="text-xs text-muted">
        Una modifica richiede una nuova verifica dell’applicazione aziendale.
      </p>
      <div className="flex justify-end gap-2">
        <Button onClick={onClose}>Annulla</Button>
        <Button
          type="submit"
          variant="filled"
          busy={editor.saving}
          disabled={editor.phase !== 'ready'}
        >
          Salva contratto
        </Button>
      </div>
    </KeptForm>
  );
}
