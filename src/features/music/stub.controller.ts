/*
 * Offers the one shared unbuiltService under three Spotify factory names.
 */
import { unbuiltService } from '#backend/unbuilt.ts';

export const createSpotifyActivityService = unbuiltService;
export const createSpotifyLiveService = unbuiltService;
export const createSpotifyOAuthService = unbuiltService;
