/*
 * Places `AccountErasureResumeGate` around the application and hands it the account, the state of
 * the sign-in and a login screen to show when it needs one. Without an erasure service the
 * children are rendered directly.
 */
import { type ReactNode, Suspense } from 'react';
import { AccountErasureResumeGate } from '#app/account/AccountErasureResumeGate.tsx';
import type { SessionRuntime } from '#app/session/session.records.ts';
import type { Services } from '#backend/services.records.ts';
import { useAuth } from '#core/identity/auth.ts';
import { CodeOnItsWay } from '#ui/states/StatusScreen.tsx';
import { SessionScreen } from './screens.ts';
import { StartupTerminal } from './StartupTerminal.tsx';

/** An erasure that was begun is taken up again before anything of the account is read. */
export function AccountErasureGate({
  services,
  children,
}: {
  services: Services<SessionRuntime>;
  children: ReactNode;
}) {
  const auth = useAuth();
  if (!services.accountErasureService) return children;
  // Brings its own `Suspense` and `StartupTerminal`, because it is drawn outside the children and
  // the boundaries inside them do not reach it.
  const login = (
    <Suspense fallback={<CodeOnItsWay>Verifica accesso…</CodeOnItsWay>}>
      <StartupTerminal>
        <SessionScreen sessionRuntime={services.runtime} />
      </StartupTerminal>
    </Suspense>
  );
  // A user counts as the account only while authenticated; password recovery and a pending OAuth
  // sign-in are passed on as one flag.
  return (
    <AccountErasureResumeGate
      service={services.accountErasureService}
      account={auth.isAuthenticated ? auth.user : null}
      signIn={auth.sessionContinuity}
      checking={auth.isLoadingAuth}
      recovery={auth.isRecoveringPassword || auth.isOAuthPending}
      login={login}
      onLogin={auth.logout}
      onFinished={auth.checkAppState}
    >
      {children}
    </AccountErasureResumeGate>
  );
}
