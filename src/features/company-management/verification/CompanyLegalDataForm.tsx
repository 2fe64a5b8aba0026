/*
 * Renders the legal data of a company as one form in four titled groups, and hands the caller a
 * normalized copy once it passes validation. The values live in the kept form under formKey, while
 * the error messages live in local state. A submit validates, replaces the messages, and then
 * either moves the focus to a wrong field or calls onSubmit. Nothing is sent from here: submitting
 * and locked come from the caller, who also decides what a cancel does.
 */
import { useRef, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import {
  type CompanyLegalData,
  companyLegalDraft,
  type CompanyLegalField,
  companyLegalFieldLimits,
  countryFault,
  type LegalDataErrors,
  normalizeCompanyLegalData,
  requiredLegalFields,
  validateCompanyLegalData,
} from './legalData.records.ts';

/** Each field with its label and an example, in the order on screen. */
const groups: Record<string, [CompanyLegalField, string, string][]> = {
  'Identità legale': [
    ['legal_name', 'Ragione sociale', 'Es. Officina Rossi S.r.l.'],
    ['legal_form', 'Forma giuridica', 'S.r.l., S.p.A., ditta individuale…'],
    ['vat_number', 'Partita IVA', 'IT01234567890'],
  ],
  'Contatti fiscali': [
    ['pec', 'PEC', 'azienda@pec.example'],
    ['sdi_code', 'Codice SDI', 'Codice destinatario'],
    ['ateco_code', 'Codice ATECO', 'Es. 62.01.00'],
  ],
  'Sede legale': [
    ['legal_address', 'Indirizzo', 'Via, numero civico'],
    ['legal_zip', 'CAP', '00000'],
    ['legal_province', 'Provincia', 'MI'],
    ['legal_city', 'Città', 'Milano'],
    ['legal_country', 'Paese', 'IT'],
  ],
  Rappresentante: [
    ['legal_representative_name', 'Rappresentante legale', 'Nome e cognome'],
    ['legal_representative_role', 'Ruolo', 'Es. Amministratore unico'],
    ['notes', 'Note', 'Informazioni aggiuntive per la revisione…'],
  ],
};
/**
 * These four take one of the two columns, so that below the address the postcode pairs up with the
 * province and the city with the country. A field not named here spans both columns.
 */
const halves = ['legal_zip', 'legal_province', 'legal_city', 'legal_country'];

interface FormProps {
  formKey: string;
  /**
   * May be null or a request without legal data: companyLegalDraft fills the gaps with empty
   * strings, and the country with IT.
   */
  initialData: object | null;
  submitLabel?: string;
  submitting: boolean;
  locked?: boolean;
  onSubmit(data: CompanyLegalData): void;
  onCancel(): void;
}

export function CompanyLegalDataForm(props: FormProps) {
  const {
    formKey,
    initialData,
    submitLabel = 'Invia richiesta',
    submitting,
    locked,
    onSubmit,
    onCancel,
  } = props;
  const form = useKeptForm(formKey, companyLegalDraft(initialData));
  const [errors, setErrors] = useState<LegalDataErrors>({});
  const element = useRef<HTMLFormElement>(null);
  // An empty country counts as Italian here, so the postcode stops at 5 characters until another
  // country is written; with "CH" it takes the general limit of 20. The value is still as typed,
  // hence the trim and the upper case.
  const isItalian = (form.values.legal_country.trim().toUpperCase() || 'IT') === 'IT';

  function submit(values: CompanyLegalData): void {
    const found = validateCompanyLegalData(values);
    setErrors(found);
    // The validator sets missing required fields first, so one of those gets the focus before a
    // field that is merely too long or malformed. The query below relies on the control carrying
    // its field name as the name attribute.
    const [wrong] = Object.keys(found);
    if (wrong) element.current?.querySelector<HTMLElement>(`[name="${wrong}"]`)?.focus();
    else onSubmit(normalizeCompanyLegalData(values));
  }

  // The country gets a fault while typing in place of a maxLength, so a written-out "Italia" stays
  // whole and is objected to instead of being cut to "Ita".
  const control = (name: CompanyLegalField, label: string, placeholder: string) => ({
    name,
    placeholder,
    label: requiredLegalFields.includes(name) ? (
      label
    ) : (
      <>
        {label} <span className="font-normal text-muted">(opzionale)</span>
      </>
    ),
    value: form.values[name],
    error: errors[name],
    ...(name === 'legal_country'
      ? { fault: countryFault(form.values[name]) }
      : { maxLength: name === 'legal_zip' && isItalian ? 5 : companyLegalFieldLimits[name] }),
    className: halves.includes(name) ? undefined : 'col-span-2',
    onChange({ target }: { target: { value: string } }) {
      form.change({ [name]: target.value });
      // Clears the message of the edited field alone; the others stay until the next submit
      // replaces them. The key left behind with undefined does not block a submit, which counts
      // the keys of a fresh result.
      setErrors({ ...errors, [name]: undefined });
    },
  });

  return (
    <KeptForm
      ref={element}
      form={form}
      aria-label="Dati verifica"
      busy={submitting}
      locked={locked}
      onSubmit={submit}
    >
      {Object.entries(groups).map(([title, fields]) => (
        <section
          key={title}
          aria-label={title}
          className="grid grid-cols-2 gap-3 border-t border-line pt-4"
        >
          <h4 className="col-span-2 text-xs font-semibold text-muted">{title}</h4>
          {fields.map(([name, ...texts]) =>
            name === 'notes' ? (
              <TextArea key={name} rows={2} {...control(name, ...texts)} />
            ) : (
              <Field
                key={name}
                inputMode={name === 'pec' ? 'email' : undefined}
                {...control(name, ...texts)}
              />
            ),
          )}
        </section>
      ))}
      <div className="flex justify-end gap-2">
        <Button onClick={onCancel}>Chiudi</Button>
        <Button type="submit" variant="filled" busy={submitting} disabled={locked}>
          {submitLabel}
        </Button>
      </div>
    </KeptForm>
  );
}
