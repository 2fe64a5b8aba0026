/*
 * Checks which build settings are taken as a backend and with which code the others are refused,
 * then what the session start and the migration check make of them. Most cases spread one change
 * over the same valid settings, so a refusal can be traced to that change. The cases on the page's
 * own address also stub globals, because there the answer depends on the page and the build and
 * not on the settings alone.
 */
import { describe, expect, it, vi } from 'vitest';
import {
  buildEnvironment,
  matchesMigrationContract,
  migrationContract,
} from '#core/release/buildEnvironment.ts';
import { readBackendConfig } from './backendConfig.ts';
import { createBackendSession } from './backendSession.ts';
import { tokenOf } from './session.fixtures.ts';

const ref = 'abcdefghijklmnopqrst';
/**
 * The address carries outer spaces and a closing slash on purpose of the first test, which expects
 * the bare origin back.
 */
const hosted = {
  SUPABASE_PROJECT_REF: ref,
  SUPABASE_PROJECT_DOMAIN: 'backend.test',
  SUPABASE_URL: ` https://${ref}.backend.test/ `,
  SUPABASE_PUBLISHABLE_KEY: tokenOf({ role: 'anon', ref }),
};

it('takes the settings of a hosted backend', () => {
  expect(readBackendConfig(hosted)).toEqual({
    projectRef: ref,
    url: `https://${ref}.backend.test`,
    publishableKey: hosted.SUPABASE_PUBLISHABLE_KEY,
  });
  // Twenty characters after the prefix are the fewest that the pattern takes; such a key is
  // accepted by its shape, without being read as a token.
  const publishable = `sb_publishable_${'a'.repeat(20)}`;
  const config = readBackendConfig({ ...hosted, SUPABASE_PUBLISHABLE_KEY: publishable });
  expect(config?.publishableKey).toBe(publishable);
});

// An empty address beside two filled settings is incomplete, not absent, so it throws instead of
// giving null. Port 444 fails because it is part of the host that is compared.
it.each([
  [{ SUPABASE_URL: '' }, 'SUPABASE_RUNTIME_CONFIG_INCOMPLETE'],
  [{ SUPABASE_PROJECT_REF: 'ABC' }, 'SUPABASE_PROJECT_REF_INVALID'],
  [{ SUPABASE_URL: `https://${ref}.backend.test:444` }, 'SUPABASE_URL_INVALID'],
  [{ SUPABASE_URL: `https://${ref}.backend.test/api` }, 'SUPABASE_URL_INVALID'],
  [{ SUPABASE_URL: `https://${ref}.elsewhere.test` }, 'SUPABASE_URL_INVALID'],
  [{ SUPABASE_URL: `http://${ref}.backend.test` }, 'SUPABASE_URL_INVALID'],
  [
    { SUPABASE_PUBLISHABLE_KEY: tokenOf({ role: 'service_role' }) },
    'SUPABASE_PRIVILEGED_KEY_FORBIDDEN',
  ],
  [{ SUPABASE_PUBLISHABLE_KEY: 'sb_secret_abc' }, 'SUPABASE_PRIVILEGED_KEY_FORBIDDEN'],
  [{ SUPABASE_PUBLISHABLE_KEY: 'a.b.c' }, 'SUPABASE_PUBLIC_KEY_INVALID'],
  [
    { SUPABASE_ERASURE_GATEWAY_ANON_KEY: tokenOf({ role: 'anon', ref: 'another' }) },
    'SUPABASE_ERASURE_GATEWAY_KEY_INVALID',
  ],
])('refuses %o', (change, code) => {
  expect(() => readBackendConfig({ ...hosted, ...change })).toThrow(code);
});

describe("the page's own plain address", () => {
  const own = 'http://127.0.0.1:8080';
  const env = { ...hosted, SUPABASE_URL: own };

  it('is refused by a hosted build', () => {
    // Only the location is stubbed here: being the page's own origin does not by itself make an
    // address acceptable.
    vi.stubGlobal('location', new URL(`${own}/Home`));
    expect(() => readBackendConfig(env)).toThrow('SUPABASE_URL_INVALID');
  });

  it('is the backend of a build made for it, and no other address is', async () => {
    vi.stubGlobal('__LOCAL_BACKEND__', true);
    vi.stubGlobal('location', new URL(`${own}/Home`));
    expect(readBackendConfig(env)?.url).toBe(own);
    for (const address of ['http://127.0.0.1:9090', 'http://example.test', `${own}/api`]) {
      expect(() => readBackendConfig({ ...env, SUPABASE_URL: address })).toThrow(
        'SUPABASE_URL_INVALID',
      );
    }
    // The module imported at the top was evaluated before the stubs. Emptying the module registry
    // makes the next import evaluate it again, so the fresh copy names the page's origin while the
    // first copy still has no address.
    vi.resetModules();
    const fresh = await import('#core/release/buildEnvironment.ts');
    expect(fresh.buildEnvironment.SUPABASE_URL).toBe(own);
    expect(buildEnvironment.SUPABASE_URL).toBeUndefined();
  });
});

it('stops the start without a backend, or when the phone cannot read its secure store', async () => {
  const navigateToLogin = () => undefined;
  await expect(createBackendSession({ navigateToLogin, env: {} })).rejects.toThrow(
    'SUPABASE_RUNTIME_NOT_CONFIGURED',
  );
  const secureStore = {
    get: () => Promise.reject(new Error('locked')),
    set: async () => {},
    remove: async () => {},
  };
  // The store fails on reading, and the start reads the session before it makes a client, so the
  // promise rejects without any sign-in being tried.
  const start = createBackendSession({ navigateToLogin, env: hosted, isNative: true, secureStore });
  await expect(start).rejects.toThrow('SUPABASE_SECURE_STORAGE_FAILED');
});

it('knows the deployed migration by its three facts alone', () => {
  // An extra field does not disturb the match, but a version given as text does, and so does a
  // value that is no record.
  expect(matchesMigrationContract({ ...migrationContract, more: 1 })).toBe(true);
  expect(matchesMigrationContract({ ...migrationContract, contractVersion: '1' })).toBe(false);
  expect(matchesMigrationContract([])).toBe(false);
  expect(matchesMigrationContract(null)).toBe(false);
});
