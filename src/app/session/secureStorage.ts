/*
 * Wraps a native key-value store as a session storage that queues its operations, puts the project
 * into each key and answers failures with fixed codes. The platform, the project and the store's
 * methods are checked once, at creation. After that the three methods share one chain, `last`,
 * which belongs to this storage: two storages over the same store do not wait for each other.
 */
import type { SessionStorage } from '#backend/client.records.ts';
import { codeError } from '#core/data/errors.ts';
import type { SecureStore } from '#core/native/secureStore.ts';

interface SecureStorageOptions {
  projectRef: string;
  secureStore: SecureStore;
  isNative: boolean;
}

export const isProjectRef = (value: string) => /^[a-z0-9]{20}$/.test(value);
const isStorageKey = (key: string) => /^[A-Za-z0-9._:-]{1,200}$/.test(key);

/**
 * Keeps the session in the phone's secure store. Operations run one after another in the order of
 * their calls, so a removal can never be overtaken by the write before it.
 */
export function createSecureSessionStorage(options: SecureStorageOptions): SessionStorage {
  const { projectRef, secureStore, isNative } = options;
  if (!isNative) throw codeError('SUPABASE_NATIVE_STORAGE_UNAVAILABLE');
  if (!isProjectRef(projectRef)) throw codeError('SUPABASE_PROJECT_REF_INVALID');
  // The optional chaining lets an absent store end in the same code as one that lacks a method.
  const operations = [secureStore?.get, secureStore?.set, secureStore?.remove];
  if (operations.some((operation) => typeof operation !== 'function')) {
    throw codeError('SUPABASE_SECURE_STORE_INVALID');
  }

  let last: Promise<unknown> = Promise.resolve();
  async function enqueue<T>(key: string, run: (key: string) => Promise<T>): Promise<T> {
    // A bad key fails before it joins the chain, so it neither waits nor holds up others.
    if (!isStorageKey(key)) throw codeError('SUPABASE_STORAGE_KEY_INVALID');
    const result = last.then(() => run(`supabase_auth:${projectRef}:${key}`));
    // The chain continues from a promise that cannot reject; otherwise one failure would make all
    // later operations fail without being run.
    last = result.catch(() => undefined);
    try {
      return await result;
    } catch {
      throw codeError('SUPABASE_SECURE_STORAGE_FAILED');
    }
  }

  return Object.freeze({
    getItem: (key: string) =>
      enqueue(key, async (stored) => {
        const value = (await secureStore.get({ key: stored }))?.value;
        return typeof value === 'string' ? value : null;
      }),
    async setItem(key: string, value: string) {
      if (typeof value !== 'string') throw codeError('SUPABASE_STORAGE_VALUE_INVALID');
      await enqueue(key, (stored) => secureStore.set({ key: stored, value }));
    },
    async removeItem(key: string) {
      await enqueue(key, (stored) => secureStore.remove({ key: stored }));
    },
  });
}
