import { account, pick } from '#backend/commandParts.records.ts';
import { byAction, type Part, part, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { text } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { workerContext } from '../adapter/workerFields.records.ts';

/** What a worker who invoices keeps with the profile; only the owner ever sees it. */
export const taxProfileFields = [
  'enabled',
  'legal_name',
  'vat_country',
  'vat_number',
  'tax_code',
  'fiscal_regime',
  'ateco_code',
  'pec',
  'sdi_code',
  'fiscal_address',
  'postal_code',
  'city',
  'province',
  'country',
  'professional_register_name',
  'professional_register_province',
  'professional_register_number',
  'professional_register_date',
  'pension_fund_code',
  'pension_fund_name',
] as const;

const request = (...parts: readonly Part[]) =>
  rpc(
    'manage_worker_tax_profile',
    'INVALID_TAX_PROFILE',
    [account('EXPECTED_ACCOUNT_REQUIRED', text(1)), workerContext, ...parts],
    { members: 'any' },
  );

export const manageTaxProfile = byAction(
  {
    get: request(),
    save: request(
      part(['profile', 'tax_profile'], ({ tax_profile, profile = tax_profile }) => {
        if (!isRecord(profile)) throw createBackendError(400, 'INVALID_TAX_PROFILE');
        return { profile: pick(profile, taxProfileFields) };
      }),
    ),
    delete: request(),
  },
  'INVALID_TAX_ACTION',
  { usual: 'get' },
);
