export type PlainRecord = Record<string, unknown>;

const lowerUuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;
const anyUuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;
const ephemeralId = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/** Any non-null object that is not a list, whatever made it. */
export function isRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A literal record: no class instance, no date, no map. */
export function isPlainDataObject(value: unknown): value is PlainRecord {
  if (!isRecord(value)) return false;
  const parent: unknown = Object.getPrototypeOf(value);
  return parent === Object.prototype || parent === null;
}

/** What a text says as JSON; undefined when it is none. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Lower case only, as the backend writes its ids. */
export function isUuid(value: unknown): value is string {
  return typeof value === 'string' && lowerUuid.test(value);
}

/** Either letter case, for ids that come from addresses or other devices. */
export function isUuidString(value: unknown): value is string {
  return typeof value === 'string' && anyUuid.test(value);
}

/** Ids of stories, Reels and economic tables carry a version from 1 to 5. */
export function isEphemeralId(value: unknown): value is string {
  return typeof value === 'string' && ephemeralId.test(value);
}

/** Ids of contexts, as they stand in addresses and scope keys. */
export function isContextId(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{1,120}$/.test(value);
}

/** Ids of accounts, contexts and things, where the backend takes any text but white space around it. */
export function isContextIdText(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length <= 120 && value === value.trim();
}

export function isHex64(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);
}

export function isCount(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}

/** Characters as people and the backend count them: most emoji are one, not two. */
export function characterCount(text: string): number {
  return Array.from(text).length;
}

/** As the text travels: most emoji take four. */
export function byteCount(text: string): number {
  return new TextEncoder().encode(text).length;
}
