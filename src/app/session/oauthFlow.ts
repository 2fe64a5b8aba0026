/*
 * Takes one sign-in at a time from the provider's page to a session. Beginning obtains an
 * authorisation address, checks it, stores an intent and opens the browser; completing matches the
 * returned address with that intent, removes it and exchanges the code. The stored intent joins
 * the two halves, so they may run in different page loads or launches, while `beginning` and
 * `completing` only guard against overlap within one flow object.
 */
import { mayReceiveCodes, webOAuthPath } from '#app/boot/returnAddresses.ts';
import type { SessionClient, OAuthProvider, SessionStorage } from '#backend/client.records.ts';
import { parseProjectAddress } from '#core/routing/address.ts';
import { codeError, errorCode } from '#core/data/errors.ts';
import { finite, having, oneOf } from '#core/data/exact.ts';
import { parseJson } from '#core/data/guards.ts';
import { inAppBrowser } from '#core/native/inAppBrowser.ts';
import { nativeVariant } from './nativeVariant.ts';
import {
  assertAuthorizationAddress,
  isFlowId,
  matchCallback,
  readCallback,
} from './oauthAddresses.ts';

export interface OAuthBrowser {
  open(page: { url: string; presentationStyle: 'fullscreen' }): Promise<void>;
  close(): Promise<void>;
}

interface OAuthFlowOptions {
  client: SessionClient;
  projectUrl: string;
  storage: SessionStorage;
  providers: readonly OAuthProvider[];
  storageKey?: string;
  callbackUrl?: string;
  browser?: OAuthBrowser;
  now?: () => number;
}

/** One sign-in through an outside provider, from its page back to a session. */
export interface OAuthFlow {
  /** True while an attempt is stored, even one that is too old to complete. */
  hasPending(): Promise<boolean>;
  begin(provider: OAuthProvider): Promise<{ readonly provider: OAuthProvider }>;
  complete(callbackAddress: string): Promise<{ readonly accountId: string }>;
  cancel(): Promise<void>;
}

/**
 * In milliseconds, like `now`: ten minutes. An age of exactly 600,000 is still accepted, 600,001
 * is not.
 */
const longestAttempt = 600_000;
const knownProviders = new Set<string>(['google', 'apple', 'azure', 'facebook']);

