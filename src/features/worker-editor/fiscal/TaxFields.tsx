/*
 * Lays out the inputs of the fiscal form in three plain groups and one optional disclosure for
 * pension fund and professional register. It keeps no state of its own. The caller passes one
 * binding function, which is called with a field's name and returns the value, messages and change
 * handler that are spread onto the matching input. Group supplies the fieldset around each plain
 * section, and Codes turns the two code tables into the options of the selects.
 */
import type { ChangeEvent, ReactNode } from 'react';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { fiscalRegimeOptions, pensionFundOptions } from './taxForm.records.ts';
import type { TaxField } from './taxProfile.records.ts';

/**
 * The contract between this layout and the form's owner. Each binding is spread last on its input,
 * so it wins over a literal prop of the same name. The name is a TaxField, so a misspelt field
 * fails to compile.
 */
type Bind = (name: TaxField) => {
  value: string;
  /**
   * What the server said about this field when it refused a save.
   */
  error: string | undefined;
  /**
   * What the local length check finds in the value while it is being typed.
   */
  fault: string | undefined;
  /**
   * One handler type serves inputs and selects, so the caller can rely only on what both have,
   * such as target.value.
   */
  onChange(event: ChangeEvent<HTMLInputElement | HTMLSelectElement>): void;
};

export function TaxFields({ field }: { field: Bind }) {
  return (
    <>
      <Group title="Identità fiscale" text="Dati del cedente o prestatore.">
        <Field
          label="Nome e cognome o denominazione fiscale"
          placeholder="Mario Rossi"
          {...field('legal_name')}
        />
        <div className="grid grid-cols-[5.5rem_1fr] gap-3">
          <Field label="Paese IVA" {...field('vat_country')} />
          <Field
            label="Partita IVA"
            placeholder="11 cifre"
            inputMode="numeric"
            {...field('vat_number')}
          />
        </div>
        <Field
          label="Codice fiscale"
          placeholder="Codice fiscale personale"
          {...field('tax_code')}
        />
        <div className="grid gap-3 sm:grid-cols-2">
          <Select label="Regime fiscale" {...field('fiscal_regime')}>
            <Codes none="Seleziona regime" of={fiscalRegimeOptions} />
          </Select>
          <Field label="Codice ATECO" placeholder="Es. 62.01.00" {...field('ateco_code')} />
        </div>
      </Group>
      <Group title="Domicilio fiscale" text="Non coincide necessariamente con la città pubblica.">
        <Field
          label="Indirizzo e numero civico"
          placeholder="Via, piazza e numero civico"
          {...field('fiscal_address')}
        />
        <div className="grid grid-cols-[5.5rem_1fr_3.75rem] gap-3">
          <Field label="CAP" inputMode="numeric" {...field('postal_code')} />
          <Field label="Comune" {...field('city')} />
          <Field label="Prov." {...field('province')} />
        </div>
        <Field label="Paese" placeholder="IT" className="w-22" {...field('country')} />
      </Group>
      <Group
        title="Recapito fatture"
        text="PEC e codice destinatario restano separati dai contatti pubblici."
      >
        <Field
          label="PEC fiscale"
          type="email"
          placeholder="nome@pec.esempio.it"
          {...field('pec')}
        />
        <Field label="Codice destinatario SDI" placeholder="7 caratteri" {...field('sdi_code')} />
      </Group>
      <Disclosure
        title="Previdenza e albo professionale"
        text="(facoltativo)"
        className="-mx-4 border-y border-line"
      >
        <div className="flex flex-col gap-3">
          <Select label="Cassa previdenziale" {...field('pension_fund_code')}>
            <Codes none="Non indicata" of={pensionFundOptions} />
          </Select>
          <Field
            label="Albo professionale"
            placeholder="Es. Ordine degli Architetti"
            {...field('professional_register_name')}
          />
          <div className="grid grid-cols-[5.5rem_1fr] gap-3">
            <Field label="Provincia" {...field('professional_register_province')} />
            <Field label="Numero iscrizione" {...field('professional_register_number')} />
          </div>
          <Field label="Data iscrizione" type="date" {...field('professional_register_date')} />
        </div>
      </Disclosure>
    </>
  );
}

/**
 * The min-w-0 class matters because a fieldset by default will not shrink below the width of its
 * content, which would push the grids inside out of a narrow screen.
 */
function Group({ title, text, children }: { title: string; text: string; children: ReactNode }) {
  return (
    <fieldset className="mt-2 flex min-w-0 flex-col gap-3">
      <legend className="text-base font-semibold">{title}</legend>
      <p className="text-muted">{text}</p>
      {children}
    </fieldset>
  );
}

/**
 * Puts an empty choice ahead of the table. Its value is '', the same as an unset field in the
 * draft, so a profile without a code shows the text of `none`. An entry such as RF19 reads "RF19 ·
 * Forfettario" and gives back RF19 alone.
 */
function Codes({ none, of }: { none: string; of: Readonly<Record<string, string>> }) {
  return (
    <>
      <option value="">{none}</option>
      {Object.entries(of).map(([code, label]) => (
        <option key={code} value={code}>
          {code} · {label}
        </option>
      ))}
    </>
  );
}
