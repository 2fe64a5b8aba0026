import type { SessionRuntime } from '#app/session/session.records.ts';
import { useController } from '#core/hooks/useController.ts';
import type { AuthState } from '#core/identity/auth.ts';
import {
  createSignInController,
  type SignInController,
  type SignInState,
} from './signIn.controller.ts';

/** What the sign-in screen shows and does. Another session or recovery starts afresh. */
export function useAuthScreenController(runtime: SessionRuntime, auth: AuthState<SessionRuntime>) {
  const { authGeneration: generation } = auth;
  // Known until the recovered session has ended, when somebody may already be signing in.
  const accountId = auth.isRecoveringPassword ? auth.recoveryAccountId : null;
  const [state, { command, changeMode }] = useController<SignInState, SignInController>(
    () => createSignInController(runtime, { accountId, generation }),
    JSON.stringify([generation, accountId]),
  );
  return {
    ...state,
    mode: auth.isRecoveringPassword ? ('newPassword' as const) : state.mode,
    command,
    changeMode,
  };
}
