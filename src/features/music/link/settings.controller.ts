/*
 * Reads a person's Spotify link and sharing settings, and changes them through commands that run
 * one at a time. Everything passes through run, which guards against overlap, turns failures into
 * phases and publishes the snapshot. Commands carry the revisions of the last successful read, so
 * a change made elsewhere can be refused. The journal keeps a note of an authorisation across the
 * trip to Spotify, and the next read reconciles it.
 */
import { assertWhile } from '#core/data/currency.ts';
import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { SpotifyOAuthReceipt, SpotifySettings } from '../adapter/linkReplies.records.ts';
import type { SpotifyOAuthService, SpotifySettingsService } from '../adapter/services.adapter.ts';
import { spotifyContracts } from '../adapter/spotifyValues.records.ts';
import type { SpotifyOAuthScope, SpotifyReturn } from '../return/return.records.ts';
import type { SpotifyReturnJournal } from '../return/returnJournal.controller.ts';
import type { openSpotifyAuthorization } from './openAuthorization.adapter.ts';

export interface LinkSources {
  oauthService: SpotifyOAuthService;
  settingsService: SpotifySettingsService;
  journal: SpotifyReturnJournal;
  spotifyReturn: SpotifyReturn | null;
}

interface ControllerOptions extends LinkSources {
  acting: Acting;
  isCurrent(): boolean;
  navigate: typeof openSpotifyAuthorization;
}

interface ReadySettings {
  phase: 'ready';
  oauth: SpotifyOAuthReceipt;
  settings: SpotifySettings;
  /** How the authorisation ended from which the person has just come back. */
  result: SpotifyReturn['result'];
}
/** Commands build on what was read: after a failure there is none until the next read. */
type Outcome = ReadySettings | { phase: 'error' | 'conflict' };
export interface SettingsState {
  busy: 'loading' | 'saving' | null;
  /** It stays while the next read or command runs. */
  last: Outcome | null;
}

/** A return is told once, however often the panel is opened. */
const consumed = new WeakSet<SpotifyReturn>();

