/*
 * Edits a company's name, description and alias, and saves only the fields that differ. valuesOf
 * brings a company to one normal form, used for the starting values, for finding the changes and
 * for judging the latest company at save time. A refused save with a new alias goes on to
 * explainAlias, which looks for a reason to show at the field. A successful one closes the kept
 * form and then the dialog.
 */
import { useId, useState } from 'react';
import { errorStatus } from '#core/data/errors.ts';
import {
  aliasTakenMessage,
  sanitizeAliasInput,
  takenAlias,
  validateAlias,
} from '#core/identity/aliasRules.ts';
import { plain } from '#core/data/plain.ts';
import { publicWebOrigin } from '#core/routing/address.ts';
import { hasActiveVerifiedBadge } from '#features/company-profile/hero/companyIdentity.records.ts';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import { CheckIcon, CloseIcon, LinkIcon, MentionIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { companyTextLimits } from './companyData.records.ts';
import type { ManagedCompany } from './management.records.ts';
import type { CompanyOwnerRuntime } from './owner.records.ts';
import type { CompanyEditor } from './useCompanyEditor.ts';

interface QuickEditProps {
  company: ManagedCompany;
  editor: CompanyEditor;
  runtime: Pick<CompanyOwnerRuntime, 'accountId' | 'aliasChecksService'>;
  onClose(): void;
}

const aliasHint =
  'Il link pubblico personalizzato. Solo lettere minuscole, numeri, punto, trattino o underscore.';

const nameHint = 'Questo apparirà come nome principale del profilo pubblico.';
const badgeHint =
  'Con un altro nome il badge di azienda verificata resta sospeso finché i dati aggiornati non sono approvati.';

/**
 * Missing values become empty text and outer spaces go. A stored name with a trailing space
 * therefore does not count as a change when nobody has touched it.
 */
const valuesOf = (company: ManagedCompany) => ({
  name: company.name?.trim() ?? '',
  description: company.description?.trim() ?? '',
  alias: sanitizeAliasInput(company.alias ?? ''),
});

/** What visitors see first: name, presentation and the public link. */
export function ProfileQuickEditModal({ company, editor, runtime, onClose }: QuickEditProps) {
  // Ties the submit button to the form, since the button sits in the sheet's footer, outside the
  // form element.
  const formId = useId();
  const baseline = valuesOf(company);
  // The suffix keeps this form's key apart from the editor's bare `formKey`.
  const editing = useOpenForm(`${editor.formKey} quick`);
  const form = useKeptForm(editing.key, baseline);
  const { name, alias } = form.values;
  // Both names are compared after `plain`, so a difference it removes does not bring up the badge
  // warning. Without an active badge there is nothing to lose.
  const losesBadge = hasActiveVerifiedBadge(company) && plain(name) !== plain(baseline.name);
  // Pairs of field and trimmed text, for the fields that differ. With the baseline name "Rossi",
  // typing "Rossi " gives no pair, while "Rossi Srl" gives one, and the save then sends just the
  // name.
  const changed = Object.entries(form.values)
    .map(([field, typed]) => [field as keyof typeof baseline, typed.trim()] as const)
    .filter(([field, typed]) => typed !== baseline[field]);

  // Kept with the alias it was given for. Once "bottega-rossi" is refused, typing on to
  // "bottega-rossi2" hides the message, and going back shows it again without another request.
  const [refused, setRefused] = useState<{ alias: string; why: string }>();
  const refusal = refused?.alias === alias ? refused.why : null;
  // A refusal goes before the local rules. An empty alias has no message, so it does not block
  // saving.
  const aliasMessage = refusal ?? (alias ? validateAlias(alias) : null);
  // The name needs two characters after trimming: "A " counts as one and blocks the save.
  const canSave = name.trim().length > 1 && !aliasMessage && editor.phase === 'ready';

  /** A refusal is worded by its status alone, so the alias is asked about once more. */
  async function explainAlias(): Promise<void> {
    // The company itself is excluded, so an alias it already holds is not reported as taken by it.
    const ask = {
      alias,
      exclude: { companyId: company.id },
      expected_account_id: runtime.accountId,
    };
    // A check that fails counts as not taken. No reason is made up, and the editor's error stays
    // as it was.
    const isTaken = () =>
      runtime.aliasChecksService.checkAvailability(ask).then(takenAlias, () => false);
    // The local rules come first and spare the request when they already explain the refusal.
    const why = validateAlias(alias) ?? ((await isTaken()) && aliasTakenMessage);
    if (!why) return;
    // The reason moves to the alias field and the editor's own error is dismissed, so one refusal
    // is not shown twice.
    setRefused({ alias, why });
    editor.dismissError();
  }

  async function save(): Promise<void> {
    try {
      // With no changes nothing is sent, and the form simply closes.
      if (changed.length > 0) {
        // Runs against the company the editor passes in, which may be newer than the rendered one.
        // If the form finds that its fields were changed elsewhere, it answers null instead of the
        // changes.
        await editor.save(({ company: latest }) =>
          form.over(valuesOf(latest)).changedElsewhere ? null : Object.fromEntries(changed),
        );
      }
      // Reached only when the save did not throw. After a failure the dialog stays open with the
      // typed text.
      editing.close();
      onClose();
    } catch (error) {
      // Only a 400 with a changed alias is looked into. Other errors are not thrown further; the
      // footer's EditorNotice is given the editor to report from.
      if (errorStatus(error) === 400 && alias !== baseline.alias) await explainAlias();
    }
  }

  // Does nothing during a save. Otherwise the kept form gets `onClose` and handles the leaving,
  // for both the Annulla button and the sheet's own close.
  const leave = () => editor.saving || editing.leave(onClose);
  const mark = aliasMessage ? (
    <CloseIcon className="text-danger" />
  ) : (
    <CheckIcon className="text-green-ink" />
  );
  // The alias field sets its value and change handler itself instead of using `form.field`,
  // because each input passes through `sanitizeAliasInput` before it is stored. The link preview
  // appears only for an alias without a message.
  return (
    <Sheet
      editor
      title="Modifica profilo"
      closeDisabled={editor.saving}
      onClose={leave}
      footer={
        <>
          <div className="w-full empty:hidden">
            <EditorNotice editor={editor} />
          </div>
          <Button disabled={editor.saving} onClick={leave}>
            Annulla
          </Button>
          <Button
            type="submit"
            form={formId}
            variant="filled"
            busy={editor.saving}
            disabled={!canSave}
          >
            Salva e chiudi
          </Button>
        </>
      }
    >
      <KeptForm
        id={formId}
        form={form}
        busy={editor.isBusy}
        locked={!canSave}
        onSubmit={() => void save()}
      >
        <Field
          label="Nome Azienda"
          placeholder="Nome azienda"
          hint={losesBadge ? badgeHint : nameHint}
          minLength={2}
          maxLength={companyTextLimits.name}
          {...form.field('name')}
        />
        <TextArea
          label="Bio aziendale"
          rows={4}
          placeholder="Racconta cosa fa l'azienda..."
          maxLength={companyTextLimits.description}
          {...form.field('description')}
        />
        <Field
          label="Alias Azienda"
          placeholder="bottega-rossi"
          icon={MentionIcon}
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          end={alias && mark}
          hint={alias ? undefined : aliasHint}
          error={aliasMessage}
          value={alias}
          onChange={({ target }) => form.change({ alias: sanitizeAliasInput(target.value) })}
        />
        {alias && !aliasMessage && (
          <Chip tone="sky" icon={LinkIcon} className="-mt-2 max-w-full self-start">
            {new URL(publicWebOrigin()).host}/@{alias}
          </Chip>
        )}
      </KeptForm>
    </Sheet>
  );
}
