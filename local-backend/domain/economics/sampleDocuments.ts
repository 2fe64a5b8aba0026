/*
 * Builds small demo PDFs for the agreements of the demo catalogue, entirely in memory. A requested
 * path is matched to a sample, whose figures become lines of text, and `pdfOf` wraps these into a
 * one-page file with its own byte index.
 */
import { formatNumber } from '#core/display/format.ts';

/* Official documents cannot be fetched from here. These made-up ones stand in for them. */

export const documentsPath = '/ccnl-documents/';

/**
 * `payments` counts the monthly payments in a year, `hours` those of a week, and `monthly` is the
 * gross minimum in euro.
 */
interface Sample {
  sector: string;
  payments: number;
  hours: number;
  levels: readonly (readonly [code: string, name: string, monthly: number])[];
}

/** By the agreement's code in the demo catalogue. */
export const samples: Readonly<Record<string, Sample>> = {
  DM03: {
    sector: 'Metalmeccanica e impianti',
    payments: 13,
    hours: 40,
    levels: [
      ['2', 'Tecnico progettista', 2148],
      ['4', 'Installatore specializzato', 1806.6],
    ],
  },
  DM06: {
    sector: 'Terziario e commercio',
    payments: 14,
    hours: 40,
    levels: [
      ['1', 'Direttore di negozio', 2390],
      ['3', 'Commesso specializzato', 1894.5],
    ],
  },
  DM07: {
    sector: 'Turismo e pubblici esercizi',
    payments: 14,
    hours: 40,
    levels: [
      ['3', 'Capo cuoco', 1765.4],
      ['4', 'Cuoco', 1640],
      ['5', 'Cameriere', 1528],
    ],
  },
};

export const samplesValidFrom = '2020-01-01';
export const samplePath = (code: string) => `${documentsPath}${code}.pdf`;

/** The same bytes every time, since a table keeps their digest. Null for any other path. */
export function sampleDocument(path: string): Buffer<ArrayBuffer> | null {
  // Matches the whole path, so only `/ccnl-documents/DM03.pdf` and its like lead to a sample.
  const code = Object.keys(samples).find((one) => samplePath(one) === path);
  if (!code) return null;
  const { sector, payments, hours, levels } = samples[code]!;
  return pdfOf([
    `CCNL ${sector} - dati dimostrativi`,
    `Chiave del contratto: demo:${code}`,
    `Minimi lordi dal ${samplesValidFrom}, ${payments} mensilità, ${hours} ore settimanali`,
    '',
    ...levels.map(
      ([level, name, monthly]) =>
        `Livello ${level} - ${name}: ${formatNumber(monthly)} euro al mese`,
    ),
  ]);
}

/** One page of Latin-1 lines without brackets or backslashes. */
function pdfOf(lines: readonly string[]) {
  // The `'` operator moves down 22 points before it shows its line. The first of DM03's six lines
  // thus stands at 768 and the last at 658.
  const text = `BT /F1 12 Tf 22 TL 56 790 Td ${lines.map((line) => `(${line}) '`).join(' ')} ET`;
  // An object's number is its place here plus one, and references such as `4 0 R` rely on it.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];
  const size = objects.length + 1;
  let body = '%PDF-1.4\n';
  let index = `xref\n0 ${size}\n0000000000 65535 f \n`;
  for (const [at, object] of objects.entries()) {
    // The offset is noted before the object is appended: the first is 9, the length of the header.
    // The space before the line break fills the entry to the 20 bytes that the format demands.
    index += `${String(body.length).padStart(10, '0')} 00000 n \n`;
    body += `${at + 1} 0 obj\n${object}\nendobj\n`;
  }
  const trailer = `trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${body.length}\n%%EOF\n`;
  // Latin-1 gives one byte per character, so the string lengths used above are byte offsets. In
  // UTF-8 the `à` of `mensilità` would shift them.
  return Buffer.from(body + index + trailer, 'latin1');
}
