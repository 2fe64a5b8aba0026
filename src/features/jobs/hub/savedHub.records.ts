import { type FieldsOf, savedRow, wordsTo } from '#storage/snapshots/savedRow.ts';
import type { CompanyHubReceipt } from './hub.records.ts';

const words = wordsTo(1500);

/** What the saved Company hub keeps of the company. Its figures wait for the live one. */
export const savedHubCompany = savedRow({
  id: words,
  name: words,
  alias: words,
} satisfies FieldsOf<CompanyHubReceipt['activeCompany']>);
