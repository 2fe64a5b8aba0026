import { type Checked, exact, type Rule, oneOf, text } from '#core/data/exact.ts';
import { isPlainDataObject } from '#core/data/guards.ts';
import type { PresentationLease } from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';

/** Whose copies a lease reads and writes: one context of an account, or the account itself. */
export interface PresentationScope {
  provider: string;
  projectId: string;
  accountId: string;
  contextType: 'worker' | 'company' | 'account';
  /** Of an account scope: the account id. */
  contextId: string;
  formatVersion: 1;
}

export type PresentationAccount = Pick<PresentationScope, 'provider' | 'projectId' | 'accountId'>;

/** Encrypted copies of what an account's screens last showed, and of their images. */
export interface PresentationStore {
  /** False when this device keeps no copies. */
  readonly supported: boolean;
  /** Throws when the scope is not sound. */
  bind(scope: PresentationScope, options: { isCurrent: () => boolean }): PresentationLease;
  /** Ends every lease of the account, in all tabs, and deletes its copies and their key. */
  purgeAccount(of: PresentationAccount): Promise<void>;
  dispose(): void;
}

/** What browsers call the place of all copies. */
export const presentationDatabase = 'quillorant-presentation-cache';

const mebibyte = 1024 * 1024;

export const presentationCacheLimits = Object.freeze({
  maxAccountBytes: 64 * mebibyte,
  maxEntries: 256,
  maxSnapshotBytes: 2 * mebibyte,
  maxImageBytes: 8 * mebibyte,
  defaultTtlMs: dayMs,
  maxTtlMs: 7 * dayMs,
});
export type PresentationCacheLimits = Readonly<
  Record<keyof typeof presentationCacheLimits, number>
>;

/** What snapshots are kept under; images have the further domain "media". */
export const presentationCacheDomains = [
  'startup',
  'home',
  'profile-owner',
  'profile-preview-owner',
  'work',
  'company-hub',
  'messages',
  'secondary-directory',
  'secondary-discovery',
  'secondary-agenda',
  'secondary-matches',
  'secondary-agreements',
  'secondary-skills',
] as const;

/** Everything but `id`, `iv` and `ciphertext` is bound to the ciphertext. */
export interface PresentationRecord {
  key: string;
  id: string;
  partition: string;
  version: 1;
  keyId: string;
  domain: string;
  storedAt: number;
  expiresAt: number;
  mimeType: string | null;
  iv: string;
  ciphertext: string;
  bytes: number;
}

export type PresentationIndexEntry = Pick<
  PresentationRecord,
  'key' | 'id' | 'partition' | 'domain' | 'storedAt' | 'expiresAt' | 'bytes'
>;

export interface PartitionKey {
  id: string;
  key: CryptoKey;
}

/** Where records rest. A partition holds everything of one account, under one key. */
export interface PresentationStorageAdapter {
  key(partition: string, create: boolean): Promise<PartitionKey | null>;
  read(partition: string, key: string): Promise<PresentationRecord | null>;
  /** False when the record's key is no longer the partition's: another tab purged it. */
  write(record: PresentationRecord): Promise<boolean>;
  /** With an id, only that very record: another tab may have replaced it meanwhile. */
  remove(partition: string, key: string, id?: string): Promise<void>;
  list(partition: string): Promise<PresentationIndexEntry[]>;
  /** Deletes the key and all records. */
  purge(partition: string): Promise<void>;
  close(): void;
}

export const invalidCacheInput = () => new Error('INVALID_PRESENTATION_CACHE_INPUT');

/**
 * An address that holds its own data or lives in one page. People write "Data: 12 maggio" and
 * "Blob: stasera in TV": one such post must not keep a whole screen from being saved.
 */
const localAddress =
  /^(?:data:(?:(?:application|audio|font|haptics|image|message|model|multipart|text|video)\/[\w.+-]+)?(?:;[^\s;,]+)*,|blob:(?:null\/|[a-z][a-z\d+.-]*:\/\/))/i;
const signedAddress =
  /\/storage\/v1\/(?:object|render\/image)\/sign\/|[?&](?:token|access_token|refresh_token|x-amz-signature|signature)=/i;

/** Word by word: one pattern over the whole text would take seconds on one made to be slow. */
function holdsWebToken(value: string): boolean {
  if (!value.includes('eyJ')) return false;
  return value.split(/[^\w.-]+/).some((word) => {
    const runs = word.split('.');
    return runs.some((run, at) => /\beyJ[\w-]/.test(run) && runs[at + 1] && runs[at + 2]);
  });
}

