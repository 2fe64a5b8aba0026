import { execFileSync } from 'node:child_process';

/** The public identity of the local backend; its key is no secret and opens nothing by itself. */
export const localProject = 'quillorantlocalhost0';

const settingNames = [
  'SUPABASE_URL',
  'SUPABASE_PROJECT_REF',
  'SUPABASE_PUBLISHABLE_KEY',
  'SUPABASE_ERASURE_GATEWAY_ANON_KEY',
  'SUPABASE_PROJECT_DOMAIN',
  'REVERSE_GEOCODING_URL',
  'QUILLORANT_CHANNEL',
  'MIGRATION_SHA256',
] as const;

function commit(): string {
  try {
    return execFileSync('git', ['rev-parse', 'HEAD'], { stdio: ['ignore', 'pipe', 'ignore'] })
      .toString()
      .trim();
  } catch {
    return '0'.repeat(40);
  }
}

/** What the build writes into the client. Mode `loopback` is the build for the local backend. */
export function buildDefinitions(mode: string): Record<string, string> {
  const settings = Object.fromEntries(
    settingNames.flatMap((name) => (process.env[name] ? [[name, process.env[name]]] : [])),
  );
  return {
    __LOCAL_BACKEND__: JSON.stringify(mode === 'loopback'),
    __BUILD_SETTINGS__: JSON.stringify({
      ...settings,
      QUILLORANT_BUILD_ID: process.env.QUILLORANT_BUILD_ID ?? commit(),
      QUILLORANT_BUILD_DATE: process.env.QUILLORANT_BUILD_DATE ?? new Date().toISOString(),
    }),
  };
}
