import { createContext, type ReactNode, use, useEffect, useState } from 'react';
import { type AuthState, useAuth } from '#core/identity/auth.ts';
import { codeError } from '#core/data/errors.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import {
  createUiResumeStore,
  type ResumeBinding,
  type ResumeHandle,
  type ResumeLifecycle,
  type UiResumeStore,
} from './uiResumeStore.ts';

const UiResumeContext = createContext<{
  store: UiResumeStore;
  accountId: string | null;
  generation: number;
} | null>(null);

function phaseOf(auth: AuthState): ResumeLifecycle['phase'] {
  if (auth.isRecoveringPassword) return 'recovery';
  if (auth.isOAuthPending) return 'oauth';
  if (auth.isLoadingAuth) return 'checking';
  return auth.isAuthenticated ? 'ready' : 'anonymous';
}

/** Lets a few pages reopen where they were left, for as long as the same person stays signed in. */
export function UiResumeProvider({ children }: { children: ReactNode }) {
  const auth = useAuth();
  const [store] = useState(() => createUiResumeStore());
  const accountId = auth.user?.id ?? null;
  const generation = auth.authGeneration;
  // The pages below bind in this same render, so the store must know the session before they do.
  store.update({ phase: phaseOf(auth), accountId, generation, provider: auth.sessionRuntime });
  useEffect(dropEarlierRecord, []);
  return <UiResumeContext value={{ store, accountId, generation }}>{children}</UiResumeContext>;
}

/** Earlier versions of the phone's application kept the home page's state on the device. */
function dropEarlierRecord() {
  if (!isNativePlatform()) return;
  try {
    localStorage.removeItem('quillorant:home-ui:v1');
  } catch {
    // A device without local storage holds no such record.
  }
}

export function useUiResume(
  binding: Pick<ResumeBinding, 'scope' | 'routeKey' | 'enabled'>,
): ResumeHandle {
  const resume = use(UiResumeContext);
  if (!resume) throw codeError('UI_RESUME_PROVIDER_REQUIRED');
  const { store, accountId, generation } = resume;
  return store.bind({ accountId, generation, ...binding });
}
