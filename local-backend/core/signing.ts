import { createHash, createHmac, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import type { Database } from './database.ts';

/** Signs and checks with the secret of one data folder, made when the folder is first used. */
export interface Signer {
  /** Keyed digest of several parts; no two lists of parts give the same. */
  mac(...parts: (string | number)[]): string;
  token(claims: Record<string, unknown>): string;
  /** The claims of a token that we signed, whatever its age; null for any other text. */
  claims(token: string): Record<string, unknown> | null;
}

export function openSigner(db: Database): Signer {
  const name = 'signing_secret';
  let secret = db.get<{ value: string }>('SELECT value FROM core_setting WHERE name = ?', name);
  if (!secret) {
    secret = { value: newSecret() };
    db.insert('core_setting', { name, value: secret.value });
  }
  const key = secret.value;
  const sign = (text: string) => createHmac('sha256', key).update(text).digest('base64url');
  return {
    mac: (...parts) => sign(JSON.stringify(parts)),
    token(claims) {
      const body = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
      return `${body}.${sign(body)}`;
    },
    claims(token) {
      const end = token.lastIndexOf('.');
      if (!sameText(sign(token.slice(0, end)), token.slice(end + 1))) return null;
      return JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString());
    },
  };
}

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');

export function sameText(one: string, other: string): boolean {
  const [a, b] = [Buffer.from(one), Buffer.from(other)];
  return a.length === b.length && timingSafeEqual(a, b);
}

/** Nobody guesses it, and it fits into an address. */
export const newSecret = (): string => randomBytes(32).toString('base64url');

export function digestOf(content: string | Uint8Array): string {
  return createHash('sha256').update(content).digest('hex');
}

export function hashPassword(password: string): string {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${scryptSync(password, salt, 32).toString('base64url')}`;
}

export function isPassword(password: string, hash: string | null): boolean {
  const [salt, digest] = (hash ?? '.').split('.') as [string, string];
  const made = scryptSync(password, Buffer.from(salt, 'base64url'), 32).toString('base64url');
  return sameText(made, digest);
}
