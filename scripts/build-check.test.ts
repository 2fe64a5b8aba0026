import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { checkSettings } from './build-check.ts';
import { buildDefinitions, hostedOrigins } from './build-settings.ts';

const ref = 'abcdefghijklmnopqrst';
const token = (claims: object) => `e30.${btoa(JSON.stringify(claims))}.c2lnbmVk`;
const four = {
  SUPABASE_URL: `https://${ref}.backend.test`,
  SUPABASE_PROJECT_REF: ref,
  SUPABASE_PROJECT_DOMAIN: 'backend.test',
  SUPABASE_PUBLISHABLE_KEY: token({ role: 'anon', ref }),
};

/** What the build says of these settings, when it refuses them. */
function complaintAbout(settings: Record<string, string>): string {
  for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value);
  const { configResolved } = checkSettings() as unknown as { configResolved(): void };
  try {
    configResolved();
    return '';
  } catch (error) {
    return String(error);
  }
}

// One that is set on this machine belongs to another project.
beforeEach(() => void vi.stubEnv('SUPABASE_ERASURE_GATEWAY_ANON_KEY', ''));
afterEach(() => vi.unstubAllEnvs());

it('builds without any settings, and with those of a project', () => {
  expect(complaintAbout({})).toBe('');
  expect(complaintAbout(four)).toBe('');
});

it.each([
  ['SUPABASE_PUBLISHABLE_KEY', 'sb_secret_abcdefghijklmnop'],
  ['SUPABASE_PUBLISHABLE_KEY', token({ role: 'service_role', ref })],
  ['SUPABASE_PUBLISHABLE_KEY', 'copied-by-mistake'],
  ['SUPABASE_ERASURE_GATEWAY_ANON_KEY', token({ role: 'anon', ref: 'another' })],
  ['SPOTIFY_CLIENT_ID', token({ role: 'service_role', ref })],
  ['SUPABASE_URL', 'https://another.backend.test'],
  ['SUPABASE_URL', ' '],
  ['SUPABASE_PROJECT_REF', 'another'],
  ['SUPABASE_PROJECT_DOMAIN', ''],
  ['PUBLIC_WEB_ORIGIN', 'quillorant.test'],
  ['PUBLIC_WEB_ORIGIN', 'https://quillorant.test/pages'],
  ['REVERSE_GEOCODING_URL', 'https://places.test/?key=private'],
  ['INITIALS_AVATAR_HOST', 'https://avatars.test'],
])('names %s, and never repeats its value: %s', (name, value) => {
  const complaint = complaintAbout({ ...four, [name]: value });
  expect(complaint).toContain(name);
  if (value.trim()) expect(complaint).not.toContain(value);
});

it('drops what is copied along with a value', () => {
  const key = four.SUPABASE_PUBLISHABLE_KEY;
  const copied = {
    ...four,
    SUPABASE_URL: `${four.SUPABASE_URL}/ `,
    SUPABASE_PUBLISHABLE_KEY: `${key.slice(0, 20)}\n  ${key.slice(20)}\n`,
    REVERSE_GEOCODING_URL: 'https://places.test/api/',
    SPOTIFY_ACCOUNTS_ORIGIN: 'https://Accounts.music.test/',
    NATIVE_LOCAL_ORIGIN: 'capacitor://localhost/',
    PUBLIC_WEB_ORIGIN: 'http://localhost:4173/',
  };
  expect(complaintAbout(copied)).toBe('');
  expect(JSON.parse(buildDefinitions('production').__BUILD_SETTINGS__!)).toMatchObject({
    ...four,
    REVERSE_GEOCODING_URL: 'https://places.test/api',
    SPOTIFY_ACCOUNTS_ORIGIN: 'https://accounts.music.test',
    NATIVE_LOCAL_ORIGIN: 'capacitor://localhost',
    PUBLIC_WEB_ORIGIN: 'http://localhost:4173',
  });
  expect(hostedOrigins()).toContain('https://places.test');
});
