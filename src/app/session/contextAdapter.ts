/*
 * Gives one session its calls about contexts and its ownership receipts. Bootstrap and the first
 * profile go straight to remote procedures, with the expected account beside the arguments. The
 * two receipt commands go through createReceiptCommands, which is given the receipt's shape and
 * the means to ask whether this adapter is still current. The other ownership operations are
 * closed and reject with status 410.
 */
import { createBackendCaller } from '#backend/caller.ts';
import type { SessionClient } from '#backend/client.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import { also, count, exact, flag, oneOf, text, zonedTimestamp } from '#core/data/exact.ts';
import { createReceiptCommands } from './linkReceipts.ts';

/**
 * In milliseconds, since it is compared with a difference of parsed dates: five minutes.
 */
const longestValidity = 300_000;

const ownershipReceipt = also(
  exact({
    operation_id: text(),
    status: oneOf(
      'pending',
      'verified',
      'claimed',
      'rolled_back',
      'cancelled',
      'expired',
      'proof_expired',
      'waiting_profile',
    ),
    revision: count,
    issued_at: zonedTimestamp,
    expires_at: zonedTimestamp,
    context_type: oneOf('worker', 'company'),
    context_id: text(24, 24, /^[0-9a-f]+$/),
    target_available: flag,
  }),
  (receipt) => {
    // Issued at 10:00:00 and expiring at 10:05:00 gives 300000, which is just allowed; one
    // millisecond more, or two equal times, is refused. A claimed receipt must also have its
    // target available, while the other statuses may lack it.
    const validity = Date.parse(receipt.expires_at) - Date.parse(receipt.issued_at);
    const reachable = receipt.status !== 'claimed' || receipt.target_available;
    return validity > 0 && validity <= longestValidity && reachable;
  },
);

/** What the account may act through, and the making of its first worker or company space. */
export function createContextIdentityAdapter(
  client: SessionClient,
  {
    isProfileOwnershipCurrent = () => true,
    getProfileOwnershipGeneration = () => 0,
  }: {
    isProfileOwnershipCurrent?: () => boolean;
    getProfileOwnershipGeneration?: () => number;
  } = {},
) {
  const caller = createBackendCaller(client);
  let active = true;

  // Two conditions that end separately: the adapter's own life, and the owner's view of the
  // account.
  const isCurrent = () => active && isProfileOwnershipCurrent();
  const receipts = createReceiptCommands(client, {
    procedure: 'manage_profile_ownership',
    receipt: ownershipReceipt,
    invalidCommand: 'INVALID_OWNERSHIP_COMMAND',
    invalidReceipt: 'INVALID_OWNERSHIP_RESPONSE',
    assertUsable() {
      if (!isCurrent()) throw createBackendError(409, 'ACCOUNT_CHANGED');
    },
    // Null once the adapter is no longer current, otherwise the generation as text, so generation
    // 0 becomes "0" and does not look like nothing.
    epoch: () => (isCurrent() ? String(getProfileOwnershipGeneration()) : null),
  });

  const retired = async () => {
    throw createBackendError(410, 'LEGACY_OPERATIONS_RETIRED');
  };

  return Object.freeze({
    // The short names win; the "requested_" ones are used when those are null or undefined.
    bootstrap: (request: Record<string, unknown>) =>
      caller.rpc(
        'get_context_bootstrap',
        {
          context_type: request.context_type ?? request.requested_context_type,
          context_id: request.context_id ?? request.requested_context_id,
        },
        expecting(request),
      ),
    createInitialProfile(request: Record<string, unknown>) {
      // Picks the fields by name, so that anything else in the request, expected_account_id
      // included, stays out of the arguments.
      const { type, name, city, alias, imageUrl, initialIntent, professional_mode } = request;
      return caller.rpc(
        'create_initial_onboarding_profile',
        { type, name, city, alias, imageUrl, initialIntent, professional_mode },
        expecting(request),
      );
    },
    profileOwnershipReady: false,
    profileOwnershipReceiptReady: true,
    getProfileOwnershipCandidates: retired,
    attestProfileOwnership: retired,
    rollbackProfileOwnership: retired,
    getProfileOwnershipReceipt: receipts.status,
    cancelProfileOwnership: receipts.cancel,
    // Cannot be undone: afterwards assertUsable throws ACCOUNT_CHANGED and the epoch is null.
    dispose() {
      active = false;
    },
  });
}

function expecting({ expected_account_id }: Record<string, unknown>) {
  // A missing or non-text account gives an empty object, so the call is made without that
  // expectation.
  return typeof expected_account_id === 'string' ? { expectedAccountId: expected_account_id } : {};
}

export type ContextIdentityAdapter = ReturnType<typeof createContextIdentityAdapter>;
