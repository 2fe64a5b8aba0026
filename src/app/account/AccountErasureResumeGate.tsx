import type { ReactNode } from 'react';
import type { AccountRecord } from '#core/auth.ts';
import { StatusScreen } from '#ui/StatusScreen.tsx';

/** Will take up an erasure that was begun; until one can begin, it only waits for the session. */
export function AccountErasureResumeGate(props: {
  service: object;
  account: AccountRecord | null;
  checking: boolean;
  recovery: boolean;
  login: ReactNode;
  onLogin(): unknown;
  onFinished(): unknown;
  children: ReactNode;
}) {
  if (props.recovery) return props.login;
  if (props.checking) return <StatusScreen logoOnly>Riprendo la sessione…</StatusScreen>;
  return props.children;
}
