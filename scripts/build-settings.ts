import { execFileSync } from 'node:child_process';
import {
  localMusicClientId,
  localProject,
  localPublishableKey,
} from '../local-backend/core/project.ts';

const settingNames = [
  'SUPABASE_URL',
  'SUPABASE_PROJECT_REF',
  'SUPABASE_PUBLISHABLE_KEY',
  'SUPABASE_ERASURE_GATEWAY_ANON_KEY',
  'SUPABASE_PROJECT_DOMAIN',
  'NATIVE_LOCAL_ORIGIN',
  'REVERSE_GEOCODING_URL',
  'CNEL_API_ORIGIN',
  'SPOTIFY_ACCOUNTS_ORIGIN',
  'SPOTIFY_ACTIVITY_VERSION',
  'SPOTIFY_CLIENT_ID',
  'SPOTIFY_IMAGE_ORIGIN',
  'SPOTIFY_PLAYER_ORIGIN',
  'PUBLIC_WEB_ORIGIN',
  'INITIALS_AVATAR_HOST',
  'QUILLORANT_CHANNEL',
  'MIGRATION_SHA256',
] as const;

/**
 * What the environment names, without what is copied along: blanks, the breaks of a long line, and the
 * final slash of an address. The client continues addresses, and compares them with others.
 */
export function hostedSettings(): Record<string, string> {
  const read = (name: string) => {
    const value = (process.env[name] ?? '').replace(/\s*\n\s*/g, '').trim();
    if (!/_(?:URL|ORIGIN|HOST|DOMAIN)$/.test(name)) return value;
    return (URL.parse(value)?.href ?? value).replace(/\/+$/, '');
  };
  const named = settingNames.map((name) => [name, read(name)]);
  return Object.fromEntries(named.filter(([, value]) => value));
}

/** Where a hosted build sends calls to, also over a socket. */
export function hostedOrigins(): string[] {
  const { SUPABASE_URL, REVERSE_GEOCODING_URL } = hostedSettings();
  const origins = [SUPABASE_URL, REVERSE_GEOCODING_URL].flatMap((address) =>
    address ? [new URL(address).origin] : [],
  );
  const sockets = SUPABASE_URL ? [new URL(SUPABASE_URL).origin.replace(/^http/, 'ws')] : [];
  return [...new Set([...origins, ...sockets])];
}

function commit(): string {
  try {
    return execFileSync('git', ['rev-parse', 'HEAD'], { stdio: ['ignore', 'pipe', 'ignore'] })
      .toString()
      .trim();
  } catch {
    return '0'.repeat(40);
  }
}

/** A local build names no address: its backend is the origin that serves the page. */
const localSettings = {
  // No browser opens the address of a real shell: the journeys' stand-in has this one.
  NATIVE_LOCAL_ORIGIN: 'http://localhost',
  SUPABASE_PROJECT_REF: localProject,
  SUPABASE_PUBLISHABLE_KEY: localPublishableKey,
  SPOTIFY_CLIENT_ID: localMusicClientId,
};

/** What the build writes into the client. Mode `loopback` is the build for the local backend. */
export function buildDefinitions(mode: string): Record<string, string> {
  const settings = mode === 'loopback' ? localSettings : hostedSettings();
  return {
    __LOCAL_BACKEND__: JSON.stringify(mode === 'loopback'),
    __BUILD_SETTINGS__: JSON.stringify({
      ...settings,
      QUILLORANT_BUILD_ID: process.env.QUILLORANT_BUILD_ID ?? commit(),
      QUILLORANT_BUILD_DATE: process.env.QUILLORANT_BUILD_DATE ?? new Date().toISOString(),
    }),
  };
}
