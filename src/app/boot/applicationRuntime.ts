import { onboardingDraftKey } from '#app/onboarding/draftKey.ts';
import { type BackendSessionOptions, createBackendSession } from '#app/session/backendSession.ts';
import type { SessionRuntime } from '#app/session/session.records.ts';
import type { FeatureOptions } from '#backend/services/wiring.ts';
import type { Services } from '#backend/services.records.ts';
import { createSupabaseApplicationServices } from '#backend/services.ts';
import { keptForms, leaveForms } from '#core/data/keptForms.ts';
import { forgetDrafts, forgetStoryCopies, getLocalStore } from '#core/data/versionedDraft.ts';
import type { RetirementReason } from '#core/identity/auth.ts';
import { forgetProfileOfTab } from '#core/identity/shownProfile.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import { loadPresentationCache } from '#storage/cache/presentationCache.ts';

export interface ApplicationRuntimeOptions extends FeatureOptions, BackendSessionOptions {
  /** Takes the place of the one that this device would keep. */
  presentationStore?: PresentationStore | Promise<PresentationStore> | null;
}

/**
 * Drafts belong to the account, which finds them again at its next sign-in. So they go only when the
 * person really left, not when a session merely ended.
 */
const draftsGo: ReadonlySet<RetirementReason> = new Set(['logout', 'erased', 'erasure_pending']);

/** Settles when something is typed. Hidden by then, the page never shows as one that is ready. */
const firstText = () =>
  new Promise<void>((resolve) => {
    const stop = keptForms.subscribe(() => {
      if (!keptForms.entries().some(([key]) => keptForms.isDirty(key))) return;
      stop();
      resolve();
    });
  });

/** Everything that the application needs of the backend and the device, once per page. */
export async function createSupabaseApplicationRuntime(
  options: ApplicationRuntimeOptions,
): Promise<Services<SessionRuntime>> {
  const session = await createBackendSession(options);
  const { client, sessionRuntime: runtime, projectRef: projectId } = session;
  const services = createSupabaseApplicationServices(client, {
    ...options,
    accountErasureEnabled: true,
    erasureGatewayKey: session.erasureGatewayKey,
    flowStorage: session.flowStorage,
    forgetErasedSession: ({ expectedAccountId }) => runtime.forgetErasedAccount(expectedAccountId),
    projectRef: projectId,
  });
  const { accountErasureService: erasure, postDraftVault } = services;
  const [presentationStore] = await Promise.all([
    options.presentationStore ?? loadPresentationCache({ projectId }),
    erasure?.initialize(),
  ]);

  forgetStoryCopies(getLocalStore());
  // Nobody waits for a purge: the stores themselves see to one that fails.
  const purgeDrafts = (accountId: string, isErased = false) => {
    postDraftVault.purgeAccount(accountId).catch(() => {});
    forgetDrafts(getLocalStore(), accountId, { isErased, except: onboardingDraftKey(accountId) });
  };
  const purgeScreens = (accountId: string) => {
    presentationStore.purgeAccount({ provider: 'supabase', projectId, accountId }).catch(() => {});
  };
  runtime.subscribePresentationRetirement(({ accountId, reason }) => {
    leaveForms();
    forgetProfileOfTab(accountId);
    if (draftsGo.has(reason)) purgeDrafts(accountId, reason === 'erased');
    purgeScreens(accountId);
  });
  const purgeErasedAccount = () => {
    const accountId = erasure?.pendingAccountId();
    if (!accountId) return;
    purgeDrafts(accountId);
    purgeScreens(accountId);
  };
  purgeErasedAccount();
  erasure?.subscribe(purgeErasedAccount);
  Promise.race([afterFirstPage, firstText()])
    .then(() => import('#storage/drafts/typedTexts.ts'))
    .then(({ keepTypedTexts }) => keepTypedTexts(postDraftVault))
    .catch((error: unknown) => console.warn('typed texts stay in memory:', error));

  return Object.freeze({ ...services, presentationStore, projectId, runtime });
}
