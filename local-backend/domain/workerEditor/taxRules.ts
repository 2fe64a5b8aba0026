import type {
  TaxField,
  TaxMessages,
  WorkerTaxProfile,
} from '#features/worker-editor/fiscal/taxProfile.records.ts';

/** Eleven digits, of which the last is a Luhn check digit. */
function isVatNumber(value: string): boolean {
  if (!/^\d{11}$/.test(value) || Number(value) === 0) return false;
  const weighed = value.split('').map((digit, place) => Number(digit) * (place % 2 ? 2 : 1));
  return weighed.reduce((sum, one) => sum + (one > 9 ? one - 9 : one), 0) % 10 === 0;
}

/** What 0–9 and A–Z count in the odd places of a personal tax code. */
const oddWeights = [
  1, 0, 5, 7, 9, 13, 15, 17, 19, 21, 2, 4, 18, 20, 11, 3, 6, 8, 12, 14, 16, 10, 22, 25, 24, 23,
];
/** Letters stand in for digits where two people would get the same code. */
const personalCode = /^[A-Z]{6}[\dL-NP-V]{2}[A-EHLMPR-T][\dL-NP-V]{2}[A-Z][\dL-NP-V]{3}[A-Z]$/;

function isTaxCode(value: string): boolean {
  if (!personalCode.test(value)) return isVatNumber(value);
  const ranks = value.split('').map((sign) => sign.charCodeAt(0) - (sign <= '9' ? 48 : 65));
  const check = ranks.pop();
  const sum = ranks.reduce(
    (total, rank, place) => total + (place % 2 ? rank : oddWeights[rank]!),
    0,
  );
  return sum % 26 === check;
}

/** Formal checks only. An empty field is no fault: the record can be completed later. */
export function taxFaults(profile: WorkerTaxProfile): TaxMessages {
  const faults: TaxMessages = {};
  // The form hides the fields then, so nobody could correct them.
  if (!profile.enabled) return faults;
  function check(name: TaxField, test: RegExp | ((value: string) => boolean), message: string) {
    const value = profile[name];
    if (value && !(test instanceof RegExp ? test.test(value) : test(value))) faults[name] = message;
  }
  if (profile.vat_country === 'IT') {
    check('vat_number', isVatNumber, 'Partita IVA non valida: controlla le 11 cifre.');
  }
  if (profile.country === 'IT') check('postal_code', /^\d{5}$/, 'Il CAP ha 5 cifre.');
  check('tax_code', isTaxCode, 'Codice fiscale non valido: controlla i 16 caratteri.');
  check('ateco_code', /^\d{2}(?:\.?\d{1,2}){0,2}$/, 'Usa un codice come 62.01.00.');
  check('pec', /^[^\s@]+@[^\s@]+\.[^\s@]+$/, 'Indirizzo PEC non valido.');
  check('sdi_code', /^[A-Z\d]{7}$/, 'Il codice destinatario ha 7 caratteri.');
  check('fiscal_regime', /^RF\d{2}$/, 'Regime fiscale non riconosciuto.');
  check('pension_fund_code', /^TC\d{2}$/, 'Cassa previdenziale non riconosciuta.');
  check('professional_register_date', /^\d{4}-\d{2}-\d{2}$/, 'Data non valida.');
  for (const name of [
    'vat_country',
    'country',
    'province',
    'professional_register_province',
  ] as const) {
    check(name, /^[A-Z]{2}$/, 'Usa 2 lettere.');
  }
  return faults;
}

const neededForInvoices: readonly TaxField[] = [
  'legal_name',
  'vat_number',
  'tax_code',
  'fiscal_regime',
  'fiscal_address',
  'postal_code',
  'city',
  'province',
];

export function taxCompletion(profile: WorkerTaxProfile) {
  const delivery = Boolean(profile.pec || profile.sdi_code);
  const steps = [...neededForInvoices.map((name) => Boolean(profile[name])), delivery];
  const done = profile.enabled ? steps.filter(Boolean).length : 0;
  return {
    is_complete: done === steps.length,
    percentage: Math.round((100 * done) / steps.length),
    delivery_address_configured: delivery,
  };
}
