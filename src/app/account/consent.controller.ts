/*
 * Runs one consent request from reading it to sending the person back to the application that
 * asked. State is published as snapshots, and each service reply is checked for shape and for the
 * id it concerns before it counts. Three nested conditions decide what may happen: the controller
 * is live, the page is usable, and nothing is being sent or left undecided. A choice is held until
 * it is accepted or refused for good, so a retry repeats it and cannot change it.
 * `setInteractive(true)` has to come first, since nothing loads before it.
 */
import type { ConsentDecision, OAuthConsentService } from '#backend/oauthConsent.adapter.ts';
import { assertWhile, createLatest, type IsCurrent } from '#core/data/currency.ts';
import { codeError } from '#core/data/errors.ts';
import { checkReply, having, oneOf, text } from '#core/data/exact.ts';
import { isRefusedWrite } from '#core/data/refusals.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import { createSnapshot } from '#core/data/snapshot.ts';
import {
  consentGrants,
  consentRequest,
  isConsentCallback,
  type OAuthConsentRequest,
  type OAuthGrant,
} from './consent.ts';

export interface OAuthConsentSnapshot {
  /**
   * `uncertain` means that a choice was sent and its outcome is unknown, so it may be sent again;
   * `expired` means that it was refused for good.
   */
  phase: 'idle' | 'loading' | 'ready' | 'sending' | 'done' | 'error' | 'expired' | 'uncertain';
  request: OAuthConsentRequest | null;
  /** Null until the person asks for them. */
  grants: OAuthGrant[] | null;
  /** Nobody can be sure that the person sees the page. */
  paused: boolean;
  /**
   * Set when listing or revoking fails, and taken back when the next revocation starts.
   */
  grantError: boolean;
  revoking: string | null;
}

interface ConsentOptions {
  service: OAuthConsentService;
  accountId: string;
  authorizationId: string;
  /**
   * Ends the controller's work for good as soon as it is false, whereas `canInteract` may come and
   * go.
   */
  isCurrent: IsCurrent;
  canInteract: IsCurrent;
  navigate(address: string): void;
}

/**
 * One request of another application. A decision is sent until its answer is known, always the same;
 * whatever arrives after the page was left is dropped, and the request is read again on return.
 */