export function createSpotifySettingsController(options: ControllerOptions) {
  const { oauthService, settingsService, journal, spotifyReturn, acting } = options;
  const snapshot = createSnapshot<SettingsState>({ busy: 'loading', last: null });
  const scope: SpotifyOAuthScope = {
    provider: 'supabase',
    service_contract: spotifyContracts.account,
    account_id: acting.expected_account_id,
    context_type: acting.context_type,
    context_id: acting.context_id,
  };
  let isAlive = true;
  // Kept apart from the snapshot's busy, which starts as loading before anything runs and would
  // block the first read.
  let isBusy = false;
  let mustReload = false;
  // Despite its name it ends the wait for the in-app browser to close; on the web it stays
  // undefined.
  let closeBrowser: (() => void) | undefined;
  const isCurrent = () => isAlive && options.isCurrent();
  const assertCurrent = assertWhile(isCurrent, 'SPOTIFY_AUTHORITY_CHANGED');

  async function run(busy: 'loading' | 'saving', work: () => Promise<ReadySettings>) {
    // Work that comes too early is dropped, not queued. Just refresh leaves a mark that leads to a
    // later read.
    if (isBusy || !isCurrent()) return false;
    isBusy = true;
    snapshot.patch({ busy });
    // A 409 counts as a conflict for a command; during a read it is an ordinary error.
    const last = await work().catch((error: unknown): Outcome => {
      return { phase: busy === 'saving' && errorStatus(error) === 409 ? 'conflict' : 'error' };
    });
    // Has to be cleared before the reload below, which run would otherwise refuse.
    isBusy = false;
    if (!isAlive) return false;
    // What ends behind a hidden page says nothing: it is read again on return.
    snapshot.patch(isCurrent() ? { busy: null, last } : { busy: null });
    if (mustReload) void reload();
    return last.phase === 'ready';
  }

  function resultOf(oauth: SpotifyOAuthReceipt): ReadySettings['result'] {
    const returned = spotifyReturn && !consumed.has(spotifyReturn) ? spotifyReturn : null;
    // Marked before it is matched, so a return that fits nothing is not tried again either.
    if (returned) consumed.add(returned);
    if (oauthService.reconcileAuthorizationReturn(returned, oauth, scope, journal)) {
      return returned ? returned.result : 'success';
    }
    const noted = journal.read();
    // The note expires with its attempt, so none is left to match such a return.
    if (!noted) return returned?.result === 'expired' ? 'expired' : null;
    // A note is kept while its authorisation may still finish. If it says connection_version 4 and
    // the status now says 5, it can't match any more and is cleared.
    const belongs =
      noted.account_id === scope.account_id &&
      noted.context_id === scope.context_id &&
      noted.session_version === oauth.session_version &&
      noted.ownership_version === oauth.ownership_version &&
      noted.connection_version === oauth.connection?.connection_version;
    if (!belongs) journal.clear();
    return null;
  }

  const reload = () =>
    run('loading', async () => {
      // Cleared when the read starts, not when it is asked for: a refused read keeps the mark, and
      // a refresh during this one causes another.
      mustReload = false;
      const [oauth, { settings }] = await Promise.all([
        oauthService.getStatus(acting),
        settingsService.getSettings(acting),
      ]);
      // Must precede resultOf, which uses up the return and may clear the journal.
      assertCurrent();
      // The two replies are read in parallel, so ownership may change between them. Versions 3 and
      // 4 end in an error instead of a mixed state.
      if (oauth.ownership_version !== settings.ownership_version) throw createBackendError();
      return { phase: 'ready', oauth, settings, result: resultOf(oauth) };
    });

  /** Now, or after what is running. */
  function refresh(): void {
    mustReload = true;
    void reload();
  }

  async function openAuthorization({ oauth: authorization, ...status }: SpotifyOAuthReceipt) {
    // The note comes before the navigation, because on the web the page is left. If it can't be
    // stored, nothing is opened.
    if (!journal.store({ ...status, oauth: authorization }, scope)) throw createBackendError();
    closeBrowser = await options.navigate(authorization!.auth_url, {
      isCurrent,
      onFinished: refresh,
    });
    // A dispose during the opening found no function to call yet, so the wait is ended here.
    if (!isAlive) closeBrowser?.();
    return status;
  }

  async function changeLink(
    operation: 'beginAuthorization' | 'cancelAuthorization' | 'disconnect',
  ) {
    const { last: read } = snapshot.getSnapshot();
    const link = read?.phase === 'ready' && read.oauth.connection;
    // Without a successful read or a link there are no revisions to send, and without an attempt
    // nothing to cancel.
    if (!link || (operation === 'cancelAuthorization' && !link.pending_attempt)) return false;
    const command = {
      ...acting,
      expected_revision: link.revision,
      expected_connection_version: link.connection_version,
      expected_ownership_version: read.oauth.ownership_version,
      ...(operation === 'beginAuthorization' && { return_mode: 'web' }),
      ...(operation === 'cancelAuthorization' && { attempt_id: link.pending_attempt?.id }),
    };
    return run('saving', async () => {
      // Otherwise the closing of an earlier browser could still trigger a refresh.
      closeBrowser?.();
      const answer = await withWriteTimeout(() => oauthService[operation](command));
      assertCurrent();
      const { status, authorized_at } = answer.connection!;
      // Beginning or cancelling an authorisation must leave the existing link as it was;
      // disconnecting alone may change it.
      const isLinkKept = status === link.status && authorized_at === link.authorized_at;
      const isSameSession = answer.session_version === read.oauth.session_version;
      if (!isSameSession || (operation !== 'disconnect' && !isLinkKept)) throw createBackendError();
      // Drops the old note first, since openAuthorization may store a new one next.
      journal.clear();
      const oauth = answer.oauth ? await openAuthorization(answer) : answer;
      return { ...read, oauth, result: null };
    });
  }

  return Object.freeze({
    subscribe: snapshot.subscribe,
    getSnapshot: snapshot.getSnapshot,
    reload,
    refresh,
    followRights: refresh,
    begin: () => changeLink('beginAuthorization'),
    cancel: () => changeLink('cancelAuthorization'),
    disconnect: () => changeLink('disconnect'),
    async setVisibility(public_enabled: boolean): Promise<boolean> {
      const { last: read } = snapshot.getSnapshot();
      if (read?.phase !== 'ready' || !read.settings.can_manage_presentation) return false;
      const command = {
        ...acting,
        public_enabled,
        expected_revision: read.settings.revision,
        expected_ownership_version: read.settings.ownership_version,
      };
      return run('saving', async () => {
        const { settings } = await settingsService.setVisibility(command);
        // Replaces the settings and keeps the link from the earlier read; the message about a
        // return disappears.
        return { ...read, settings, result: null };
      });
    },
    dispose(): void {
      // A request already sent is not aborted, but run publishes nothing from it.
      isAlive = false;
      closeBrowser?.();
    },
  });
}

export type SpotifySettingsController = ReturnType<typeof createSpotifySettingsController>;
