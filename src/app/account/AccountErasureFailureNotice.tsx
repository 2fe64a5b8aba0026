/*
 * Turns a failed erasure request into a sentence chosen by its status, or draws nothing when there
 * is no failure. Statuses without a sentence of their own share a general one.
 */
import type { ErasureFailure } from '#backend/erasure/erasureSession.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';

const sentences: Record<number, string> = {
  401: 'Per questa operazione serve un accesso recente. Esci e accedi di nuovo, poi riprendi la stessa richiesta.',
  409: 'La richiesta è cambiata oppure un’altra operazione è in corso. Verifica lo stato prima di riprovare.',
};

export function AccountErasureFailureNotice({
  failure,
  onLogin,
}: {
  failure: ErasureFailure | null;
  onLogin(): unknown;
}) {
  if (!failure) return null;
  // Only a 401 gets a button here, because repeating the request needs a new sign-in first. For a
  // 409, say, the buttons around this notice serve.
  const needsSignIn = failure.status === 401;
  return (
    <ErrorBox
      onRetry={needsSignIn ? () => void onLogin() : undefined}
      retryLabel="Ripeti l’accesso"
    >
      {sentences[failure.status] ??
        'Operazione non confermata. Verifica lo stato o riprova: verrà ripresa la stessa richiesta.'}
    </ErrorBox>
  );
}
