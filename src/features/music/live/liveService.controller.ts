/*
 * Reads what one identity is playing, again and again, and publishes the result as a snapshot. One
 * activation holds all state of the identity followed: a read checks the link and the settings,
 * then fetches the playback, and its end sets one timer for the next read and one for the expiry
 * of the state. Whatever interrupts a read raises the epoch, so that its late result is dropped. A
 * service must hold the seat of its activity service to activate, and gives it back on
 * deactivation.
 */
import { isRefusedRead } from '#core/data/refusals.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { isPageSeen } from '#core/page/windowEvents.ts';
import { activityLifeMs } from '../adapter/activityReplies.records.ts';
import type { SpotifyOAuthReceipt } from '../adapter/linkReplies.records.ts';
import {
  concerns,
  type SpotifyActivityService,
  type SpotifyOAuthService,
  type SpotifySettingsService,
} from '../adapter/services.adapter.ts';
import {
  estimateSpotifyPosition,
  idleLiveSnapshot,
  liveStateOf,
  type RecoveryPhase,
  spotifyLiveRenewalMs,
  type SpotifyLiveState,
  spotifyLiveUnavailable,
  spotifyUnavailableRenewalMs,
} from './live.records.ts';
import { liveSeatOf } from './liveSeat.controller.ts';

interface LiveSources {
  oauthService: Pick<SpotifyOAuthService, 'getStatus'>;
  settingsService: Pick<SpotifySettingsService, 'getSettings'>;
  activityService: Pick<SpotifyActivityService, 'getOwnerPlayback' | 'subscribeAccess'>;
}

interface Activation {
  identity: Acting;
  actingKey: string;
  /** A read that began under an older one no longer counts. */
  epoch: number;
  suspended?: boolean;
  /**
   * Says whether the last finished read brought a state. An interruption clears it, while `last`
   * may stay.
   */
  confirmed?: boolean;
  reauthorization?: boolean;
  /** Stays while it is read again, so that the card does not change to and fro. */
  unlinked?: boolean;
  /** As it was first read: another session or owner is not this activation's. */
  accepted?: SpotifyOAuthReceipt;
  /** Two clocks, since one can be set back and the other stops while the device sleeps. */
  last?: { state: SpotifyLiveState; deadline: number; wallDeadline: number };
  /**
   * The read that runs. Callers of `realign` join it, and while it is set the published phase is
   * 'checking'.
   */
  flight?: Promise<boolean>;
  renewal?: ReturnType<typeof setTimeout>;
  expiry?: ReturnType<typeof setTimeout>;
}

/**
 * The clock with less left decides: 40 s on one and 5 s on the other leave 5 s. The result is
 * negative once a deadline has passed, and 0 without a state.
 */
const timeLeft = ({ last }: Activation) =>
  last ? Math.min(last.deadline - performance.now(), last.wallDeadline - Date.now()) : 0;

