/*
 * Shows a company's culture text and lets it be edited in place. The view shows the open form, the
 * stored text as a quote, or an invitation to add one. The open state is looked up by a key built
 * from the editor's, and the key it gives back is the one the form keeps its values under. Saving
 * goes through the company editor, and the form closes only after the save has succeeded.
 */
import { counted } from '#core/display/format.ts';
import { CompanyEmptyNotice } from '#features/company-profile/sections/CompanyCardPieces.tsx';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import { AddIcon, CloseIcon, EditIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { companyTextLimits, cultureTier } from './companyData.records.ts';
import type { ManagedCompany } from './management.records.ts';
import type { CompanyEditor } from './useCompanyEditor.ts';

interface CultureProps {
  company: ManagedCompany;
  editor: CompanyEditor;
  canEdit: boolean;
}

/**
 * A missing text and one made only of spaces both become '', so the view offers the invitation
 * instead of an empty quote. The form uses the same function for its comparison, so spaces around
 * the stored text do not count as a change.
 */
const cultureOf = (company: ManagedCompany) => company.culture_description?.trim() ?? '';

export function CompanyCultureSectionView({ company, editor, canEdit }: CultureProps) {
  const stored = cultureOf(company);
  const editing = useOpenForm(`${editor.formKey} culture`);
  // Both conditions are needed: a form that is marked open stays hidden from a person who may not
  // edit.
  const isEditing = canEdit && editing.isOpen;
  // The one header button either leaves the form or opens it. It is disabled during a save, so the
  // form cannot be left through it halfway.
  const toggle = isEditing
    ? {
        icon: CloseIcon,
        label: 'Annulla modifica',
        // The dismissal is handed over and not called here, so leave decides when it runs. A
        // finished save goes through close instead.
        onClick: () => editing.leave(editor.dismissError),
      }
    : {
        icon: stored ? EditIcon : AddIcon,
        label: stored ? 'Modifica cultura' : 'Aggiungi cultura',
        onClick: editing.open,
      };
  return (
    <section
      id="company-culture-section"
      aria-label="Cultura aziendale"
      className="flex flex-col gap-3"
    >
      <header className="flex items-center gap-3">
        <div className="flex grow flex-col items-start gap-1">
          <StatusPill tone={stored ? 'green' : 'amber'}>
            {stored ? 'Identità pronta' : 'Da raccontare'}
          </StatusPill>
          <p className="text-muted">Valori, ambiente e stile di lavoro.</p>
        </div>
        {canEdit && <IconButton {...toggle} variant="soft" disabled={editor.saving} />}
      </header>
      {isEditing && (
        <CultureForm formKey={editing.key} onDone={editing.close} {...{ stored, editor }} />
      )}
      {!isEditing && stored && (
        <figure className="rounded-md bg-sunken p-4">
          <figcaption className="mb-1 text-xs text-muted">Cultura pubblica</figcaption>
          <blockquote className="line-clamp-5 wrap-anywhere">“{stored}”</blockquote>
        </figure>
      )}
      {!isEditing && !stored && (
        <CompanyEmptyNotice
          text="Racconta cosa rende riconoscibile il vostro ambiente di lavoro."
          canManage={canEdit}
          label="Aggiungi cultura"
          onManage={editing.open}
        />
      )}
    </section>
  );
}

/**
 * Edits the one text. The same trimmed value serves the count, the tier, the check for emptiness
 * and the save, so what is counted is what is sent: ' ciao ' counts as 4. The field's maxLength,
 * however, applies to the text as typed, spaces included.
 */
function CultureForm(props: {
  formKey: string;
  stored: string;
  editor: CompanyEditor;
  onDone(): void;
}) {
  const { formKey, stored, editor, onDone } = props;
  const form = useKeptForm(formKey, { culture: stored });
  const culture_description = form.values.culture.trim();
  // A length of 0 locks the form and disables its button, so a text can be replaced here but not
  // emptied.
  const { length } = culture_description;
  // Passes a function, so that the comparison uses the company the editor hands over and not the
  // one last drawn. If the culture was changed elsewhere it returns null in place of a change;
  // otherwise it returns culture_description alone.
  const save = () =>
    editor.save(({ company: latest }) =>
      form.over({ culture: cultureOf(latest) }).changedElsewhere ? null : { culture_description },
    );
  // The form is done only when the save resolves. The empty handler absorbs a rejection and leaves
  // the form open; the notice below takes its state from the editor.
  return (
    <>
      <KeptForm
        form={form}
        busy={editor.isBusy}
        locked={editor.isLocked || length === 0}
        onSubmit={() => void save().then(onDone, () => {})}
      >
        <SectionHeading level={3} text="Racconta atmosfera, valori e stile del team.">
          Il modo in cui lavorate
        </SectionHeading>
        <div className="-mt-2 flex gap-1.5">
          {['Atmosfera', 'Valori', 'Crescita'].map((topic) => (
            <Chip key={topic}>{topic}</Chip>
          ))}
        </div>
        <TextArea
          label="Descrizione cultura"
          rows={6}
          placeholder="Es. Crediamo in autonomia, collaborazione e crescita continua…"
          hint={`${counted(length, 'carattere', 'caratteri')} · ${cultureTier(length)}`}
          maxLength={companyTextLimits.culture_description}
          {...form.field('culture')}
        />
        <Button
          type="submit"
          variant="filled"
          busy={editor.saving}
          disabled={length === 0 || editor.phase !== 'ready'}
        >
          Salva cultura
        </Button>
      </KeptForm>
      <EditorNotice editor={editor} />
    </>
  );
}
