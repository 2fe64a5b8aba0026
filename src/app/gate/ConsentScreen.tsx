/*
 * Shows the consent step of the gate as one of three states: a wait, a refusal until a profile is
 * usable, or the real question. Only the last mounts ConsentQuestion, which gathers account,
 * session generation, context and query string into one runtime object and hands it to the consent
 * page. The page acts on the session through that object, so its checks run when it acts, not when
 * it was drawn.
 */
import { Suspense, useMemo } from 'react';
import { useLocation } from 'react-router';
import type { Services } from '#backend/services.records.ts';
import { useAuth } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import type { GateScreen } from './gateScreen.ts';
import { OAuthConsentPage } from './screens.ts';
import { StartupTerminal } from './StartupTerminal.tsx';

interface ConsentScreenProps {
  screen: Extract<GateScreen, `consent${string}`>;
  service: Services['oauthConsentService'];
  isCurrent(): boolean;
}

/** Another application asks for access to the account: the question, or why it must wait. */
export function ConsentScreen({ screen, ...consent }: ConsentScreenProps) {
  return (
    <StartupTerminal>
      {screen === 'consent-waits' && (
        <Sentence>Verifica del profilo per la richiesta di accesso…</Sentence>
      )}
      {screen === 'consent-needs-profile' && (
        <Sentence isAlert>
          Apri Quillorant e verifica il profilo attivo prima di collegare un’applicazione.
        </Sentence>
      )}
      {screen === 'consent' && <ConsentQuestion {...consent} />}
    </StartupTerminal>
  );
}

function ConsentQuestion({ service, isCurrent }: Omit<ConsentScreenProps, 'screen'>) {
  const { user, authGeneration, sessionContinuity } = useAuth();
  const { activeContext: scope } = useUserContext();
  const { search } = useLocation();
  const accountId = user!.id;
  const runtime = useMemo(
    () => ({
      accountId,
      authGeneration,
      scope,
      search,
      service,
      isCurrent,
      // Without a sessionContinuity the result is undefined, which passes `!== false`: only an
      // explicit false makes the page non-interactive. useMusicLink asks for `=== true` and treats
      // the same absence as a no.
      isInteractive: () =>
        isCurrent() && sessionContinuity?.isInteractive(authGeneration) !== false,
      /** Leaves the application for the one that asked. */
      navigate(url: string) {
        // Asked at the moment of leaving, so an answer that arrives after the account changed
        // moves nobody.
        if (isCurrent()) window.location.assign(url);
      },
    }),
    [accountId, authGeneration, scope, search, service, isCurrent, sessionContinuity],
  );
  return (
    <Suspense fallback={<Sentence>Apertura della richiesta di accesso…</Sentence>}>
      <OAuthConsentPage runtime={runtime} />
    </Suspense>
  );
}

/**
 * The alert role is announced at once by screen readers, the status role when they are idle.
 */
function Sentence({ isAlert, children }: { isAlert?: boolean; children: string }) {
  return (
    <main className="grid min-h-dvh place-items-center p-6">
      <p role={isAlert ? 'alert' : 'status'} className="max-w-sm text-center text-balance">
        {children}
      </p>
    </main>
  );
}
