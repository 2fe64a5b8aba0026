import {
  also,
  type Checked,
  ephemeralId,
  exact,
  flag,
  hash,
  integer,
  list,
  nullable,
  oneOf,
  optional,
  readReply,
  type Rule,
  text,
  trimmed,
  whole,
  dateTime,
} from '#core/data/exact.ts';
import { byteCount, parseJson } from '#core/data/guards.ts';
import { isLocalBackendAddress, isSecureAddress } from '#core/routing/address.ts';
import { type EconomicLevel, economicLevels, invalidReview } from './levels.records.ts';

export const mostCommandBytes = 262_144;

/** Of the official document from which a table's figures were taken. */
export const documentAddress = also(
  text(),
  (address) => address.startsWith('https://') || isLocalBackendAddress(address),
);

const batchAt = (source_url: Rule<string>) =>
  exact({
    batch_key: ephemeralId,
    agreement_catalog_key: text(1),
    status: oneOf('pending_review', 'approved', 'rejected', 'discarded'),
    revision: integer(1),
    source_url,
    source_sha256: hash,
    levels: economicLevels,
    notes: text(),
    review_notes: text(),
    created_at: dateTime,
    updated_at: dateTime,
  });
/** One drafted or reviewed pay table of an agreement. */
export type EconomicTableBatch = Checked<ReturnType<typeof batchAt>>;

/** The local backend brings its own rule for addresses: only a page knows which origin is its own. */
export function economicReplies(address: Rule<string>) {
  const batch = batchAt(address);
  const ok = oneOf(true);
  return {
    pageReply: exact({ ok, batches: list(batch, 100), next_cursor: nullable(ephemeralId) }),
    tableReply: exact({ ok, batch, already_applied: optional(flag) }),
  };
}

export function checkCnelEconomicsReply<T>(rule: Rule<T>, reply: unknown): T {
  const value = readReply(whole(rule), reply);
  if (value) return value;
  throw Object.assign(new Error('Risposta della revisione non confermata.'), { status: 503 });
}

const preparedCreate = exact({
  action: oneOf('create'),
  command_id: ephemeralId,
  agreement_catalog_key: trimmed(1, 180),
  source_url: also(
    documentAddress,
    (address) => text(1, 1200, /^\S+$/)(address) && isSecureAddress(address),
  ),
  levels: economicLevels,
  notes: optional(text(0, 2000)),
});
/** A whole command from an outside planning tool. It keeps its id, so a second import repeats it. */
export type PreparedCreatePayload = Checked<typeof preparedCreate>;

/** A copy of it that nobody can change between its check and its sending. */
export function checkPreparedCreatePayload(given: unknown): PreparedCreatePayload {
  if (!preparedCreate(given)) throw invalidReview();
  const json = JSON.stringify(given);
  if (byteCount(json) > mostCommandBytes) throw invalidReview();
  return JSON.parse(json, (_name, value: unknown) => Object.freeze(value));
}

/** Null for a text that is no such command. */
export function readPreparedCreatePayload(pasted: string): PreparedCreatePayload | null {
  try {
    if (byteCount(pasted) > mostCommandBytes) return null;
    return checkPreparedCreatePayload(parseJson(pasted));
  } catch {
    return null;
  }
}

interface TableAsRead {
  batch_key: string;
  expected_revision: number;
}

/** What an administrator asks for, before it has an id. */
export type EconomicIntent =
  | Omit<PreparedCreatePayload, 'command_id'>
  | (TableAsRead & { action: 'save'; levels: EconomicLevel[] })
  | (TableAsRead & { action: 'reject' | 'discard'; review_notes: string })
  | (TableAsRead & { action: 'approve'; review_notes: string; confirmation: 'APPROVA' });
export type EconomicCommand = EconomicIntent & { command_id: string };
