/*
 * Answers, from the runtime's state at the moment of asking, whether a screen may stay while the
 * session is checked again. `retainOwnerView` fills the one shared slot, `runtime.retainedView`,
 * and `canRetainOwnerRefresh` and `deferOwnerForegroundRefresh` say yes only for the account and
 * context registered there, so a screen has to register first. All the tests but
 * `canPresentCachedAccount` rest on `readyLifecycle` and refuse while the lifecycle is missing,
 * stopped or in another phase than `ready`.
 */
import type {
  OwnerViewRegistration,
  PresentationIdentity,
  SessionViewBinding,
  SessionViewRuntime,
} from '#core/identity/auth.ts';
import { isBusy, type Lifecycle, type RuntimeState } from './runtimeState.ts';

/** Only the phone's app keeps a session's view: there the gate holds back what it would send. */
export function canKeepSessionView(
  runtime: RuntimeState,
  binding: Partial<SessionViewBinding> = {},
): boolean {
  const lifecycle = readyLifecycle(runtime);
  if (!runtime.nativeApp || !runtime.requestGate || !lifecycle?.continuity) return false;
  const { account, generation, sessionAccountId } = lifecycle;
  // A field left out takes the lifecycle's own value, so its comparison below passes by itself: `{
  // accountId }` alone tests the account and leaves the generation open.
  const { accountId = account?.id, authGeneration = generation } = binding;
  return (
    !isBusy(runtime) &&
    account?.account_erasure_pending !== true &&
    account?.id === sessionAccountId &&
    account?.id === accountId &&
    generation === authGeneration
  );
}

/** The tests by which screens ask whether they may stay while the session is checked again. */
export function createViewTests(
  runtime: RuntimeState,
): Pick<
  SessionViewRuntime,
  | 'canPresentCachedAccount'
  | 'canKeepSessionView'
  | 'retainOwnerView'
  | 'canRetainOwnerRefresh'
  | 'deferOwnerForegroundRefresh'
> {
  function retainedView(accountId: string, contextId: string): OwnerViewRegistration | null {
    const view = runtime.retainedView;
    return view?.accountId === accountId && view.contextId === contextId ? view : null;
  }

  return {
    canPresentCachedAccount(identity: PresentationIdentity | null) {
      const { lifecycle, presentation } = runtime;
      // The identity must be the very object that `presentation` holds now, as an equal copy
      // fails. The phase is not asked, so the answer can be yes before the lifecycle is `ready`.
      return (
        identity !== null &&
        identity === presentation.current() &&
        identity.expiresAt > Date.now() &&
        lifecycle !== null &&
        !lifecycle.stopped &&
        !lifecycle.recoveryAccountId &&
        !lifecycle.oauthPending &&
        lifecycle.account?.account_erasure_pending !== true &&
        !isBusy(runtime)
      );
    },
    canKeepSessionView: (binding) => canKeepSessionView(runtime, binding),
    retainOwnerView(registration) {
      const lifecycle = readyLifecycle(runtime);
      const mayStay = runtime.nativeApp
        ? runtime.requestGate !== null
        : registration.allowRouteParking === true;
      if (
        !mayStay ||
        lifecycle?.account?.id !== registration.accountId ||
        lifecycle.generation !== registration.authGeneration ||
        registration.contextType !== 'worker' ||
        registration.role !== 'owner' ||
        typeof registration.contextId !== 'string'
      ) {
        // A refusal still hands back a function, so the caller can release without asking whether
        // it was registered.
        return () => undefined;
      }
      // The copy is an object of this registration alone: a late release of an older one finds
      // another object in the slot and leaves it there.
      const view = { ...registration };
      runtime.retainedView = view;
      return () => {
        if (runtime.retainedView === view) runtime.retainedView = null;
      };
    },
    canRetainOwnerRefresh({ accountId, contextId, forRouteParking = false }) {
      const view = retainedView(accountId, contextId);
      const mayStay = forRouteParking
        ? view?.allowRouteParking !== false
        : runtime.nativeApp !== null && runtime.requestGate !== null;
      return (
        view !== null &&
        mayStay &&
        readyLifecycle(runtime) !== null &&
        runtime.signOut === null &&
        view.canRetain() === true
      );
    },
    deferOwnerForegroundRefresh({ accountId, contextId, reason = 'foreground' }) {
      return (
        reason === 'foreground' &&
        retainedView(accountId, contextId) !== null &&
        canKeepSessionView(runtime, { accountId })
      );
    },
  };
}

function readyLifecycle({ lifecycle }: RuntimeState): Lifecycle | null {
  return lifecycle && !lifecycle.stopped && lifecycle.phase === 'ready' ? lifecycle : null;
}
