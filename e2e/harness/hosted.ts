import { localMusicClientId, localProject, localPublishableKey } from '#local/core/project.ts';

const domain = 'backend.test';
export const hostedHost = `${localProject}.${domain}`;
export const hostedOrigin = `https://${hostedHost}`;

/** What the hosted build is told of its project, which the local backend plays behind `gateway.ts`. */
export const hostedEnvironment = {
  SUPABASE_URL: hostedOrigin,
  SUPABASE_PROJECT_REF: localProject,
  SUPABASE_PROJECT_DOMAIN: domain,
  SUPABASE_PUBLISHABLE_KEY: localPublishableKey,
  REVERSE_GEOCODING_URL: `${hostedOrigin}/functions/v1/geocoding`,
  SPOTIFY_ACCOUNTS_ORIGIN: hostedOrigin,
  SPOTIFY_CLIENT_ID: localMusicClientId,
  SPOTIFY_IMAGE_ORIGIN: hostedOrigin,
  SPOTIFY_PLAYER_ORIGIN: hostedOrigin,
  // Where the stand-in for the phone's shell puts the page.
  NATIVE_LOCAL_ORIGIN: 'http://localhost',
};