/** A text that would let its reader in somewhere, or that means nothing in another page. */
export function isCredentialText(value: string): boolean {
  return localAddress.test(value) || signedAddress.test(value) || holdsWebToken(value);
}

/** A short text that names something. */
export function isPresentationText(value: unknown, max = 120): value is string {
  return (
    typeof value === 'string' &&
    value.length > 0 &&
    value.length <= max &&
    // oxlint-disable-next-line no-control-regex
    !/[\0-\x1f]/.test(value) &&
    !isCredentialText(value)
  );
}

const contextTypes: readonly unknown[] = ['worker', 'company', 'account'];

/** The scope with its members in one order, so that its text can name what it holds. */
export function normalizePresentationScope(scope: PresentationScope): PresentationScope {
  const { provider, projectId, accountId, contextType, contextId, formatVersion } = scope;
  const isSound =
    formatVersion === 1 &&
    isPresentationText(provider, 32) &&
    [projectId, accountId, contextId].every((id) => isPresentationText(id)) &&
    contextTypes.includes(contextType) &&
    (contextType !== 'account' || contextId === accountId);
  if (!isSound) throw invalidCacheInput();
  return Object.freeze({ provider, projectId, accountId, contextType, contextId, formatVersion });
}

const fold = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '');

/** Secrets, rights and personal data never rest on the device, however their member is written. */
export const presentationForbiddenKeys: ReadonlySet<string> = new Set(
  `access_token refresh_token id_token authorization headers cookie session credentials
  credential_version permissions capabilities grant grant_id grant_version owner_grant_id
  expected_write_version write_access scope cursor next_cursor signed_url token email pec phone
  landline_phone contact_notes contact_info tax_code fiscal_code vat_number iban cv cv_url
  cv_asset_id documents document_url file_url file_urls file_asset_ids password passphrase
  private_key secret client_secret api_key access_key`
    .split(/\s+/)
    .map(fold),
);
const unsafeNames = new Set(['__proto__', 'constructor', 'prototype']);
const maxDepth = 32;

function isStorable(value: unknown, depth: number): boolean {
  if (depth > maxDepth) return false;
  if (typeof value === 'string') return !isCredentialText(value);
  if (value === null || typeof value === 'boolean' || Number.isFinite(value)) return true;
  if (Array.isArray(value)) return value.every((item) => isStorable(item, depth + 1));
  if (!isPlainDataObject(value)) return false;
  return Object.entries(value).every(
    ([name, member]) =>
      !presentationForbiddenKeys.has(fold(name)) &&
      !unsafeNames.has(name) &&
      isStorable(member, depth + 1),
  );
}

/** Asked at every write and again at every read: an older rule may have let more through. */
export function assertPresentationValue(value: unknown): void {
  if (!isStorable(value, 0)) throw invalidCacheInput();
}

/** Which context an account used last, so that the next start can paint it at once. */
const startupIndex = exact({
  version: oneOf(1),
  lastContext: exact({
    type: oneOf('worker', 'company'),
    id: ((value: unknown) => isPresentationText(value)) as Rule<string>,
  }),
  displayName: text(0, 200),
});
export type StartupIndex = Checked<typeof startupIndex>;

export function assertStartupIndex(value: unknown): asserts value is StartupIndex {
  if (!startupIndex(value)) throw invalidCacheInput();
}

export type ImageType = 'image/jpeg' | 'image/png' | 'image/gif' | 'image/webp' | 'image/avif';

/** Told by the first bytes, not by a name or a header. */
export function detectImageType(bytes: unknown): ImageType | null {
  if (!(bytes instanceof Uint8Array) || bytes.length < 12) return null;
  const read = (from: number, to: number) => String.fromCharCode(...bytes.subarray(from, to));
  if (read(0, 3) === '\xff\xd8\xff') return 'image/jpeg';
  if (read(0, 8) === '\x89PNG\r\n\x1a\n') return 'image/png';
  if (read(0, 6) === 'GIF87a' || read(0, 6) === 'GIF89a') return 'image/gif';
  if (read(0, 4) === 'RIFF' && read(8, 12) === 'WEBP') return 'image/webp';
  if (read(4, 8) !== 'ftyp') return null;
  const brands = read(8, Math.min(bytes.length, 8 + 16 * 4)).match(/[^]{4}/g);
  return brands?.some((brand) => brand === 'avif' || brand === 'avis') ? 'image/avif' : null;
}
