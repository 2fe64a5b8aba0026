import { isLocalBackendAddress } from '#core/routing/address.ts';
import { isRecord } from '#core/data/guards.ts';

type BuildSetting =
  | 'APP_BACKEND'
  | 'SUPABASE_URL'
  | 'SUPABASE_PROJECT_REF'
  | 'SUPABASE_PUBLISHABLE_KEY'
  | 'SUPABASE_ERASURE_GATEWAY_ANON_KEY'
  | 'SUPABASE_PROJECT_DOMAIN'
  | 'NATIVE_LOCAL_ORIGIN'
  | 'REVERSE_GEOCODING_URL'
  | 'CNEL_API_ORIGIN'
  | 'SPOTIFY_ACCOUNTS_ORIGIN'
  | 'SPOTIFY_ACTIVITY_VERSION'
  | 'SPOTIFY_CLIENT_ID'
  | 'SPOTIFY_IMAGE_ORIGIN'
  | 'SPOTIFY_PLAYER_ORIGIN'
  | 'QUILLORANT_BUILD_ID'
  | 'QUILLORANT_BUILD_DATE'
  | 'QUILLORANT_CHANNEL';

export type BuildEnvironment = Readonly<Partial<Record<BuildSetting, string>>>;

const settings: Readonly<Record<string, string | undefined>> =
  typeof __BUILD_SETTINGS__ === 'undefined' ? {} : __BUILD_SETTINGS__;

/** The page of a local build is served by its own backend; hosted builds always name theirs. */
const ownBackend =
  typeof location !== 'undefined' && isLocalBackendAddress(location.origin)
    ? {
        SUPABASE_URL: location.origin,
        REVERSE_GEOCODING_URL: `${location.origin}/functions/v1/geocoding`,
        SPOTIFY_ACCOUNTS_ORIGIN: location.origin,
        SPOTIFY_IMAGE_ORIGIN: location.origin,
        SPOTIFY_PLAYER_ORIGIN: location.origin,
      }
    : {};

export const buildEnvironment: BuildEnvironment = Object.freeze({
  APP_BACKEND: 'supabase',
  // Where the iPhone's shell puts the page: only there may it read the files of the application.
  NATIVE_LOCAL_ORIGIN: 'capacitor://localhost',
  QUILLORANT_CHANNEL: 'SupabaseCandidate',
  ...ownBackend,
  ...settings,
});

/** The backend migration that must be deployed before chat message actions are offered. */
export const migrationContract = Object.freeze({
  migrationVersion: '20261114210000',
  migrationSha256: settings.MIGRATION_SHA256 ?? '0'.repeat(64),
  contractVersion: 1,
});

export function matchesMigrationContract(value: unknown): boolean {
  return (
    isRecord(value) &&
    value.migrationVersion === migrationContract.migrationVersion &&
    value.migrationSha256 === migrationContract.migrationSha256 &&
    value.contractVersion === migrationContract.contractVersion
  );
}
