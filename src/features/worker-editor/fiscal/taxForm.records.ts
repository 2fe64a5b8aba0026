/*
 * Holds the rules that turn stored fiscal data into an editable draft and a typed value into a
 * change of that draft. One table of lengths and unwanted characters drives both taxEdit, which
 * cleans while typing, and taxFault, which reports what is too long. The two option tables feed
 * the selects.
 */
import { type TaxField, taxProfileDefaults, type WorkerTaxProfile } from './taxProfile.records.ts';

/**
 * Includes the account as well as the worker, so two accounts never share one kept draft.
 */
export const taxFormKey = (accountId: string, workerId: string) =>
  `worker-tax-profile ${accountId} ${workerId}`;

/** The worker's name is proposed as the legal one, without counting as a change. */
export const normalizeTaxDraft = (
  stored: Partial<WorkerTaxProfile> | undefined,
  fallbackName: string,
): WorkerTaxProfile => ({
  ...taxProfileDefaults,
  ...stored,
  legal_name: stored?.legal_name || fallbackName,
});

/** What each code is made of, and how long it may be. Nothing is cut: of "Svizzera" would stay another country. */
const codes: Partial<Record<TaxField, [longest: number, foreign?: RegExp]>> = {
  vat_country: [2],
  vat_number: [11, /\D/g],
  tax_code: [16, /[^A-Z\d]/g],
  ateco_code: [10, /[^\d.]/g],
  postal_code: [12],
  province: [2, /[^A-Z]/g],
  country: [2],
  sdi_code: [7, /[^A-Z\d]/g],
  professional_register_province: [2, /[^A-Z]/g],
};

/**
 * Fields outside the table get Infinity and so never fail. "Svizzera" as country has 8 characters
 * against 2 and is reported. Outer spaces do not count, and a value that is too short passes.
 */
export function taxFault(name: TaxField, value: string): string | undefined {
  const [longest = Infinity] = codes[name] ?? [];
  if (value.trim().length <= longest) return undefined;
  return longest === 2 ? 'Sigla di 2 lettere' : `Al massimo ${longest} caratteri`;
}

/** What a keystroke or a choice changes in the draft. */
export function taxEdit(name: TaxField, typed: string): Partial<WorkerTaxProfile> {
  // Upper case comes first, as the patterns know only capitals: "it 0123" in vat_number becomes
  // "0123". Without a pattern, replacing '' with '' changes nothing.
  const [longest, foreign = ''] = codes[name] ?? [];
  if (longest !== undefined) return { [name]: typed.toUpperCase().replace(foreign, '') };
  if (name !== 'pension_fund_code') return { [name]: typed };
  return { pension_fund_code: typed, pension_fund_name: pensionFundOptions[typed] ?? '' };
}

type Labels = Readonly<Record<string, string>>;

/**
 * The order written here is the order in the select.
 */
export const fiscalRegimeOptions: Labels = {
  RF01: 'Ordinario',
  RF19: 'Forfettario',
  RF02: 'Contribuenti minimi',
  RF18: 'Altro',
  RF04: 'Agricoltura e attività connesse',
  RF05: 'Vendita sali e tabacchi',
  RF06: 'Commercio fiammiferi',
  RF07: 'Editoria',
  RF08: 'Servizi di telefonia pubblica',
  RF09: 'Trasporto pubblico e sosta',
  RF10: 'Intrattenimenti e giochi',
  RF11: 'Agenzie viaggi e turismo',
  RF12: 'Agriturismo',
  RF13: 'Vendite a domicilio',
  RF14: 'Beni usati, arte e antiquariato',
  RF15: 'Aste di arte e antiquariato',
  RF16: 'IVA per cassa P.A.',
  RF17: 'IVA per cassa',
};

/**
 * These labels are also data: taxEdit stores the chosen one as pension_fund_name.
 */
export const pensionFundOptions: Labels = {
  TC01: 'Cassa Forense',
  TC02: 'Cassa Dottori Commercialisti',
  TC03: 'Cassa Geometri',
  TC04: 'Inarcassa',
  TC05: 'Cassa Nazionale del Notariato',
  TC06: 'Cassa Ragionieri',
  TC07: 'ENASARCO',
  TC08: 'ENPACL',
  TC09: 'ENPAM',
  TC10: 'ENPAF',
  TC11: 'ENPAV',
  TC12: 'ENPAIA',
  TC13: 'Fondo spedizionieri e agenzie marittime',
  TC14: 'INPGI',
  TC15: 'ONAOSI',
  TC16: 'CASAGIT',
  TC17: 'EPPI',
  TC18: 'EPAP',
  TC19: 'ENPAB',
  TC20: 'ENPAPI',
  TC21: 'ENPAP',
  TC22: 'INPS',
};
