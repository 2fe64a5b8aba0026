/*
 * Defines the legal fields of a company and turns loose input into a draft, a normalized record or
 * a set of error messages. The table of limits is the root: the field type, the field list, the
 * reply rules and the draft derive from its keys. Validation normalizes first, and normalization
 * starts from a draft, so a missing or non-string field reaches the checks as text.
 */
import { type Rule, text } from '#core/data/exact.ts';
import { asLine } from '#core/data/visible.ts';

export const companyLegalFieldLimits = Object.freeze({
  legal_name: 220,
  legal_form: 120,
  vat_number: 40,
  pec: 254,
  sdi_code: 20,
  ateco_code: 30,
  legal_address: 300,
  legal_zip: 20,
  legal_city: 160,
  legal_province: 80,
  legal_country: 3,
  legal_representative_name: 220,
  legal_representative_role: 160,
  notes: 3000,
});
export type CompanyLegalField = keyof typeof companyLegalFieldLimits;
export type CompanyLegalData = Record<CompanyLegalField, string>;
export type LegalDataErrors = Partial<CompanyLegalData>;

export const companyLegalFields = Object.freeze(
  Object.keys(companyLegalFieldLimits) as CompanyLegalField[],
);

export const requiredLegalFields: readonly CompanyLegalField[] = [
  'legal_name',
  'vat_number',
  'pec',
  'legal_address',
  'legal_city',
  'legal_zip',
  'legal_province',
  'legal_country',
  'legal_representative_name',
];

const forEachField = <T>(make: (name: CompanyLegalField) => T) =>
  Object.fromEntries(companyLegalFields.map((name) => [name, make(name)])) as Record<
    CompanyLegalField,
    T
  >;

/** For the rule of a record that carries the legal data. */
export const legalDataMembers = forEachField((): Rule<string> => text());

export const companyLegalDraft = (source: object | null = {}): CompanyLegalData =>
  forEachField((name) => {
    // Anything that is not a string falls back to the default. An empty string is kept, so a
    // country the user has cleared stays blank and does not turn into IT again.
    const value = (source as Partial<Record<string, unknown>> | null)?.[name];
    if (typeof value === 'string') return value;
    return name === 'legal_country' ? 'IT' : '';
  });

export function normalizeCompanyLegalData(source: object): CompanyLegalData {
  const draft = companyLegalDraft(source);
  // Only the notes may have several lines.
  const data = forEachField((name) =>
    (name === 'notes' ? draft[name] : asLine(draft[name])).trim(),
  );
  return { ...data, legal_country: data.legal_country.toUpperCase() };
}

/** Eleven digits, with or without "IT" and marks between them. Other countries write theirs otherwise. */
export function vatFault(written: string, country?: string): string | undefined {
  const vat = written.replace(/[\s.-]/g, '').toUpperCase();
  // Without a country the number itself decides: an IT prefix or digits alone count as Italian, so
  // "12345" is faulted while "DE123456789" passes. Blanks, dots and hyphens are gone by now, so
  // "IT 012.345.678-90" is tested as "IT01234567890".
  const isItalian = country ? country === 'IT' : /^(?:IT|\d+$)/.test(vat);
  return isItalian && vat && !/^(?:IT)?\d{11}$/.test(vat)
    ? 'La partita IVA ha 11 cifre'
    : undefined;
}

/** Cut to three letters, the name of a country would stand for another one. */
export const countryFault = (written: string) =>
  written.trim().length > companyLegalFieldLimits.legal_country &&
  'Scrivi la sigla, per esempio IT o CH';

/** One message for each field that is wrong. */
export function validateCompanyLegalData(source: object): LegalDataErrors {
  const data = normalizeCompanyLegalData(source);
  const errors: LegalDataErrors = {};
  for (const name of requiredLegalFields) if (!data[name]) errors[name] = 'Campo obbligatorio';
  for (const name of companyLegalFields) {
    const most = companyLegalFieldLimits[name];
    if (data[name].length > most) errors[name] = `Massimo ${most} caratteri`;
  }
  if (data.legal_country.length === 1) errors.legal_country = 'Paese: 2 o 3 caratteri';
  if (data.pec && !isMailAddress(data.pec)) errors.pec = 'PEC non valida';
  // An empty postcode fits this pattern, which keeps the earlier message that the field is
  // required. A longer Italian one, such as "201211", fails here though it is within the general
  // limit of 20.
  if (data.legal_country === 'IT' && !/^\d{0,5}$/.test(data.legal_zip))
    errors.legal_zip = 'CAP max 5 cifre';
  const vat = vatFault(data.vat_number, data.legal_country);
  if (vat) errors.vat_number = vat;
  return errors;
}

function isMailAddress(address: string): boolean {
  const domain = /^[^\s@]+@([^\s@]+)$/.exec(address)?.[1] ?? '';
  // The dot must stand inside the domain: "b.it" leaves ".i" and passes, while ".it" leaves "i"
  // and "it." leaves "t", so both fail.
  return domain.slice(1, -1).includes('.');
}
