/*
 * Wraps the music adapters in services that also tell listeners when something about a person's
 * music has changed. The authorization service compares a noted attempt with the link's present
 * status and announces a new link. The activity service passes calls on to its adapter and turns
 * their outcome into events. Events carry the account and the context, so that `concerns` can tell
 * whether one is about the person now acting.
 */
import type { CallGuard } from '#backend/call.records.ts';
import { createListeners } from '#core/data/listeners.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isSameContext, type ProfileTarget } from '#core/routing/paths.ts';
import type {
  SpotifyOAuthReturnRecord,
  SpotifyOAuthScope,
  SpotifyReturn,
} from '../return/return.records.ts';
import type { SpotifyOAuthReceipt, SpotifySettingsReceipt } from './linkReplies.records.ts';
import type { SpotifyActivityAdapter } from './spotify.adapter.ts';

/** Whom an event is about. */
interface Subject extends ProfileTarget {
  accountId: string;
}
export type SpotifyAuthorizationGrant = Readonly<Subject & { attempt_id: string }>;
/** With a `domain` the shown tracks are read again in place; without one they go at once. */
export type SpotifyActivityChange = Readonly<Subject & { domain?: 'spotify_activity_refresh' }>;

export const concerns = (event: Subject, acting: Acting) =>
  event.accountId === acting.expected_account_id && isSameContext(event, acting);

type Operation<Receipt> = (command: Acting) => Promise<Receipt>;
type LinkOperations = Record<
  'getStatus' | 'beginAuthorization' | 'cancelAuthorization' | 'disconnect',
  Operation<SpotifyOAuthReceipt>
>;
export type SpotifySettingsService = Record<
  'getSettings' | 'setVisibility',
  Operation<SpotifySettingsReceipt>
>;

interface Journal {
  read(): SpotifyOAuthReturnRecord | null;
  match(returned: unknown, receipt: unknown, scope: unknown): boolean;
  matchCompletedNative(receipt: unknown, scope: unknown): boolean;
}

export function createSpotifyOAuthService(operations: LinkOperations) {
  const grants = createListeners<SpotifyAuthorizationGrant>('music authorization');
  return Object.freeze({
    ...operations,
    subscribeAuthorizationEstablished: grants.subscribe,
    /** Whether the noted attempt has ended as the return says. A new link is announced, once. */
    reconcileAuthorizationReturn(
      returned: SpotifyReturn | null,
      status: SpotifyOAuthReceipt,
      scope: SpotifyOAuthScope,
      journal: Journal,
    ): boolean {
      // Without a noted attempt there is nothing to compare, so the journal is not asked to match.
      const noted = journal.read();
      if (!noted) return false;
      const isMatched = returned
        ? journal.match(returned, status, scope)
        : journal.matchCompletedNative(status, scope);
      const { authorized_at_before: before, attempt_id } = noted;
      const link = status.connection;
      // A link counts as new if none was authorized before, or if its time is later than the noted
      // one. With 10:00 noted, a link from 10:05 is new and one still showing 10:00 is not. A
      // connected link has its time by the rule for connections.
      const isNewLink =
        link?.status === 'connected' &&
        (before === null || Date.parse(link.authorized_at!) > Date.parse(before ?? ''));
      // A return with another result can still match its attempt. The method then answers true but
      // announces nothing.
      if (isMatched && isNewLink && (!returned || returned.result === 'success')) {
        const { account_id: accountId, context_type, context_id } = scope;
        grants.tell({ accountId, context_type, context_id, attempt_id });
      }
      return isMatched;
    },
  });
}
export type SpotifyOAuthService = ReturnType<typeof createSpotifyOAuthService>;

const subjectOf = ({ expected_account_id, context_type, context_id }: Acting) => ({
  accountId: expected_account_id,
  context_type,
  context_id,
});

export function createSpotifyActivityService(adapter: SpotifyActivityAdapter) {
  const changes = createListeners<SpotifyActivityChange>('music activity');
  const access = createListeners<SpotifyActivityChange>('music access');
  return Object.freeze({
    subscribe: changes.subscribe,
    subscribeAccess: access.subscribe,
    getAuthorActivity: adapter.getAuthorActivity,
    // Reading the owner's playback may share a track on the way, so listeners hear of it. An
    // unavailable share makes shown tracks go at once, a published one has them read again in
    // place, and a reply without a share tells nothing. If the call fails, no event is sent.
    async getOwnerPlayback(command: Acting, guard?: CallGuard) {
      const playback = await adapter.getOwnerPlayback(command, guard);
      const shared = playback.shared_activity?.status;
      if (shared === 'unavailable') changes.tell(subjectOf(command));
      if (shared === 'published') {
        changes.tell({ ...subjectOf(command), domain: 'spotify_activity_refresh' });
      }
      return playback;
    },
    async publishCurrentActivity(command: Acting, guard?: CallGuard) {
      try {
        // The `await` matters: without it `finally` would run while the call was still under way,
        // and listeners would be told too early.
        return await adapter.publishCurrentActivity(command, guard);
      } finally {
        // The track may be shared even when the answer never came.
        changes.tell(subjectOf(command));
      }
    },
    /** The link or the consent may have changed. */
    invalidate(command: Acting) {
      changes.tell(subjectOf(command));
      // Listeners to `access` are told from here alone; reading and publishing reach `changes`
      // only.
      access.tell(subjectOf(command));
    },
  });
}
export type SpotifyActivityService = ReturnType<typeof createSpotifyActivityService>;
