/*
 * Defines the fiscal profile: its fields and defaults, the rules its replies must meet, and the
 * one remote procedure behind reading, saving and deleting. The field list is the single source,
 * from which the types, the defaults, the reply rule and the picked keys all follow. A command
 * passes through the request parts, and its reply is then read according to the action.
 */
import { call, type CallGuard, type Operations } from '#backend/call.records.ts';
import { account, pick } from '#backend/commandParts.records.ts';
import { byAction, type Part, part, rpc } from '#backend/operation.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import {
  also,
  anything,
  checkReply,
  flag,
  having,
  integer,
  maybe,
  oneOf,
  record,
  type Rule,
  text,
} from '#core/data/exact.ts';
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

/**
 * Leaves out `enabled`, the one boolean, so all the others can be handled as strings.
 */
export type TaxField = Exclude<(typeof taxProfileFields)[number], 'enabled'>;
export type WorkerTaxProfile = Record<TaxField, string> & { enabled: boolean };
export type TaxMessages = Partial<Record<TaxField, string>>;

export const taxTextFields = taxProfileFields.filter((name) => name !== 'enabled');
/**
 * The spread has to come first: it sets every text field to '', and the two countries then replace
 * theirs with IT.
 */
export const taxProfileDefaults = {
  ...Object.fromEntries(taxTextFields.map((name) => [name, ''])),
  enabled: false,
  vat_country: 'IT',
  country: 'IT',
} as WorkerTaxProfile;

export const taxProfileReply = having({
  ok: oneOf(true),
  exists: flag,
  privacy: oneOf('owner_only'),
  profile: having({
    ...Object.fromEntries(taxTextFields.map((name) => [name, text(0, 2000)])),
    enabled: flag,
  }) as Rule<WorkerTaxProfile>,
  completion: having({
    is_complete: flag,
    percentage: integer(0, 100),
    delivery_address_configured: flag,
  }),
});
export const taxDeleteReply = having({ ok: oneOf(true), deleted: flag });
/** The one reply with an `error` that is data: it says what is wrong with each field. */
export const taxRefusal = having({
  error: also(anything, Boolean),
  validation_errors: maybe(record),
});

export function checkTaxProfileReceipt(reply: unknown) {
  // Tested before the receipt rule, which would report a refusal as a malformed reply and lose the
  // messages. Status 422 is one the hook treats as a refusal the form can mend.
  if (taxRefusal(reply)) {
    // Only known text fields with a message of 1 to 300 characters get through. An unknown key or
    // a number in place of a message is dropped, not fatal.
    const said = Object.entries(pick(reply.validation_errors ?? {}, taxTextFields));
    throw Object.assign(new Error('Verifica i dati fiscali indicati.'), {
      status: 422,
      validation: true,
      validationErrors: Object.fromEntries(said.filter(([, message]) => text(1, 300)(message))),
    });
  }
  const checked = checkReply(taxProfileReply, reply, 'INVALID_PRIVATE_TAX_RECEIPT');
  const { ok, exists, privacy, completion } = checked;
  // Keeps the listed fields only, so extra ones in the reply never reach the draft.
  const profile = pick(checked.profile, taxProfileFields) as WorkerTaxProfile;
  return { ok, exists, privacy, profile, completion };
}
/**
 * Derived from the check, so type and validation cannot drift apart.
 */
export type TaxProfileReply = ReturnType<typeof checkTaxProfileReceipt>;

const request = (...parts: readonly Part[]) =>
  rpc(
    'manage_worker_tax_profile',
    'INVALID_TAX_PROFILE',
    [account('EXPECTED_ACCOUNT_REQUIRED', text(1)), workerContext, ...parts],
    { members: 'any', acceptDataError: taxRefusal },
  );

export const manageTaxProfile = byAction(
  {
    get: request(),
    save: request(
      part(['profile', 'tax_profile'], ({ tax_profile, profile = tax_profile }) => {
        // `tax_profile` stands in only when `profile` is undefined. Status 400 counts as a refusal
        // in the hook, like 422.
        if (!isRecord(profile)) throw createBackendError(400, 'INVALID_TAX_PROFILE');
        return { profile: pick(profile, taxProfileFields) };
      }),
    ),
    delete: request(),
  },
  'INVALID_TAX_ACTION',
  { usual: 'get' },
);

export const taxProfileCalls = {
  /** A confirmed delete gives null. */
  manage: call<{ action?: string }>(manageTaxProfile).readsWith((reply, { action }) => {
    // A save is read just like a get, which lets the hook put its reply in place of the data it
    // had read.
    if (action !== 'delete') return checkTaxProfileReceipt(reply);
    checkReply(taxDeleteReply, reply, 'INVALID_TAX_DELETE');
    return null;
  }),
};

type Manage = Operations<typeof taxProfileCalls>['manage'];

/** One operation as three: `taxProfileService` of the services. */
export type TaxProfileService = Readonly<
  Record<'get' | 'save' | 'remove', (command: object, guard?: CallGuard) => ReturnType<Manage>>
>;
