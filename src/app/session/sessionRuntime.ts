/*
 * Assembles the session runtime of a page from a client and its options. One mutable
 * `RuntimeState` is created here and handed to the commands, the view tests and `startLifecycle`,
 * so all of them see the same turn, sign-out and clean-up flags. The object returned is frozen;
 * what changes lives in that state.
 */
import type { SessionClient, SessionStorage } from '#backend/client.records.ts';
import { createContextIdentityFacade } from '#backend/facades/session.ts';
import type { RequestGate } from '#backend/requestGate.ts';
import { codeError } from '#core/data/errors.ts';
import type { NativeApp } from '#core/native/appPlugin.ts';
import { createSessionCommands } from './commands.ts';
import { createContextIdentityAdapter } from './contextAdapter.ts';
import { createFlowRecords } from './flowRecords.ts';
import { startLifecycle } from './lifecycle.ts';
import type { OAuthFlow } from './oauthFlow.ts';
import { createPresentation } from './presentation.ts';
import { type RuntimeState, untilIdle } from './runtimeState.ts';
import type { SessionRuntime } from './session.records.ts';
import { createViewTests } from './viewTests.ts';

interface SessionRuntimeOptions {
  navigateToLogin: () => void;
  flowStorage: SessionStorage;
  flowStorageKey?: string;
  /** Given only inside the phone's app, as is the gate. */
  nativeApp?: NativeApp | null;
  requestGate?: RequestGate | null;
  /**
   * Null means no outside sign-in, and `googleAvailable` is then false.
   */
  oauthFlow?: OAuthFlow | null;
  webOAuthCallback?: string | null;
}

export function createSessionRuntime(
  client: SessionClient,
  {
    navigateToLogin,
    flowStorage,
    flowStorageKey = 'quillorant-email-recovery',
    nativeApp = null,
    requestGate = null,
    oauthFlow = null,
    webOAuthCallback = null,
  }: SessionRuntimeOptions,
): SessionRuntime {
  if (typeof navigateToLogin !== 'function') throw codeError('SUPABASE_LOGIN_HANDLER_REQUIRED');
  // Must stay one object, since its users change it in place. With a native app, `initialize`
  // begins right here and its rejection is swallowed, so waiting for `appStateStopped` cannot
  // fail.
  const runtime: RuntimeState = {
    client,
    oauthFlow,
    requestGate,
    nativeApp,
    records: createFlowRecords(flowStorage, flowStorageKey),
    presentation: createPresentation(),
    lifecycle: null,
    turn: Promise.resolve(),
    commandRunning: false,
    signOut: null,
    cleanUpRequired: false,
    leavingAccountId: null,
    webCallback: webOAuthCallback,
    retainedView: null,
    appStateStopped: nativeApp
      ? client.auth.initialize().catch(() => undefined)
      : Promise.resolve(),
  };
  // The receipts are taken out because they belong to `contextService`; the remaining commands are
  // spread onto the runtime itself.
  const { ownershipReceipts, ...commands } = createSessionCommands(runtime);
  const identity = createContextIdentityFacade(createContextIdentityAdapter(client));

  return Object.freeze<SessionRuntime>({
    kind: 'supabase',
    contextService: Object.freeze({ ...identity, ...ownershipReceipts }),
    requestGate,
    subscribePresentationRetirement: runtime.presentation.subscribe,
    ...createViewTests(runtime),
    navigateToLogin,
    googleAvailable: oauthFlow !== null,
    legacyAccountLinkReady: false,
    legacyAccountReceiptReady: true,
    untilIdle: () => untilIdle(runtime),
    ...commands,
    // Creation starts no lifecycle: the caller does so once it has a listener, and ends it through
    // the handle.
    start: (listener) => startLifecycle(runtime, listener),
  });
}
