/*
 * Shows a company's sector, size, contacts, address and tax data as tiles, and swaps them for a
 * form when it is opened. Tiles, completeness label and form all start from the one record that
 * companyDataOf derives from the company. The form hands only its changed fields to the company
 * editor, after comparing itself with the latest company. It closes when the save succeeds, or at
 * once when there was nothing to save.
 */
import type { ReactNode } from 'react';
import { trimmedTexts } from '#core/data/textLength.ts';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import {
  industryLabel,
  industryLabels,
} from '#features/company-profile/hero/companyIdentity.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import { CloseIcon, EditIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import {
  type CompanyData,
  companyDataOf,
  companyTextLimits as limits,
  completenessLabel,
  employeeCountRanges,
} from './companyData.records.ts';
import { vatFault } from '../verification/legalData.records.ts';
import type { ManagedCompany } from './management.records.ts';
import type { CompanyEditor } from './useCompanyEditor.ts';

export function CompanyDataSection(props: { company: ManagedCompany; editor: CompanyEditor }) {
  const { editor } = props;
  // Derived anew on each render, so the tiles and the label follow the company that is passed in.
  const stored = companyDataOf(props.company);
  const editing = useOpenForm(`${editor.formKey} data`);
  // The pill below compares this label by its exact wording: only 'Dati completi' turns it green.
  // Rewording it where it is made means changing it here too.
  const completeness = completenessLabel(stored);
  // Cancelling goes through leave, which is given the editor's dismissal of errors, while a
  // finished save goes through close. The button is disabled during a save, so it cannot drop the
  // form halfway.
  return (
    <section id="company-data-section" aria-label="Dati aziendali" className="flex flex-col gap-4">
      <header className="flex flex-wrap items-center justify-between gap-2">
        <StatusPill tone={completeness === 'Dati completi' ? 'green' : 'amber'}>
          {completeness}
        </StatusPill>
        <Button
          size="sm"
          icon={editing.isOpen ? CloseIcon : EditIcon}
          disabled={editor.saving}
          onClick={() => (editing.isOpen ? editing.leave(editor.dismissError) : editing.open())}
        >
          {editing.isOpen ? 'Annulla' : 'Modifica'}
        </Button>
        <p className="w-full text-muted">
          Settore, contatti, sede e dati fiscali. Il nome pubblico e il sito si modificano dal
          profilo.
        </p>
      </header>
      {editing.isOpen ? (
        <DataForm formKey={editing.key} onDone={editing.close} {...{ stored, editor }} />
      ) : (
        <>
          <Group title="Identità">
            <CompanyDataTile wide label="Settore" value={industryLabel(stored.industry)} />
            <CompanyDataTile wide label="Dipendenti" value={stored.employee_count} />
          </Group>
          <Group title="Contatti">
            <CompanyDataTile wide label="Email" value={stored.email} />
            <CompanyDataTile wide label="Telefono" value={stored.phone} />
          </Group>
          <Group title="Sede e fiscali">
            <CompanyDataTile label="Città" value={stored.city} />
            <CompanyDataTile label="P.IVA" value={stored.vat_number} />
            <CompanyDataTile wide label="Indirizzo" value={stored.address} />
          </Group>
        </>
      )}
    </section>
  );
}

/**
 * The title takes a whole row of the two-column grid, so the tiles after it fill the rows below in
 * pairs.
 */
function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="grid grid-cols-2 gap-2">
      <h3 className="col-span-2 text-base font-semibold">{title}</h3>
      {children}
    </div>
  );
}

/**
 * A blank value, spaces included, shows the muted placeholder. A long one is cut to one line, and
 * the title attribute keeps it readable in full. A wide tile takes both columns only below the sm
 * breakpoint; from there up it takes one, like the others.
 */
function CompanyDataTile({ label, value, wide }: { label: string; value: string; wide?: boolean }) {
  return (
    <dl className={cx('min-w-0 rounded-md bg-sunken px-3 py-2', wide && 'max-sm:col-span-2')}>
      <dt className="text-2xs text-muted uppercase">{label}</dt>
      <dd title={value} className={cx('truncate', value.trim() ? 'font-semibold' : 'text-muted')}>
        {value.trim() || 'Da completare'}
      </dd>
    </dl>
  );
}

/**
 * The form reports its end through onDone alone, and leaves it to the section to close it.
 */
interface FormProps {
  formKey: string;
  stored: CompanyData;
  editor: CompanyEditor;
  onDone(): void;
}

/** A stored value that the list does not know stays among the choices. */
const choices = (known: readonly string[], stored: string, labelOf = (value: string) => value) =>
  [...new Set(['', ...known, stored])].map((value) => (
    <option key={value} value={value}>
      {labelOf(value) || 'Seleziona'}
    </option>
  ));

/**
 * One kept form holds all the fields, starting from the stored record. Its changes decide whether
 * anything is sent at all, and which fields.
 */
function DataForm({ formKey, stored, editor, onDone }: FormProps) {
  const form = useKeptForm(formKey, stored);
  // The name must belong both to the company data and to the length limits, so a field without a
  // limit fails to compile here. The two selects need no limit and take form.field directly.
  const typed = (name: keyof CompanyData & keyof typeof limits) => ({
    ...form.field(name),
    maxLength: limits[name],
  });
  function save(): void {
    // Submitting an untouched form just closes it, without a request.
    if (Object.keys(form.changes).length === 0) return onDone();
    // The comparison runs on the company the editor hands over, which may be newer than the stored
    // record the form began with. A change made elsewhere yields null instead of overwriting it.
    // Otherwise only edited fields go out: with just the city changed, the phone is not part of
    // the save.
    const saved = editor.save(({ company: latest }) =>
      form.over(companyDataOf(latest)).changedElsewhere ? null : trimmedTexts(form.changes),
    );
    // A failed save leaves the form open with what was typed. The empty handler only keeps the
    // rejection from going unhandled.
    saved.then(onDone, () => {});
  }
  // Shared by the three headings; the negative margin draws each one closer to the fields it
  // introduces.
  const heading = 'text-base font-semibold -mb-2';
  // The choices are built from the stored value, not from the current one, so an unlisted sector
  // can be picked again after trying another. A stored value that is already listed appears once,
  // because the choices pass through a Set.
  return (
    <>
      <KeptForm form={form} busy={editor.isBusy} locked={editor.isLocked} onSubmit={save}>
        <h3 className={heading}>Identità</h3>
        <Select label="Settore" {...form.field('industry')}>
          {choices(Object.keys(industryLabels), stored.industry, industryLabel)}
        </Select>
        <Select label="Numero dipendenti" {...form.field('employee_count')}>
          {choices(employeeCountRanges, stored.employee_count)}
        </Select>
        <h3 className={heading}>Contatti</h3>
        <Field label="Email" type="email" {...typed('email')} />
        <Field label="Telefono" type="tel" {...typed('phone')} />
        <h3 className={heading}>Sede e fiscali</h3>
        <Field label="Città" {...typed('city')} />
        <Field label="Indirizzo" {...typed('address')} />
        <Field
          label="Partita IVA"
          // One that was stored before anybody checked it bars no other change.
          fault={'vat_number' in form.changes && vatFault(form.values.vat_number)}
          {...typed('vat_number')}
        />
        <Button
          type="submit"
          variant="filled"
          busy={editor.saving}
          disabled={editor.phase !== 'ready'}
        >
          Salva dati
        </Button>
      </KeptForm>
      <EditorNotice editor={editor} />
    </>
  );
}
