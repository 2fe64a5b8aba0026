import { formatNumber } from './format.ts';

const currency = /^(?:€|euro?)|(?:€|euro?)$/gi;
const groupMark = "[.\\s'’]";
/** 1.500 and 28 000, with decimals after a comma, or after a point where they cannot be thousands. */
const grouped = new RegExp(
  `^[1-9]\\d{0,2}(${groupMark})\\d{3}(?:\\1\\d{3})*(?:,\\d*|\\.\\d{0,2})?$`,
);
const groupMarks = new RegExp(`${groupMark}(?=\\d{3}(?!\\d))`, 'g');
const plain = /^(?:\d+(?:,\d*|\.\d{0,2})?|0?[.,]\d+)$/;
/** Twenty-eight, or thousands as the English write them. */
const doubtful = /^[1-9]\d{0,2},\d{3}$/;

/**
 * What a person wrote in Italian, as `Number` reads it: 1.500 is fifteen hundred, 12,50 twelve and
 * a half. A point before one or two digits is a decimal point, as some phone keyboards offer no comma.
 * Empty for no figure yet; null where it could also be another number.
 */
export function plainNumber(text: string): string | null {
  const written = text.trim().replace(currency, '').trim();
  if (written === '') return '';
  if (grouped.test(written)) return written.replace(groupMarks, '').replace(',', '.');
  return plain.test(written) && !doubtful.test(written) ? written.replace(',', '.') : null;
}

/** The same number in Italian. `plainNumber` reads it back, whatever it is. */
export function writtenNumber(plainText: string): string {
  const [, whole, decimals = ''] = /^(?=.*\d)0*(\d*?)(?:\.(\d*))?$/.exec(plainText) ?? [];
  if (whole === undefined) return plainText;
  // Four digits are read without a point as well.
  const thousands = whole.length < 5 ? whole || '0' : whole.replace(/\B(?=(?:\d{3})+$)/g, '.');
  if (!decimals) return thousands;
  return `${thousands},${decimals}${decimals.length === 3 ? '0' : ''}`;
}

/** Before what is no amount. It stays in the form as it was typed, but no `Number` makes one of it. */
const unread = '?';

/** What a form holds of an amount, as `Number` reads it. */
export const amountValue = (typed: string) => plainNumber(typed) ?? unread + typed;
export const amountText = (value: string) =>
  value.startsWith(unread) ? value.slice(unread.length) : writtenNumber(value);

export interface AmountRange {
  min?: number | undefined;
  max?: number | undefined;
  /** Of people or days there are no halves. */
  whole?: boolean | undefined;
}

/** Backends keep no greater one. */
const greatest = 999_999_999;

/** Why a form cannot be sent with this amount. */
export function amountFault(value: string, range: AmountRange = {}): string | undefined {
  const { min = 0, max = greatest, whole } = range;
  const amount = Number(value);
  if (value === '') return undefined;
  if (Number.isNaN(amount))
    return `Scrivi un numero, per esempio ${whole ? '12' : '1.500 o 12,50'}`;
  if (whole && !Number.isInteger(amount)) return 'Inserisci un numero intero';
  if (amount >= min && amount <= max) return undefined;
  if (max === greatest && amount < min) return `Inserisci almeno ${formatNumber(min)}`;
  return min > 0
    ? `Inserisci un numero da ${formatNumber(min)} a ${formatNumber(max)}`
    : `Inserisci al massimo ${formatNumber(max)}`;
}
