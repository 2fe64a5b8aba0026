import { shellPlugin } from './shellPlugin.ts';

export interface SecureStore {
  /** `value` is missing or null for a key that was never written. */
  get(of: { key: string }): Promise<{ value?: string | null }>;
  set(entry: { key: string; value: string }): Promise<void>;
  remove(of: { key: string }): Promise<void>;
}

/** The device's own protected storage: sessions and the keys of encrypted data. */
export const secureStore = shellPlugin<SecureStore>('VeskSecureSessionStore', {
  get: true,
  set: true,
  remove: true,
});
