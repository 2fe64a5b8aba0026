import { expose, exposeCapabilities, type Offered } from '../boundaries.ts';
import type { OperationOf } from '../manifest.ts';

const linkReceipts = ['getLegacyAccountLink', 'cancelLegacyAccountLink'] as const;
const ownershipReceipts = ['getProfileOwnershipReceipt', 'cancelProfileOwnership'] as const;

type AccountMember =
  | OperationOf<'auth.account'>
  | (typeof linkReceipts)[number]
  | 'legacyAccountLinkReady'
  | 'legacyAccountReceiptReady';
type ContextMember =
  | OperationOf<'context.identity'>
  | (typeof ownershipReceipts)[number]
  | 'profileOwnershipReady'
  | 'profileOwnershipReceiptReady';

/** The account as the session runtime uses it, with the receipts of retired links when it has them. */
export function createAccountFacade<A extends { legacyAccountReceiptReady?: boolean }>(
  account: A,
): Readonly<Offered<A, AccountMember>> {
  return Object.freeze({
    ...exposeCapabilities(account, 'auth.account'),
    ...(account.legacyAccountReceiptReady === true && {
      legacyAccountLinkReady: false,
      legacyAccountReceiptReady: true,
      ...expose('auth.account', account, linkReceipts),
    }),
  }) as Offered<A, AccountMember>;
}

/** What the account may act through; the first worker or company space is made here. */
export function createContextIdentityFacade<A extends { profileOwnershipReceiptReady?: boolean }>(
  identity: A,
): Readonly<Offered<A, ContextMember>> {
  return Object.freeze({
    ...exposeCapabilities(identity, 'context.identity'),
    ...(identity.profileOwnershipReceiptReady === true && {
      profileOwnershipReady: false,
      profileOwnershipReceiptReady: true,
      ...expose('context.identity', identity, ownershipReceipts),
    }),
  }) as Offered<A, ContextMember>;
}
