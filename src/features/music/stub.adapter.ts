/*
 * Fills three Spotify adapter factories from the shared unbuiltAdapter, each with its own
 * upper-case name.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createSpotifyAccountAdapter = unbuiltAdapter(
  'SPOTIFY_ACCOUNT',
  'spotify.oauth_account',
);
export const createSpotifyActivityAdapter = unbuiltAdapter('SPOTIFY_ACTIVITY');
export const createSpotifySettingsAdapter = unbuiltAdapter('SPOTIFY_SETTINGS', 'spotify.settings');
