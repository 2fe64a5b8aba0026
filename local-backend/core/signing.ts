import { createHash, createHmac, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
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

const derive = promisify<string, Buffer, number, Buffer>(scrypt);
/** Only two at a time: they run on the four threads that also read the files of everybody. */
const lanes: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()];

async function digestPassword(password: string, salt: Buffer): Promise<string> {
  const digest = lanes.shift()!.then(() => derive(password, salt, 32));
  lanes.push(digest);
  return (await digest).toString('base64url');
}

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64url')}.${await digestPassword(password, salt)}`;
}

/** Takes as long where there is no hash, so that nobody learns from it who has an account. */
export async function isPassword(password: string, hash: string | null): Promise<boolean> {
  const [salt, digest] = (hash ?? '.').split('.') as [string, string];
  return sameText(await digestPassword(password, Buffer.from(salt, 'base64url')), digest);
}
