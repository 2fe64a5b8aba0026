/*
 * Checks content against the cache's limits, encrypts it into a record, and later turns such a
 * record back into content. A write passes the result of snapshotContent or mediaContent to
 * sealRecord; openRecord goes the other way and repeats the same checks on what it decrypts. The
 * readable members of a record are authenticated together with the ciphertext, so sealing and
 * opening must serialize them identically. Nothing is kept between calls.
 */
import type { StoredMedia, StoredSnapshot } from '#core/identity/screenRuntime.ts';
import { dayMs } from '#core/data/time.ts';
import { type Bytes, randomId, seal, toBytes, unseal } from '../crypto.ts';
import {
  assertPresentationValue,
  assertStartupIndex,
  detectImageType,
  invalidCacheInput,
  type PartitionKey,
  type PresentationCacheLimits,
  type PresentationRecord,
} from './cache.records.ts';

/** A snapshot's value or an image's bytes, ready to be encrypted. */
export interface PlainContent {
  bytes: Bytes;
  mimeType: string | null;
}

const longLived = new Set(['startup', 'profile-owner', 'profile-preview-owner', 'media']);
/** Devices set their clocks now and then. */
const clockDriftMs = 60_000;

/**
 * A ceiling that openRecord enforces, so a ttlMs given to sealRecord has to stay within it.
 * Lowering maxTtlMs also shuts out longer-lived records that are already stored.
 */
export function longestTtl(domain: string, limits: PresentationCacheLimits): number {
  return longLived.has(domain) ? limits.maxTtlMs : Math.min(dayMs, limits.maxTtlMs);
}

function assertValue(domain: string, value: unknown): void {
  assertPresentationValue(value);
  if (domain === 'startup') assertStartupIndex(value);
}

/** The value as it will come back: members without a JSON value are gone. */
export function snapshotContent(
  domain: string,
  value: unknown,
  limits: PresentationCacheLimits,
): PlainContent {
  // The check runs on the parsed text because that is what openRecord will see. A value without
  // any JSON form, such as undefined, already fails in JSON.parse.
  const text = JSON.stringify(value);
  assertValue(domain, JSON.parse(text));
  const bytes = toBytes(text);
  if (bytes.length > limits.maxSnapshotBytes) throw invalidCacheInput();
  return { bytes, mimeType: null };
}

export function mediaContent(
  bytes: Bytes,
  mimeType: string | null,
  limits: PresentationCacheLimits,
): PlainContent {
  // The type is read from the bytes and must equal the claimed one. Two nulls would also be equal,
  // hence the separate test of mimeType.
  const isSound = bytes.length <= limits.maxImageBytes && detectImageType(bytes) === mimeType;
  if (!isSound || !mimeType) throw invalidCacheInput();
  return { bytes, mimeType };
}

/** Changed on the disk, any of these keeps the content from opening. */
const aboutRecord = (record: Omit<PresentationRecord, 'id' | 'iv' | 'ciphertext'>) =>
  JSON.stringify([
    record.key,
    record.keyId,
    record.partition,
    record.version,
    record.domain,
    record.storedAt,
    record.expiresAt,
    record.mimeType,
    record.bytes,
  ]);

export async function sealRecord(
  of: Pick<PresentationRecord, 'key' | 'partition' | 'domain'> & { ttlMs: number },
  { id: keyId, key }: PartitionKey,
  { bytes, mimeType }: PlainContent,
): Promise<PresentationRecord> {
  const storedAt = Date.now();
  const facts = {
    key: of.key,
    id: randomId(),
    partition: of.partition,
    version: 1 as const,
    keyId,
    domain: of.domain,
    storedAt,
    expiresAt: storedAt + of.ttlMs,
    mimeType,
  };
  // Estimated before sealing, because the size is itself authenticated: the base64 length of
  // content and 16-byte tag, plus a flat 512. For 1000 bytes that is 339 * 4 + 512 = 1868.
  const size = Math.ceil((bytes.length + 16) / 3) * 4 + 512;
  const { iv, cipher } = await seal(key, bytes, aboutRecord({ ...facts, bytes: size }));
  return { ...facts, iv, ciphertext: cipher, bytes: size };
}

/** Throws for a record that is expired, foreign, damaged or no longer allowed. */
export async function openRecord(
  record: PresentationRecord,
  of: Pick<PresentationRecord, 'partition' | 'domain'>,
  key: PartitionKey | null,
  limits: PresentationCacheLimits,
): Promise<StoredSnapshot | StoredMedia> {
  const { domain, storedAt, expiresAt, mimeType } = record;
  const now = Date.now();
  // Without a key, key?.id is undefined and matches no keyId, so key.key can be used below. A
  // record counts as expired from the very millisecond of expiresAt.
  const isSound =
    record.partition === of.partition &&
    record.version === 1 &&
    domain === of.domain &&
    storedAt <= now + clockDriftMs &&
    expiresAt > now &&
    expiresAt - storedAt <= longestTtl(domain, limits) &&
    record.keyId === key?.id;
  if (!isSound) throw invalidCacheInput();

  const isMedia = domain === 'media';
  const bytes = await unseal(
    key.key,
    { iv: record.iv, cipher: record.ciphertext },
    aboutRecord(record),
    isMedia ? limits.maxImageBytes : limits.maxSnapshotBytes,
  );
  const times = { storedAt, expiresAt, presentationOnly: true as const };
  if (isMedia) {
    // Called only for its throw; once it passes, mimeType cannot be null.
    mediaContent(bytes, mimeType, limits);
    return { bytes, mimeType: mimeType!, ...times };
  }
  const value: unknown = JSON.parse(new TextDecoder().decode(bytes));
  assertValue(domain, value);
  return { value, ...times };
}
