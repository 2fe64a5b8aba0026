import { type ReactNode, Suspense, useEffect, useState } from 'react';
import type { AccountErasureSession } from '#backend/erasure/erasureSession.ts';
import type { AccountRecord, SessionContinuity } from '#core/identity/auth.ts';
import { useStoreSnapshot } from '#core/hooks/useStoreSnapshot.ts';
import { lazyView } from '#ui/lazyView.tsx';
import { StatusScreen } from '#ui/states/StatusScreen.tsx';

const procedures = () => import('./AccountErasureProcedure.tsx');
/** Fetched by the few who see them: every start passes this gate. */
const AccountErasureProcedure = lazyView(async () => ({
  default: (await procedures()).AccountErasureProcedure,
}));
const AccountResetProcedure = lazyView(async () => ({
  default: (await procedures()).AccountResetProcedure,
}));

interface ResumeGateProps {
  service: AccountErasureSession;
  /** Null while nobody is signed in. */
  account: AccountRecord | null;
  /** Another one for each sign-in; the same through any number of checks. */
  signIn: SessionContinuity | null;
  checking: boolean;
  /** A password recovery or a Google sign-in has to be finished first. */
  recovery: boolean;
  login: ReactNode;
  onLogin(): unknown;
  onFinished(): unknown;
  children: ReactNode;
}

/** Lets the application in only where no erasure waits for its end, on this device or elsewhere. */
export function AccountErasureResumeGate(props: ResumeGateProps) {
  const { service, account, signIn, checking, recovery, login, onLogin, onFinished, children } =
    props;
  const accountId = account?.id ?? null;
  const { initialized, pending } = useStoreSnapshot(service, accountId);
  // Asked for in place of the erasure; whoever signs in is shown the erasure again.
  const [asked, setAsked] = useState({ login: false, accountId });
  if (asked.accountId !== accountId) {
    setAsked({ login: asked.login && accountId === null, accountId });
  }

  // On a phone a refusal also has the session checked, after which the same account comes back.
  useEffect(() => {
    if (signIn) service.noteSignIn();
  }, [service, signIn]);

  if (recovery) return login;
  const waiting = (
    <StatusScreen logoOnly onRetry={onFinished}>
      Riprendo la sessione…
    </StatusScreen>
  );
  if (checking || !initialized) return waiting;
  if (asked.login && !accountId) return login;
  if (account?.account_reset_pending === true) {
    return (
      <Suspense fallback={waiting}>
        <AccountResetProcedure onCheck={onFinished} onLogout={onLogin} />
      </Suspense>
    );
  }
  const missingReceipt = account?.account_erasure_pending === true && !pending;
  const erasedId = accountId ?? service.pendingAccountId();
  if (!erasedId || !(pending || missingReceipt)) return children;
  return (
    <Suspense fallback={waiting}>
      <AccountErasureProcedure
        key={erasedId}
        service={service}
        accountId={erasedId}
        missingReceipt={missingReceipt}
        jobId={account?.account_erasure_job_id}
        onFinished={onFinished}
        onLogin={async () => {
          await onLogin();
          setAsked((last) => ({ ...last, login: true }));
        }}
      />
    </Suspense>
  );
}
