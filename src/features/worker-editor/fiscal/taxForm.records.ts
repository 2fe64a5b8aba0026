import { type TaxField, taxProfileDefaults, type WorkerTaxProfile } from './taxProfile.records.ts';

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

/** Cut after filtering, or a pasted "IT 0123…" would lose its last digits. */
const only = (max: number, refused?: RegExp) => (typed: string) => {
  const text = typed.toUpperCase();
  return (refused ? text.replace(refused, '') : text).slice(0, max);
};

const filters: Partial<Record<TaxField, (typed: string) => string>> = {
  vat_country: only(2),
  vat_number: only(11, /\D/g),
  tax_code: only(16, /[^A-Z\d]/g),
  ateco_code: only(10, /[^\d.]/g),
  postal_code: only(12),
  province: only(2, /[^A-Z]/g),
  country: only(2),
  sdi_code: only(7, /[^A-Z\d]/g),
  professional_register_province: only(2, /[^A-Z]/g),
};

/** What a keystroke or a choice changes in the draft. */
export function taxEdit(name: TaxField, typed: string): Partial<WorkerTaxProfile> {
  if (name !== 'pension_fund_code') return { [name]: filters[name]?.(typed) ?? typed };
  return { pension_fund_code: typed, pension_fund_name: pensionFundOptions[typed] ?? '' };
}

type Labels = Readonly<Record<string, string>>;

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
