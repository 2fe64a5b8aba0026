/*
 * Loads the plans for the acting profile and lets the person register interest in one of them. A
 * single `useResource` holds both the reading and the sending, and the page derives from it what
 * to show: a waiting state, an error, the plans, or a notice that the outcome is unknown. A
 * refused command hides the plans until the page is reloaded. Sending depends on the profile's
 * permission, on the page being in the foreground and on the resource not being locked.
 */
import { errorStatus } from '#core/data/errors.ts';
import { hasStatus } from '#core/data/refusals.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { VerifiedIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { PlanGrid } from './PlanGrid.tsx';
import type { PremiumInterestCommand, PremiumService } from './plans.records.ts';

/**
 * The runtime may come without a service; the page then shows that Premium is unavailable and
 * offers no refresh.
 */
export interface PremiumRuntime extends Pick<ScreenRuntime, 'acting' | 'scope'> {
  actingKey: string;
  service: PremiumService | null;
  /** This page is the one on screen, and its session stands. */
  foreground: boolean;
  canParkRef: ParkRef;
}

/**
 * Picks one message, with a refused command taking precedence over a failed read, or null when
 * there is neither. The status decides the wording: a refusal with 409 asks for a reload, while
 * 401 and 403 say that the profile can no longer use the page. For a failed read, 401 asks the
 * person to sign in again, and other errors get the general text.
 */
function failureText(refusal: unknown, readError: unknown): string | null {
  if (refusal) {
    return errorStatus(refusal) === 409
      ? 'Le informazioni sono cambiate. Ricarica Premium.'
      : 'Il profilo non può più usare questa pagina.';
  }
  if (!readError) return null;
  return errorStatus(readError) === 401
    ? 'Accedi di nuovo per vedere il piano.'
    : 'Non è stato possibile caricare Premium.';
}

export default function PremiumPage({ runtime }: { runtime: PremiumRuntime }) {
  const { service, acting, scope, foreground } = runtime;
  const canWork = Boolean(service && scope.isReady);
  // The key is null until there is both a service and a ready scope. Both the key and the `keptAs`
  // name include `actingKey`, so data read for one profile is not filed under another.
  const plans = useResource({
    key: canWork ? runtime.actingKey : null,
    active: foreground,
    keptAs: `premium ${runtime.actingKey}`,
    // The `!` relies on the null key above to keep this from running without a service.
    // `assertCurrent` is passed on to the service with the request.
    read: (assertCurrent) => service!.getPremiumContextData(acting, { assertCurrent }),
    send: (command: PremiumInterestCommand) => service!.registerPremiumInterest(command),
    // Whatever else goes wrong, the same interest can be sent again under its id.
    isRefusal: hasStatus(401, 403, 409),
    // Settling covers other endings as well, so the success message is tied to `done`.
    onSettled: ({ end }) =>
      end === 'done' && toast.success('Interesse salvato. Nessun acquisto effettuato.'),
  });
  const { command, status, isBusy } = plans;
  const refusal = command.status === 'refused' ? command.error : null;
  const failure = failureText(refusal, plans.error);
  // Data that was read before a refusal may no longer hold, so it is hidden even though the
  // resource still has it.
  const data = refusal ? null : plans.value;
  // Without `canWork`, an idle resource would look like one that is loading, and the page would
  // show a skeleton beside the message that Premium is unavailable.
  const isLoading = canWork && (status === 'idle' || status === 'loading');
  // The page reports itself as parkable while it has plans to show and no work is under way.
  useParkable(runtime.canParkRef, data !== null && !isBusy);

  // The refused command is dismissed before the new read, because `data` stays null for as long as
  // the command is `refused`, however fresh the plans are.
  function reload(): void {
    plans.dismiss();
    void plans.refresh();
  }

  // When a plan is chosen, `tellOffline` comes first, and a true result stops the command from
  // being sent. Otherwise the click creates a new `mutation_id` and sends the `grant_version` of
  // the plans on screen as the expected one. The retry in the notice calls `repeat` instead of
  // building a new command, so a request with an unknown outcome is not doubled under a second id.
  // `acting!` relies on data having been read for a ready profile.
  return (
    <Page wide isReady={!isLoading}>
      <PageHeader
        eyebrow={scope.context_type === 'company' ? 'Piano azienda' : 'Piano lavoratore'}
        title="Premium"
        refresh={
          canWork
            ? {
                label: 'Aggiorna Premium',
                busy: plans.refreshing,
                disabled: isLoading || isBusy,
                onClick: reload,
              }
            : undefined
        }
      />

      {!canWork && (
        <output className="text-muted">
          {scope.isReady
            ? 'Premium non disponibile per il profilo attivo.'
            : 'Attendi il profilo attivo…'}
        </output>
      )}
      {isLoading && (
        <Loading label="Caricamento del piano…">
          <Skeleton className="h-36" />
          <Skeleton className="mt-6 h-80" />
        </Loading>
      )}
      {failure && (
        <ErrorBox
          unasked={!refusal}
          retryLabel="Ricarica Premium"
          busy={plans.refreshing}
          onRetry={reload}
        >
          {failure}
        </ErrorBox>
      )}
      {data && (
        <>
          <Card className="flex flex-col items-start gap-1">
            <StatusPill tone="green" icon={VerifiedIcon}>
              Piano attuale verificato
            </StatusPill>
            <h2 className="mt-1 text-xl font-bold">Free Beta</h2>
            <p className="text-pretty">
              La beta è gratuita. Da questa pagina non puoi acquistare o attivare abbonamenti.
            </p>
            <p className="text-pretty text-muted">
              I piani futuri sono descritti qui sotto. Prezzi e acquisti non sono ancora
              disponibili.
            </p>
          </Card>
          <section aria-labelledby="premium-plans" className="flex flex-col gap-3">
            <SectionHeading
              id="premium-plans"
              text="Le funzioni segnate “In arrivo” non sono ancora incluse. Puoi salvare il tuo interesse: non è un acquisto e non attiva notifiche o email."
            >
              Confronta i piani
            </SectionHeading>
            {!data.permissions.can_request_interest && (
              <Note>
                Con il tuo ruolo in questa azienda non puoi salvare l’interesse per un piano.
              </Note>
            )}
            <PlanGrid
              plans={data.plans}
              canRequest={foreground && data.permissions.can_request_interest && !plans.isLocked}
              onRequest={(plan_id) =>
                tellOffline() ||
                void plans.give({
                  ...acting!,
                  plan_id,
                  mutation_id: crypto.randomUUID(),
                  expected_grant_version: data.grant_version,
                })
              }
            />
          </section>
        </>
      )}
      {plans.saving && <output className="text-muted">Salvataggio dell’interesse…</output>}
      {command.status === 'unknown' && (
        <CommandNotice retryLabel="Riprova salvataggio" onRetry={plans.repeat}>
          Non sappiamo se l’interesse è stato salvato. Puoi riprovare la stessa richiesta.
        </CommandNotice>
      )}
    </Page>
  );
}