export function createOAuthFlow(options: OAuthFlowOptions, native: boolean): OAuthFlow {
  const {
    client,
    storage,
    providers,
    storageKey = 'quillorant-native-oauth-intent',
    callbackUrl = nativeVariant.callbackUrl,
    browser = inAppBrowser,
    now = Date.now,
  } = options;
  if (!providers.length || providers.some((provider) => !knownProviders.has(provider))) {
    throw codeError('SUPABASE_AUTH_PROVIDERS_INVALID');
  }
  const projectOrigin = parseProjectAddress(options.projectUrl)?.origin;
  if (!projectOrigin) throw codeError('SUPABASE_AUTH_PROJECT_URL_INVALID');
  if (!isCallbackAddress(callbackUrl, native)) throw codeError('SUPABASE_AUTH_CALLBACK_INVALID');

  // The provider must be among those enabled now, so an attempt stored for one that has since been
  // disabled no longer completes.
  const storedIntent = having({
    provider: oneOf(...providers),
    flowId: isFlowId,
    issuedAt: finite,
  });
  // A promise rather than a flag, because `exchange` waits for it.
  let beginning: Promise<unknown> | null = null;
  let completing = false;

  // An error while reading counts like an existing session: unless the client clearly has none,
  // the flow does not go on.
  async function assertNoSession() {
    const { data, error } = await client.auth.getSession();
    if (error || data.session) throw codeError('SUPABASE_AUTH_ACCOUNT_CHANGED');
  }

  async function readIntent() {
    const stored = await storage.getItem(storageKey);
    if (stored === null) throw codeError('SUPABASE_AUTH_INTENT_MISMATCH');
    const intent = parseJson(stored);
    // A malformed intent gets the age -1 and so takes the same refusal as one from the future. The
    // refusal leaves it in storage, where it blocks `begin` until `cancel` removes it.
    const age = storedIntent(intent) ? now() - intent.issuedAt : -1;
    if (!storedIntent(intent) || age < 0 || age > longestAttempt) {
      throw codeError('SUPABASE_AUTH_INTENT_INVALID');
    }
    return intent;
  }

  async function start(provider: OAuthProvider) {
    await assertNoSession();
    // Age plays no part here: an expired attempt also has to be cancelled before another begins.
    if ((await storage.getItem(storageKey)) !== null) {
      throw codeError('SUPABASE_AUTH_FLOW_IN_PROGRESS');
    }
    // With this prompt Google shows its account chooser instead of silently going on with an
    // account that is already signed in.
    const asksForAccount = native && nativeVariant.variant === 'secondary' && provider === 'google';
    const { data, error } = await client.auth.signInWithOAuth({
      provider,
      options: {
        redirectTo: callbackUrl,
        skipBrowserRedirect: true,
        ...(asksForAccount && { queryParams: { prompt: 'select_account' } }),
      },
    });
    if (error || !data.url || !isFlowId(data.flowId)) throw codeError('SUPABASE_AUTH_START_FAILED');
    const { url, flowId } = data;
    assertAuthorizationAddress(url, {
      projectOrigin: projectOrigin!,
      provider,
      flowId,
      callbackUrl,
    });
    // Checked again, because a session may have appeared while the client prepared the address.
    await assertNoSession();
    // Stored before the page opens; otherwise a quick return would find no intent to match.
    await storage.setItem(storageKey, JSON.stringify({ provider, flowId, issuedAt: now() }));
    await browser.open({ url, presentationStyle: 'fullscreen' });
    return Object.freeze({ provider });
  }

  async function exchange(callback: { flowId: string; code: string | null }) {
    // A return can arrive while `start` is still waiting for the browser to open, so that has to
    // settle first.
    await beginning;
    const intent = await readIntent();
    // Thrown before the removal, so a stray return does not cost the real one its attempt.
    if (intent.flowId !== callback.flowId) throw codeError('SUPABASE_AUTH_INTENT_MISMATCH');
    await assertNoSession();
    // Removed first: whatever the exchange does, the same return can never be tried twice.
    await storage.removeItem(storageKey);
    try {
      // A refusal by the provider also ends the attempt: the intent is already gone, and the
      // `finally` closes the browser.
      if (callback.code === null) throw codeError('SUPABASE_AUTH_PROVIDER_REJECTED');
      const { data, error } = await client.auth.exchangeCodeForSession(callback.code, {
        flowId: callback.flowId,
      });
      const session = data?.session;
      if (error || !session?.user?.id || !session.access_token || !session.refresh_token) {
        throw codeError('SUPABASE_AUTH_EXCHANGE_FAILED');
      }
      return Object.freeze({ accountId: session.user.id });
    } finally {
      // On an iPhone it would go on covering the page, also one that says what went wrong.
      await closeBrowser();
    }
  }

  // Failures are swallowed, so that a page that will not close cannot replace the result or the
  // error of the exchange.
  const closeBrowser = () => browser.close().catch(() => undefined);

  return Object.freeze<OAuthFlow>({
    hasPending: async () => (await storage.getItem(storageKey)) !== null,
    async begin(provider) {
      if (!providers.includes(provider)) throw codeError('SUPABASE_AUTH_PROVIDER_DISABLED');
      if (beginning || completing) throw codeError('SUPABASE_AUTH_FLOW_IN_PROGRESS');
      // Nothing is awaited between the guard and the assignment to `beginning`, so two calls
      // cannot both get past it.
      const attempt = start(provider);
      beginning = attempt.catch(() => undefined);
      try {
        return await attempt;
      } catch (error) {
        throw asFlowError(error, 'SUPABASE_AUTH_START_FAILED');
      } finally {
        beginning = null;
      }
    },
    async complete(callbackAddress) {
      if (completing) throw codeError('SUPABASE_AUTH_FLOW_IN_PROGRESS');
      // Read before `completing` is set: an unsuitable address throws its own code and leaves the
      // flag and the stored intent alone.
      const callback = readCallback(callbackAddress, callbackUrl);
      completing = true;
      try {
        return await exchange(callback);
      } catch (error) {
        throw asFlowError(error, 'SUPABASE_AUTH_EXCHANGE_FAILED');
      } finally {
        completing = false;
      }
    },
    async cancel() {
      if (beginning || completing) throw codeError('SUPABASE_AUTH_FLOW_IN_PROGRESS');
      try {
        await storage.removeItem(storageKey);
      } catch {
        throw codeError('SUPABASE_AUTH_CANCEL_FAILED');
      }
      await closeBrowser();
    },
  });
}

/**
 * A native flow must use the address of its own variant. On the web the address is matched with
 * itself, which leaves only the checks of its form, and then its path and `mayReceiveCodes`
 * decide. A query is refused in both cases.
 */
function isCallbackAddress(address: string, native: boolean): boolean {
  const url = matchCallback(address, native ? nativeVariant.callbackUrl : address);
  if (!url || url.search) return false;
  return native || (url.pathname === webOAuthPath && mayReceiveCodes(url));
}

/**
 * Errors that already carry a SUPABASE_ code pass unchanged; others, such as a failure of the
 * storage, become the general code of the step.
 */
function asFlowError(error: unknown, code: string): unknown {
  return errorCode(error)?.startsWith('SUPABASE_') ? error : codeError(code);
}
