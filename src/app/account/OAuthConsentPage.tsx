/*
 * Asks a signed-in person whether another application may use their account. The page takes the
 * authorization id from the query string and goes on only if it has both an id and a service. The
 * inner component then gets a controller, draws its snapshot phase by phase and passes the
 * person's choice back to it. Meanwhile followPage reports whether the page is seen, which the
 * controller needs to know before it acts.
 */
import { type ReactNode, useEffect } from 'react';
import type { OAuthConsentService } from '#backend/oauthConsent.adapter.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import { useController } from '#core/hooks/useController.ts';
import { isPageSeen, onWindowEvent } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SecurityIcon } from '#ui/icons.ts';
import { ConsentGrants } from './ConsentGrants.tsx';
import { type OAuthConsentRequest, oauthScopeLabels, parseAuthorizationId } from './consent.ts';
import {
  createOAuthConsentController,
  type OAuthConsentController,
  type OAuthConsentSnapshot,
} from './consent.controller.ts';

interface OAuthConsentRuntime {
  accountId: string;
  /**
   * Part of the key for the controller, next to the account, the context and the authorization.
   */
  authGeneration: number;
  scope: ActiveContext;
  search: string;
  /**
   * Null where connecting applications is not available; the page then says so and creates no
   * controller.
   */
  service: OAuthConsentService | null;
  isCurrent(): boolean;
  /**
   * A function because the answer changes while the page is open. It is asked again at each event
   * and counts only together with isPageSeen.
   */
  isInteractive(): boolean;
  /**
   * Handed to the controller, which decides when to leave; nothing on this page calls it directly.
   */
  navigate(url: string): void;
}

/** Another application asks to sign people in with their Quillorant account. */
export function OAuthConsentPage({ runtime }: { runtime: OAuthConsentRuntime }) {
  const { service, search } = runtime;
  // A missing or unusable id gives a falsy value. That is tested first, so an invalid link is told
  // as such even where there is no service either.
  const authorizationId = parseAuthorizationId(search);
  return (
    <main className="quillorant-native-safe-top mx-auto flex min-h-dvh max-w-md flex-col justify-center gap-6 px-4 pb-[max(1rem,var(--quillorant-safe-bottom))]">
      <div className="flex flex-col items-center gap-2 pt-6 text-center">
        <span className="mb-2 flex size-14 items-center justify-center rounded-lg bg-sky-tint text-sky-ink">
          <SecurityIcon className="size-7" />
        </span>
        <h1 className="text-xl font-bold text-balance">Consenti l’accesso al tuo account</h1>
        <p className="text-muted">Scegli se collegare questa applicazione.</p>
      </div>
      <Card className="flex flex-col gap-4">
        {!authorizationId && (
          <ErrorBox>
            Il collegamento non è valido. Avvia di nuovo il collegamento dall’applicazione che lo ha
            richiesto.
          </ErrorBox>
        )}
        {authorizationId && !service && (
          <output>
            Il collegamento ad applicazioni esterne non è ancora disponibile. Non è stato concesso
            alcun accesso.
          </output>
        )}
        {authorizationId && service && (
          <Consent runtime={runtime} service={service} authorizationId={authorizationId} />
        )}
      </Card>
    </main>
  );
}

interface ConsentProps {
  runtime: OAuthConsentRuntime;
  service: OAuthConsentService;
  authorizationId: string;
}

/**
 * Drawn only when both the service and the id are there, so neither is checked again.
 */
