/*
 * Pairs each Spotify request with the validator that reads its reply, and builds the operations
 * for a given client. The request rules decide what may be sent, and the validators compare what
 * comes back with the same command. Link, settings and activity have separate adapters, so a
 * caller takes just the part it needs.
 */
import { call } from '#backend/call.records.ts';
import type { CallableClient } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import {
  validateSpotifyAuthorActivityReceipt,
  validateSpotifyOwnerPlayback,
  validateSpotifyPublishReceipt,
} from './activityReplies.records.ts';
import {
  type ConsentCommand,
  type LinkCommand,
  validateSpotifyOAuthReceipt,
  validateSpotifySettingsReceipt,
} from './linkReplies.records.ts';
import {
  manageSpotifyAccount,
  manageSpotifySettings,
  spotifyActivityRequests as requests,
} from './spotifyRequests.records.ts';

export const createSpotifyAccountAdapter = (client: CallableClient) =>
  createOperations(client, {
    manageSpotifyAccount: call<LinkCommand>(manageSpotifyAccount).readsWith(
      validateSpotifyOAuthReceipt,
    ),
  });

export const createSpotifySettingsAdapter = (client: CallableClient) =>
  createOperations(client, {
    manageSpotifySettings: call<ConsentCommand>(manageSpotifySettings).readsWith(
      validateSpotifySettingsReceipt,
    ),
  });

/**
 * The type given to `call` is the command the validator will see. `getAuthorActivity` adds
 * `targets` to it, because its validator matches the returned authors against them.
 */
export const createSpotifyActivityAdapter = (client: CallableClient) =>
  createOperations(client, {
    getOwnerPlayback: call<Acting>(requests.getOwnerPlayback).readsWith(
      validateSpotifyOwnerPlayback,
    ),
    publishCurrentActivity: call<Acting>(requests.publishCurrentActivity).readsWith(
      validateSpotifyPublishReceipt,
    ),
    getAuthorActivity: call<Acting & { targets: readonly ProfileTarget[] }>(
      requests.getAuthorActivity,
    ).readsWith(validateSpotifyAuthorActivityReceipt),
  });

export type SpotifyActivityAdapter = ReturnType<typeof createSpotifyActivityAdapter>;
