/*
 * Builds the one client of the page and the session runtime around it. The settings are read
 * first, then the storage is chosen and, on the phone, tried; the request gate, the client, the
 * outside sign-in flow and the runtime follow, each needing the ones before it. Client, flow and
 * runtime share one storage under different keys, all derived from the project ref, so that
 * sessions of two projects do not mix.
 */
import { readWebOAuthCallback, type WebOAuthReturn } from '#app/boot/returnAddresses.ts';
import type { BackendClient, SessionStorage } from '#backend/client.records.ts';
import { createClient } from '#backend/client.ts';
import { patientFetch } from '#backend/patience.ts';
import { attachRequestGate } from '#backend/gateOfClient.ts';
import type { RequestGate } from '#backend/requestGate.ts';
import type { BuildEnvironment } from '#core/release/buildEnvironment.ts';
import { codeError } from '#core/data/errors.ts';
import { appPlugin, type NativeApp } from '#core/native/appPlugin.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { type SecureStore, secureStore } from '#core/native/secureStore.ts';
import { type BackendConfig, readBackendConfig } from './backendConfig.ts';
import { createOAuthFlow, type OAuthBrowser, type OAuthFlow } from './oauthFlow.ts';
import { createSecureSessionStorage } from './secureStorage.ts';
import type { SessionRuntime } from './session.records.ts';
import { createSessionRuntime } from './sessionRuntime.ts';

export interface BackendSessionOptions {
  navigateToLogin: () => void;
  /**
   * Left out, it falls back to the environment of the build.
   */
  env?: BuildEnvironment;
  isNative?: boolean;
  secureStore?: SecureStore;
  /**
   * Accepted on the web only; on the phone its presence stops the start, so that a session cannot
   * land outside the secure store.
   */
  webStorage?: SessionStorage;
  nativeApp?: NativeApp;
  /**
   * Null and undefined differ: undefined reads the return from the page's address, while null
   * leaves a web page without an outside sign-in.
   */
  webOAuth?: WebOAuthReturn | null;
  oauthBrowser?: OAuthBrowser;
}

interface BackendSession {
  readonly client: BackendClient;
  readonly sessionRuntime: SessionRuntime;
  readonly flowStorage: SessionStorage;
  readonly projectRef: string;
  /** The key of the erasure gateway, or the publishable key when it has none of its own. */
  readonly erasureGatewayKey: string;
}

/** Everything between this page and the backend; called once per page. */
export async function createBackendSession(
  options: BackendSessionOptions,
): Promise<BackendSession> {
  const { navigateToLogin, isNative = isNativePlatform() } = options;
  if (typeof navigateToLogin !== 'function') throw codeError('SUPABASE_LOGIN_HANDLER_REQUIRED');
  const config = readBackendConfig(options.env);
  if (!config) throw codeError('SUPABASE_RUNTIME_NOT_CONFIGURED');
  if (isNative && options.webStorage) throw codeError('SUPABASE_NATIVE_STORAGE_REQUIRED');

  const { projectRef, url, publishableKey } = config;
  // The same key is used for the trial read below and inside the client, so the trial touches the
  // very entry that the client will load.
  const keys = sessionKeys(projectRef);
  const storage = isNative
    ? createSecureSessionStorage({
        projectRef,
        isNative,
        secureStore: options.secureStore ?? secureStore,
      })
    : (options.webStorage ?? localStorage);
  // A secure store that cannot be read must stop the start, not sign the person out later.
  if (isNative) await storage.getItem(keys.session);

  // Only the phone's app needs it, and has all its code at hand.
  const gating = isNative ? await import('#backend/requestGate.ts') : null;
  // On the web the gate is null, and the client is then given no fetch of its own.
  const requestGate = gating?.createRequestGate({ fetch: patientFetch, projectUrl: url }) ?? null;
  const client = createBackendClient(config, {
    platform: isNative ? 'native' : 'web',
    storage,
    requestGate,
  });
  // The default applies to undefined alone. This line must stay above the call of
  // createGoogleFlow, which is hoisted but reads webOAuth and would throw if it ran earlier.
  const { webOAuth = readWebOAuthCallback(location, history) } = options;
  const sessionRuntime = createSessionRuntime(client, {
    navigateToLogin,
    requestGate,
    oauthFlow: createGoogleFlow(),
    webOAuthCallback: isNative ? null : (webOAuth?.callback ?? null),
    flowStorage: storage,
    flowStorageKey: keys.recovery,
    nativeApp: isNative ? (options.nativeApp ?? appPlugin) : null,
  });
  return Object.freeze({
    client,
    sessionRuntime,
    flowStorage: storage,
    projectRef,
    erasureGatewayKey: config.erasureGatewayKey ?? publishableKey,
  });

  // The phone gets a flow in every case. A web page gets one only when it has a return address to
  // give the provider; otherwise the runtime receives null and goes without outside sign-in.
  function createGoogleFlow(): OAuthFlow | null {
    const common = {
      client,
      projectUrl: url,
      storage,
      storageKey: keys.oauthIntent,
      providers: ['google'] as const,
    };
    if (isNative) return createOAuthFlow({ ...common, browser: options.oauthBrowser }, true);
    if (!webOAuth) return null;
    return createOAuthFlow(
      { ...common, callbackUrl: webOAuth.callbackUrl, browser: topWindow },
      false,
    );
  }
}

function createBackendClient(
  config: BackendConfig | null,
  {
    platform = 'web',
    storage,
    requestGate,
  }: {
    platform?: 'web' | 'native';
    storage?: SessionStorage;
    requestGate?: RequestGate | null;
  } = {},
): BackendClient {
  if (!config) throw codeError('SUPABASE_RUNTIME_NOT_CONFIGURED');
  if (platform !== 'web' && platform !== 'native') {
    throw codeError('SUPABASE_RUNTIME_PLATFORM_INVALID');
  }
  // Without a storage the client would choose one by itself, which on the phone must not happen.
  if (platform === 'native' && !storage) throw codeError('SUPABASE_NATIVE_STORAGE_REQUIRED');
  // Tokens are refreshed by the client's own timer on the web only; on the phone that timer stays
  // off. The session is persisted on both.
  const client = createClient({
    url: config.url,
    key: config.publishableKey,
    auth: {
      persistSession: true,
      autoRefreshToken: platform === 'web',
      // A session comes from a sign-in that this device began, never from an address somebody made.
      detectSessionInUrl: false,
      flowType: 'pkce',
      experimental: { appendPkceFlowIdToRedirects: true },
      storageKey: sessionKeys(config.projectRef).session,
      ...(storage && { storage }),
    },
    fetch: requestGate?.fetch,
  });
  // The gate is joined to the client in two ways: its fetch carries the requests, and this ties
  // the gate itself to the client object.
  if (requestGate) attachRequestGate(client, requestGate);
  return client;
}

/**
 * For the ref "abc" the session key is "sb-abc-auth-token". Changing a pattern leaves whatever
 * devices have stored under the old name unread, so people would have to sign in again.
 */
const sessionKeys = (projectRef: string) => ({
  session: `sb-${projectRef}-auth-token`,
  oauthIntent: `sb-${projectRef}-oauth-intent`,
  recovery: `sb-${projectRef}-email-recovery`,
});

/** On the web the whole page goes to the provider and comes back. */
const topWindow: OAuthBrowser = {
  // Inside a frame the outermost window is sent away, not the frame. The promise resolves when the
  // navigation has been asked for, not when the person returns; the return is read by a new load
  // of the page.
  async open({ url }) {
    (window.top ?? window).location.assign(url);
  },
  async close() {},
};
