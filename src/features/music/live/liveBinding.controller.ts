/*
 * Turns identity proofs into calls on the live service: activate, suspend, resume or deactivate.
 * The one binding held here is the state that proofs and authorisation grants both change. A proof
 * is first tested for ending the binding and only then for eligibility, so a new generation under
 * the same key starts afresh instead of going on.
 */
import { type Acting, actingOf } from '#core/identity/actingScope.ts';
import { concerns, type SpotifyOAuthService } from '../adapter/services.adapter.ts';
import {
  isSpotifyLiveEligible,
  isWorkerOwner,
  spotifyActingKey,
  type SpotifyLiveProof,
} from './live.records.ts';
import type { SpotifyLiveService } from './liveService.controller.ts';

interface Binding {
  key: string;
  generation: number;
  identity: Acting;
  paused?: boolean;
  /** A new authorisation came while it was paused. */
  hasGrant?: boolean;
}

/** Tells the live service whose music to follow, and when to rest. */
export function createSpotifyLiveBinding(
  liveService: SpotifyLiveService,
  oauthService: Pick<SpotifyOAuthService, 'subscribeAuthorizationEstablished'> | null,
) {
  let binding: Binding | null = null;

  function activate(next: Binding): void {
    binding = { ...next, paused: false, hasGrant: false };
    liveService.activate(next.identity, next.key).catch(() => {});
  }

  function release(): void {
    if (binding) liveService.deactivate();
    binding = null;
  }

  // A scope that is not ready ends the binding only when no check is running, and an absent
  // account id ends nothing by itself.
  function hasEnded({ identity, generation }: Binding, proof: SpotifyLiveProof): boolean {
    const { accountId, scope } = proof;
    if (proof.recovery || proof.oauthPending || proof.error || !proof.authenticated) return true;
    if (accountId && accountId !== identity.expected_account_id) return true;
    if (proof.generation !== generation) return true;
    return scope.isReady ? !isWorkerOwner(scope) : !proof.checking;
  }

  const stopGrants = oauthService?.subscribeAuthorizationEstablished((grant) => {
    if (!binding || !concerns(grant, binding.identity)) return;
    // Activating now would start a read during the pause. The grant is kept for the next eligible
    // proof, which then activates in full, with nothing left of the old activation, instead of
    // resuming.
    if (binding.paused) binding.hasGrant = true;
    else activate(binding);
  });

  return Object.freeze({
    /** The same proof again changes nothing. */
    observe(proof: SpotifyLiveProof): void {
      if (binding && hasEnded(binding, proof)) release();
      const key = spotifyActingKey(proof);
      if (!isSpotifyLiveEligible(proof)) {
        if (!binding) return;
        // Not eligible, but not ended either: the binding stays, so that a later proof with the
        // same key can resume.
        binding.paused = true;
        liveService.suspend();
      } else if (binding?.key !== key || binding.hasGrant) {
        const identity = actingOf({ accountId: proof.accountId!, scope: proof.scope });
        activate({ key, generation: proof.generation, identity });
      } else if (binding.paused) {
        binding.paused = false;
        void liveService.resume();
      }
    },
    dispose(): void {
      stopGrants?.();
      release();
    },
  });
}
