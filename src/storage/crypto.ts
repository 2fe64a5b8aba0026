export type Bytes = Uint8Array<ArrayBuffer>;

/** A ciphertext with the random start value that opens it, both in base64. */
export interface Sealed {
  iv: string;
  cipher: string;
}

const algorithm = 'AES-GCM';
const tagLength = 16;
export const toBytes = (text: string): Bytes => new TextEncoder().encode(text);

/** More arguments than this in one call and a large image would break it. */
const sliceLength = 16_384;

/** Engines that convert by themselves do it many times faster; older ones are still about. */
export function toBase64(bytes: Bytes & { toBase64?(): string }): string {
  if (bytes.toBase64) return bytes.toBase64();
  let binary = '';
  for (let at = 0; at < bytes.length; at += sliceLength) {
    binary += Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + sliceLength));
  }
  return btoa(binary);
}

export function fromBase64(text: string): Bytes {
  const engine = Uint8Array as { fromBase64?(text: string): Bytes };
  if (engine.fromBase64) return engine.fromBase64(text);
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let at = 0; at < binary.length; at += 1) bytes[at] = binary.charCodeAt(at);
  return bytes;
}

export const randomBytes = (length: number): Bytes =>
  crypto.getRandomValues(new Uint8Array(length));

export const randomId = () => toBase64(randomBytes(18));

export async function sha256(bytes: Bytes): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** Names what is kept without saying anything about it. */
export const digestOf = (value: unknown) => sha256(toBytes(JSON.stringify(value)));

/** Keys never leave the browser's own keeping. */
export const createKey = (): Promise<CryptoKey> =>
  crypto.subtle.generateKey({ name: algorithm, length: 256 }, false, ['encrypt', 'decrypt']);

/** For a device whose protected storage keeps texts only. */
export const importKey = (raw: Bytes): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', raw, algorithm, false, ['encrypt', 'decrypt']);

/** `about` is not stored with the result, yet without the same text it does not open again. */
export async function seal(key: CryptoKey, content: Bytes, about: string): Promise<Sealed> {
  const iv = randomBytes(12);
  const settings = { name: algorithm, iv, additionalData: toBytes(about) };
  const cipher = await crypto.subtle.encrypt(settings, key, content);
  return { iv: toBase64(iv), cipher: toBase64(new Uint8Array(cipher)) };
}

/** Rejects what was changed, what belongs elsewhere, and more than `maxBytes`. */
export async function unseal(
  key: CryptoKey,
  sealed: Sealed,
  about: string,
  maxBytes: number,
): Promise<Bytes> {
  if (sealed.cipher.length > Math.ceil((maxBytes + tagLength) / 3) * 4) throw new RangeError();
  const settings = {
    name: algorithm,
    iv: fromBase64(sealed.iv),
    additionalData: toBytes(about),
  };
  return new Uint8Array(await crypto.subtle.decrypt(settings, key, fromBase64(sealed.cipher)));
}
