/*
 * Reduces a managed company to seven plain strings, then turns their completeness into a label. A
 * separate helper grades a text by its length alone.
 */
import type { ManagedCompany } from './management.records.ts';

export const companyDataFields = [
  'industry',
  'email',
  'phone',
  'address',
  'city',
  'vat_number',
  'employee_count',
] as const;
export type CompanyData = Record<(typeof companyDataFields)[number], string>;

export const employeeCountRanges = ['1-10', '11-50', '51-200', '201-500', '500+'] as const;

/** The longest that the backend takes of each text. */
export const companyTextLimits = {
  name: 160,
  description: 2000,
  culture_description: 4000,
  email: 254,
  phone: 40,
  address: 240,
  city: 160,
  vat_number: 32,
} as const;

/**
 * A null or absent field becomes an empty string, so the trim in `completenessLabel` always has a
 * string to work on.
 */
export const companyDataOf = (company: ManagedCompany) =>
  Object.fromEntries(companyDataFields.map((name) => [name, company[name] ?? ''])) as CompanyData;

export function completenessLabel(data: CompanyData): string {
  // Blanks alone do not count as filled: six real values and one "  " give "6/7 completi".
  const filled = companyDataFields.filter((name) => data[name].trim()).length;
  const all = companyDataFields.length;
  return filled === all ? 'Dati completi' : `${filled}/${all} completi`;
}

export function cultureTier(length: number): string {
  if (length === 0) return 'Da raccontare';
  // The bounds belong to the upper tier: 79 is "Breve", 80 is "Buona", 220 is "Completa".
  if (length < 80) return 'Breve';
  return length < 220 ? 'Buona' : 'Completa';
}
