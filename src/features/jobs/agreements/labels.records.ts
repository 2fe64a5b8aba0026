import { formatEuro, formatNumber } from '#core/display/format.ts';
import type { Tone } from '#core/display/tone.ts';
import type { AgreementAction, AgreementStatus, WorkAgreement } from './agreement.records.ts';

type AgreedSum = Pick<WorkAgreement['terms'], 'unit_count' | 'total_amount'>;

type Labels = Readonly<Record<string, string>>;

export const periodUnitLabels: Labels = {
  hourly: 'ora',
  daily: 'giorno',
  weekly: 'settimana',
  monthly: 'mese',
  annual: 'anno',
  project: 'progetto',
  total: 'totale',
};

export const legalPathLabels: Labels = {
  career: 'Carriera',
  autonomous_occasional: 'Lavoro autonomo occasionale',
  libretto_famiglia: 'Libretto Famiglia (INPS)',
  presto: 'PrestO (INPS)',
  subordinate: 'Lavoro dipendente',
  professional_invoice: 'Professionista con fattura',
};

export const paymentMethodLabels: Labels = {
  bank_transfer: 'Bonifico',
  instant_transfer: 'Bonifico istantaneo',
  card_or_wallet: 'Carta o portafoglio digitale',
  inps: 'INPS',
  other_traceable: 'Altro metodo tracciabile',
};

/** What the table does not know is shown as it came. */
export const labelOf = (labels: Labels, value: string | null | undefined) =>
  value && Object.hasOwn(labels, value) ? labels[value]! : (value ?? '');

export const scopeLabel = (scope: string | null | undefined) =>
  scope === 'flash' ? 'Flash' : 'Carriera';

/** Read before an agreement is created, and in its document. */
export const sumFacts = ({ unit_count, total_amount }: AgreedSum) => ({
  Quantità: typeof unit_count === 'number' && formatNumber(unit_count),
  'Somma per il periodo indicato': typeof total_amount === 'number' && formatEuro(total_amount),
});

/** Libretto Famiglia and PrestO are paid through INPS, and nothing else is. */
export const paymentMethodsFor = (legalPath: string | null | undefined) =>
  legalPath === 'libretto_famiglia' || legalPath === 'presto'
    ? ['inps']
    : Object.keys(paymentMethodLabels).filter((method) => method !== 'inps');

const agreementConfirmTexts: Readonly<Record<AgreementAction, string>> = {
  confirm_terms:
    'Confermi di aver letto e condiviso questi termini? Questa conferma in app non è una firma elettronica né attiva un contratto.',
  request_completion: 'Dichiari di aver concluso il lavoro? L’altra parte dovrà confermarlo.',
  confirm_completion: 'Confermi che il lavoro è concluso? Questo non dichiara il pagamento.',
  report_payment:
    'Dichiari un pagamento già eseguito fuori da Quillorant. Nessuna somma verrà trasferita dall’app.',
  confirm_payment:
    'Confermi di aver ricevuto la somma dichiarata? L’app non verifica il conto bancario.',
  dispute:
    'Vuoi registrare una contestazione? L’accordo verrà segnato come contestato. Quillorant non decide chi ha ragione.',
};

/** Whoever was left unpaid confirms a sum that nobody has declared. */
export const confirmTextOf = (
  action: AgreementAction,
  { payment_method }: { payment_method?: string | null },
) =>
  action === 'confirm_payment' && !payment_method
    ? 'Confermi di aver ricevuto la somma? L’app non verifica il conto bancario.'
    : agreementConfirmTexts[action];

export const agreementStatusTones: Readonly<Record<AgreementStatus, Tone>> = {
  pending_worker: 'amber',
  pending_employer: 'amber',
  accepted: 'green',
  completion_requested: 'sky',
  payment_due: 'sky',
  payment_reported: 'sky',
  completed: 'grey',
  disputed: 'red',
  archived_redacted: 'grey',
};

export const agreementFilters = [
  { value: 'all', label: 'Tutti' },
  { value: 'confirm', label: 'Da confermare' },
  { value: 'active', label: 'Attivi' },
  { value: 'history', label: 'Storico' },
] as const;
export type AgreementFilter = (typeof agreementFilters)[number]['value'];

const filterOfStatus: Readonly<Record<AgreementStatus, AgreementFilter>> = {
  pending_worker: 'confirm',
  pending_employer: 'confirm',
  accepted: 'active',
  completion_requested: 'active',
  payment_due: 'active',
  payment_reported: 'active',
  completed: 'history',
  disputed: 'history',
  archived_redacted: 'history',
};

export const matchesAgreementFilter = (status: AgreementStatus, filter: AgreementFilter) =>
  filter === 'all' || filterOfStatus[status] === filter;