export function createOAuthConsentController(options: ConsentOptions) {
  const { service, accountId, authorizationId, isCurrent, canInteract, navigate } = options;
  const expectedAccountId = accountId;
  const state = createSnapshot<OAuthConsentSnapshot>({
    phase: 'idle',
    request: null,
    grants: null,
    paused: false,
    grantError: false,
    revoking: null,
  });
  let disposed = false;
  let interactive = false;
  // Shared by decisions and revocations, so the two never run at the same time.
  let sending = false;
  // Outlives a failed call on purpose: while it is set, `isFree` is false and no other choice,
  // reload or revocation can start.
  let decision: ConsentDecision | null = null;

  const isLive = () => !disposed && isCurrent();
  const isUsable = () => isLive() && interactive && canInteract();
  const isFree = () => isUsable() && !sending && !decision;
  const assertCurrent = assertWhile(isUsable, 'OAUTH_LIFETIME_RETIRED');
  const visits = createLatest(isUsable);
  let isThisVisit = visits.begin();
  // Asks only for `isLive`, since the pause itself has to be published when the page is no longer
  // usable.
  const publish = (change: Partial<OAuthConsentSnapshot>) => {
    if (isLive()) state.patch(change);
  };

  async function load() {
    if (!isFree()) return;
    // Keeps the check of the visit in which the call began; `isThisVisit` may be replaced while
    // the answer is awaited.
    const isWanted = isThisVisit;
    publish({ phase: 'loading' });
    try {
      const command = { authorizationId, expectedAccountId };
      const answer = unwrapDataOrEmpty(await service.getRequest(command, { assertCurrent }));
      const { request } = checkReply(
        having({ ok: oneOf(true), request: consentRequest }),
        answer,
        'INVALID_REQUEST',
      );
      if (request.authorizationId !== authorizationId) throw codeError('INVALID_REQUEST');
      if (isWanted()) publish({ phase: 'ready', request });
    } catch {
      if (isWanted()) publish({ phase: 'error', request: null });
    }
  }

  async function send() {
    const { request } = state.getSnapshot();
    // Also the entry for `retry`, which does nothing unless a choice is waiting.
    if (!isUsable() || !decision || !request || sending) return;
    const sent = decision;
    const isWanted = isThisVisit;
    sending = true;
    publish({ phase: 'sending' });
    try {
      const reply = unwrapDataOrEmpty(await service.decide(sent, { assertCurrent }));
      // The choice stays set, so on return it can be sent again. The `finally` block still frees
      // `sending`.
      if (!isWanted()) return;
      const acknowledgement = having({
        ok: oneOf(true),
        authorizationId: oneOf(authorizationId),
        decision: oneOf(sent.decision),
        redirectUrl: text(1),
      });
      if (!acknowledgement(reply)) throw codeError('INVALID_ACK');
      // The address is compared with the request and the choice before anybody is sent there.
      if (!isConsentCallback(reply.redirectUrl, request, sent.decision)) {
        throw codeError('INVALID_CALLBACK');
      }
      decision = null;
      publish({ phase: 'done', request: null, grants: null });
      navigate(reply.redirectUrl);
    } catch (error) {
      if (!isWanted()) return;
      // A refused write has surely not taken effect, so the choice is dropped. After any other
      // error it may have, and the same choice is kept for `retry`.
      const isFinal = isRefusedWrite(error);
      if (isFinal) decision = null;
      publish(isFinal ? { phase: 'expired', request: null } : { phase: 'uncertain' });
    } finally {
      sending = false;
    }
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    load,
    retry: send,

    async decide(choice: ConsentDecision['decision']) {
      const { phase, request } = state.getSnapshot();
      if (!isFree() || phase !== 'ready' || !request) return;
      const { requestFingerprint } = request;
      // The fingerprint ties the choice to the request as it was shown.
      decision = { authorizationId, expectedAccountId, decision: choice, requestFingerprint };
      await send();
    },

    async listGrants() {
      if (!isFree()) return;
      const isWanted = isThisVisit;
      try {
        const options = { assertCurrent };
        const answer = unwrapDataOrEmpty(await service.listGrants({ expectedAccountId }, options));
        const found = having({ ok: oneOf(true), grants: consentGrants });
        const { grants } = checkReply(found, answer, 'INVALID_GRANTS');
        if (isWanted()) publish({ grants });
      } catch {
        if (isWanted()) publish({ grantError: true });
      }
    },

    async revoke(clientId: string) {
      if (!isFree()) return;
      // Blocks decisions, reloads and a second revocation until this one is answered.
      sending = true;
      publish({ revoking: clientId, grantError: false });
      try {
        const command = { expectedAccountId, clientId };
        const reply = unwrapDataOrEmpty(await service.revokeGrant(command, { assertCurrent }));
        const { grants } = state.getSnapshot();
        // The row is removed only when the reply names the same client. `grants!` relies on the
        // list having been loaded before.
        if (isUsable() && reply.ok === true && reply.revokedClientId === clientId) {
          publish({ grants: grants!.filter(({ client }) => client.id !== clientId) });
        }
      } catch {
        if (isUsable()) publish({ grantError: true });
      } finally {
        sending = false;
        publish({ revoking: null });
      }
    },

    /** The page was left or is back in front of the person. */
    setInteractive(next: boolean) {
      if (!isLive() || next === interactive) return;
      interactive = next;
      // A new visit on leaving as well as on return, so a call that began before a short absence
      // is not taken for a current one.
      isThisVisit = visits.begin();
      publish({ paused: !next, ...(decision && { phase: 'uncertain' }) });
      // Does nothing on leaving or while a choice is undecided; otherwise the request is read
      // afresh.
      void load();
    },

    dispose() {
      // Set before the state is cleared, so a late answer cannot fill it again.
      disposed = true;
      state.clear();
    },
  });
}

export type OAuthConsentController = ReturnType<typeof createOAuthConsentController>;