function Consent({ runtime, service, authorizationId }: ConsentProps) {
  const { accountId, authGeneration, scope, isCurrent, isInteractive, navigate } = runtime;
  // The key is a JSON array so that its parts cannot run together: “a1” with “b” stays different
  // from “a” with “1b”. The scope enters by its context_id alone, so a new scope object for the
  // same context leaves the key as it was.
  const [consent, controller] = useController<OAuthConsentSnapshot, OAuthConsentController>(
    () =>
      createOAuthConsentController({
        service,
        accountId,
        authorizationId,
        isCurrent,
        // Lets the controller ask at the very moment it acts, without relying on the last event it
        // was told of.
        canInteract: () => isPageSeen() && isInteractive(),
        navigate,
      }),
    JSON.stringify([accountId, authGeneration, scope.context_id, authorizationId]),
  );
  // The function returned by followPage is the effect's cleanup: when the controller changes, the
  // old one stops being followed before the new one starts.
  useEffect(() => followPage(controller, isInteractive), [controller, isInteractive]);

  // The request is drawn whenever there is one, so its details can stay in view while the phase
  // changes. Both choices work only in the phase “ready” and outside a pause. In “uncertain” they
  // are therefore disabled and retry is what remains, so the opposite choice cannot be pressed
  // while the first may have arrived. During a pause retry is withheld as well.
  const { phase, request, paused } = consent;
  return (
    <>
      {(phase === 'idle' || phase === 'loading') && <output>Verifica della richiesta…</output>}
      {paused && (
        <output>L’accesso è in pausa. Le scelte torneranno disponibili dopo la verifica.</output>
      )}
      {phase === 'error' && (
        <ErrorBox retryLabel="Riprova verifica" onRetry={() => void controller.load()}>
          Non è stato possibile verificare la richiesta.
        </ErrorBox>
      )}
      {phase === 'expired' && (
        <ErrorBox>
          La richiesta non può essere completata. Avvia un nuovo collegamento dall’altra
          applicazione.
        </ErrorBox>
      )}
      {phase === 'uncertain' && (
        <ErrorBox
          retryLabel="Verifica la stessa scelta"
          onRetry={paused ? undefined : () => void controller.retry()}
        >
          Non sappiamo se la scelta è arrivata. Non è stata inviata una scelta diversa.
        </ErrorBox>
      )}
      {request && (
        <RequestDetails request={request}>
          <Button
            className="grow"
            disabled={paused || phase !== 'ready'}
            onClick={() => void controller.decide('deny')}
          >
            Non consentire
          </Button>
          <Button
            variant="filled"
            className="grow"
            disabled={paused || phase !== 'ready'}
            onClick={() => void controller.decide('approve')}
          >
            Consenti questi accessi
          </Button>
        </RequestDetails>
      )}
      {phase === 'sending' && <output>Invio della tua scelta…</output>}
      {phase === 'done' && <output>Scelta completata. Ritorno all’applicazione…</output>}
      <ConsentGrants consent={consent} controller={controller} />
    </>
  );
}

/** Tells the controller at once and at every change whether the person sees the page. */
function followPage(controller: OAuthConsentController, isInteractive: () => boolean) {
  const update = () => controller.setInteractive(isPageSeen() && isInteractive());
  // The subscriptions below tell only of later changes, so the state at the start has to be
  // reported here.
  update();
  const observer = new MutationObserver(update);
  // Naming the attribute is enough to have attributes observed. Only the body itself is watched,
  // not the elements inside it.
  observer.observe(document.body, { attributeFilter: ['data-native-session-paused'] });
  // Going inactive counts at once, whatever isPageSeen answers at that moment; coming back is
  // checked like any other change.
  const stopListening = onWindowEvent('vesk:native-app-state-change', ({ isActive }) => {
    if (isActive) update();
    else controller.setInteractive(false);
  });
  document.addEventListener('visibilitychange', update);
  // Gaining focus leads to a new check, losing it does not.
  window.addEventListener('focus', update);
  // Listeners are removed by identity, so this has to pass the same update function that was
  // added.
  return () => {
    observer.disconnect();
    stopListening();
    document.removeEventListener('visibilitychange', update);
    window.removeEventListener('focus', update);
  };
}

/**
 * The choice buttons come in as children and stand below everything they apply to: the name, the
 * accesses asked for and the place of return.
 */
function RequestDetails({
  request: { client, scopes, redirectUri },
  children,
}: {
  request: OAuthConsentRequest;
  children: ReactNode;
}) {
  // Of the return address only the origin is shown, without path or query. The URL constructor
  // throws on text that is not an absolute address, so redirectUri has to be one by the time it
  // gets here. Scopes serve as keys and must not repeat.
  return (
    <>
      <h2 className="text-lg font-semibold wrap-anywhere">{client.name}</h2>
      <div>
        <p>Questa applicazione chiede di:</p>
        <ul className="mt-2 list-disc pl-5">
          {scopes.map((scope) => (
            <li key={scope}>{oauthScopeLabels[scope]}</li>
          ))}
        </ul>
      </div>
      <p className="text-pretty text-muted">
        Il collegamento riguarda il tuo account personale. Non concede accesso ai dati dei profili
        lavoratore o azienda.
      </p>
      <p className="wrap-anywhere">Dopo la scelta tornerai a: {new URL(redirectUri).origin}</p>
      <div className="flex flex-wrap gap-2">{children}</div>
    </>
  );
}