/** Follows what one worker listens to, for as long as the page is seen. */
export function createSpotifyLiveService(sources: LiveSources) {
  const { oauthService, settingsService, activityService } = sources;
  const seat = liveSeatOf(activityService);
  const snapshot = createSnapshot(idleLiveSnapshot);
  let current: Activation | null = null;

  function publish(): void {
    if (!current) return snapshot.publish(idleLiveSnapshot);
    const { actingKey, suspended, flight, reauthorization } = current;
    // The time left is asked at each publication, so the expiry timer only has to publish for an
    // old state to vanish.
    const presentation = timeLeft(current) > 0 ? current.last!.state : null;
    const isConfirmed = presentation !== null && current.confirmed === true;
    let phase: RecoveryPhase = isConfirmed ? 'ready' : 'unavailable';
    if (reauthorization && !suspended) phase = 'reauthorization_required';
    snapshot.publish({
      actingKey,
      presentation,
      isConfirmed,
      phase: flight ? 'checking' : phase,
      isUnlinked: current.unlinked === true,
    });
  }

  // Makes the running read worthless and lets a new one start at once, since `flight` no longer
  // holds it. The expiry timer is left alone: a state that is kept must still run out.
  function interrupt(activation: Activation): void {
    clearTimeout(activation.renewal);
    activation.epoch += 1;
    activation.flight = undefined;
    activation.confirmed = false;
  }

  function forget(activation: Activation): void {
    clearTimeout(activation.expiry);
    activation.last = undefined;
  }

  /** The link, while its music may be read; null when it may not. */
  async function authorize(activation: Activation, assertCurrent: () => void) {
    const [status, { settings }] = await Promise.all([
      oauthService.getStatus(activation.identity),
      settingsService.getSettings(activation.identity),
    ]);
    // Both answers are in, but the activation may have been interrupted meanwhile; nothing may be
    // written to it before this check.
    assertCurrent();
    const { connection: link, ownership_version, session_version } = status;
    activation.unlinked = link?.status === 'disconnected';
    if (!link || !settings.can_manage_presentation) return null;
    // The two replies were asked for separately and count together only when they name the same
    // ownership version.
    if (settings.ownership_version !== ownership_version) return null;
    activation.reauthorization = link.status === 'reauthorization_required';
    const until = Date.parse(link.reauthorize_after ?? '');
    if (link.status !== 'connected' || until <= Date.now()) return null;
    // An authorisation that is under way ends by itself.
    if (link.pending_attempt) throw spotifyLiveUnavailable();

    // The link may have been renewed meanwhile, here or on another device: it is the person's own.
    activation.accepted ??= status;
    // Only session and ownership are held to the first receipt. A changed connection version
    // passes here and goes into `versions`, to be compared with the playback.
    if (activation.accepted.session_version !== session_version) return null;
    if (activation.accepted.ownership_version !== ownership_version) return null;
    return {
      until,
      versions: [ownership_version, session_version, link.connection_version].join(),
    };
  }

  // Returning undefined means that the music may not be read, and no further read is planned. A
  // throw leads to another try later, unless the error is a refusal.
  async function observe(activation: Activation, assertCurrent: () => void) {
    const link = await authorize(activation, assertCurrent);
    if (!link) return undefined;
    // Both deadlines are taken before the request, so the time it needs counts against the life of
    // the state. The wall clock one also ends when the link has to be authorised again.
    const deadline = performance.now() + activityLifeMs;
    const wallDeadline = Math.min(link.until, Date.now() + activityLifeMs);
    const playback = await activityService.getOwnerPlayback(activation.identity, { assertCurrent });
    const { ownership_version, session_version, connection_version } = playback;
    // The link may change between the two requests; a playback read under other versions than the
    // checked ones is not used.
    const isSameLink =
      [ownership_version, session_version, connection_version].join() === link.versions;
    if (!isSameLink || performance.now() >= deadline) throw spotifyLiveUnavailable();
    return { state: liveStateOf(playback, Date.now()), deadline, wallDeadline };
  }

  async function fly(activation: Activation): Promise<boolean> {
    const { epoch } = activation;
    // Passed down to each step of the read, so that it stops at the next check after an
    // interruption or once the page is out of sight.
    const assertCurrent = () => {
      if (activation.epoch !== epoch || !isPageSeen()) throw spotifyLiveUnavailable(true);
    };
    let last: Activation['last'];
    let isPassing = false;
    try {
      last = await seat.read(assertCurrent, () => observe(activation, assertCurrent));
    } catch (error) {
      isPassing = !isRefusedRead(error);
    }
    // The read was interrupted, and a newer one may already own these fields and timers, so this
    // one must touch nothing.
    if (activation.epoch !== epoch) return false;

    forget(activation);
    // `flight` has to be cleared before the publication below, or the phase would stay 'checking'
    // after the read.
    Object.assign(activation, { last, confirmed: Boolean(last), flight: undefined });
    // A timer that fires a moment early would still find time left.
    if (last) activation.expiry = setTimeout(publish, timeLeft(activation) + 1);
    if (last || isPassing) {
      // A paused track still gets the short pause; no track, or a read that failed in passing,
      // gets the longer one.
      const pause = last?.state.track ? spotifyLiveRenewalMs : spotifyUnavailableRenewalMs;
      activation.renewal = setTimeout(realign, pause);
    }
    publish();
    return Boolean(last);
  }

  /** Reads now, or joins the read that runs. Never rejects. */
  async function realign(): Promise<boolean> {
    const activation = current;
    if (!activation || activation.suspended) return false;
    if (!activation.flight) {
      // A read by hand takes the place of the planned one; otherwise the old timer would cause an
      // additional read.
      clearTimeout(activation.renewal);
      activation.reauthorization = false;
      activation.flight = fly(activation);
      publish();
    }
    return activation.flight;
  }

  function retire(): void {
    if (!current) return;
    interrupt(current);
    forget(current);
  }

  function reconcileAccess(): Promise<boolean> {
    // Unlike a suspension this drops the last state too, and publishes before the new read, so
    // nothing read under the old access stays visible. The accepted receipt stays, so another
    // session is still refused.
    retire();
    publish();
    return realign();
  }

  activityService.subscribeAccess((change) => {
    if (current && concerns(change, current.identity)) void reconcileAccess();
  });

  return Object.freeze({
    subscribeLive: snapshot.subscribe,
    getSnapshot: snapshot.getSnapshot,
    estimatePosition: estimateSpotifyPosition,
    realign,
    reconcileAccess,
    async activate(identity: Acting, actingKey: string): Promise<boolean> {
      // Comes first, because it throws while another service holds the seat, and then the present
      // activation is left as it was. The snapshot object stands for this service in the seat.
      seat.take(snapshot);
      retire();
      current = { identity, actingKey, epoch: 0 };
      return realign();
    },
    /** The last state may still be shown, until it expires. */
    suspend(): void {
      if (!current || current.suspended) return;
      current.suspended = true;
      interrupt(current);
      publish();
    },
    async resume(): Promise<boolean> {
      if (!current?.suspended) return false;
      // The activation is the same one, so its accepted receipt still binds the reads that follow.
      current.suspended = false;
      return realign();
    },
    deactivate(): void {
      retire();
      current = null;
      seat.leave(snapshot);
      publish();
    },
  });
}

export type SpotifyLiveService = ReturnType<typeof createSpotifyLiveService>;
