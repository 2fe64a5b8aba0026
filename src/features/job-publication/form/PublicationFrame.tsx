/*
 * Draws what surrounds the steps: who is publishing, how far the author has come, and the buttons
 * that move on, go back or send. The navigator and the footer take the state as a prop, and all
 * three parts get their actions from usePublication. Going forward is left to the footer's submit
 * button, which passes through the checks in the form's submit handler. The navigator and the back
 * button call goBackTo, and the last step calls submitPublication directly.
 */
import { useComposerViewport } from '#core/page/viewport.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import { CheckIcon, CompanyIcon, PersonIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { usePublication, useValues } from './usePublication.ts';
import type { PublicationState } from './publication.records.ts';

export function PublicationHeader() {
  const { inputs, leaveForm } = usePublication();
  const { actor, sourceJob, contextReady } = inputs;
  // A context that is not a company is shown as a worker.
  const isCompany = actor.context_type === 'company';
  const ActorIcon = isCompany ? CompanyIcon : PersonIcon;
  return (
    <>
      <PageHeader
        eyebrow={
          <button type="button" className="ql-reach" onClick={leaveForm}>
            Torna ai tuoi annunci
          </button>
        }
        title={sourceJob ? 'Modifica annuncio' : 'Pubblica annuncio'}
        text={
          sourceJob
            ? 'Aggiorna i dati senza cambiare l’identità dell’opportunità'
            : 'Racconta il lavoro con informazioni chiare e verificabili'
        }
      />
      <div className="flex items-center gap-3 rounded-lg bg-sunken p-3">
        <ActorIcon className="shrink-0 text-muted" />
        <div className="min-w-0 grow">
          <p className="truncate font-semibold">{actor.display_name || 'Profilo'}</p>
          <p className="text-xs text-muted">
            Pubblicazione come {isCompany ? 'azienda' : 'lavoratore'}
          </p>
        </div>
        <StatusPill tone={contextReady ? 'green' : 'amber'}>
          {contextReady ? 'Profilo pronto' : 'In attesa'}
        </StatusPill>
      </div>
    </>
  );
}

export function StepNavigator({ state }: { state: PublicationState }) {
  const { inputs, goBackTo } = usePublication();
  // Asks for this one value because the text of step 2 depends on it.
  const isFlash = useValues('contract_type').contract_type === 'flash';
  // Must stay in the order of the steps, as the text below is looked up by position: step 2 reads
  // entry 1. The const assertion keeps the numbers as the literals 1, 2 and 3.
  const steps = [
    [1, 'Il lavoro', 'Scegli il formato e inserisci i dati essenziali.'],
    [
      2,
      'Condizioni',
      isFlash ? 'Imposta il compenso del lavoro Flash.' : 'Definisci contratto, CCNL e compenso.',
    ],
    [
      3,
      'Riepilogo',
      inputs.sourceJob
        ? 'Controlla i dati e salva le modifiche.'
        : 'Controlla i dati e pubblica l’annuncio.',
    ],
  ] as const;
  // At step 2, step 1 has a check mark and can be pressed, step 2 is marked as current and step 3
  // is disabled. A kept attempt disables them all, so that the values can't drift from what was
  // sent. The line at the end can be focused by script but not with the Tab key;
  // JobPublicationForm moves the focus there.
  return (
    <nav aria-label="Passaggi pubblicazione" className="flex flex-col gap-2">
      <div className="grid grid-cols-3 gap-2">
        {steps.map(([step, label]) => (
          <Pressable
            key={step}
            aria-current={step === state.step ? 'step' : undefined}
            disabled={step > state.step || state.pendingAttempt !== null || state.inFlight}
            onClick={() => goBackTo(step)}
            className={cx(
              'flex min-h-11 items-center gap-2 border-b-2 font-semibold transition-colors max-xs:gap-1 max-xs:text-xs',
              step <= state.step ? 'border-accent' : 'border-line text-muted',
            )}
          >
            <span
              className={cx(
                'flex size-6 shrink-0 items-center justify-center rounded-full text-xs',
                step <= state.step ? 'bg-accent text-on-accent' : 'bg-sunken',
              )}
            >
              {step < state.step ? <CheckIcon className="size-4" /> : step}
            </span>
            {label}
          </Pressable>
        ))}
      </div>
      <p data-publication-step tabIndex={-1} className="text-muted outline-none">
        <b className="font-semibold text-text">Passaggio {state.step} di 3</b> ·{' '}
        {steps[state.step - 1]![2]}
      </p>
    </nav>
  );
}

function publishLabel({ inFlight, pendingAttempt }: PublicationState, editing: boolean): string {
  // Tested first, because an attempt is also pending while it is being sent.
  if (inFlight) return 'Invio in corso…';
  if (pendingAttempt) return 'Riprova lo stesso invio';
  return editing ? 'Salva modifiche' : 'Pubblica annuncio';
}

/**
 * The submit button lies outside the form and is tied to it by formId, so pressing it runs the
 * form's own submit handler.
 */
export function PublicationFooter({ state, formId }: { state: PublicationState; formId: string }) {
  const { inputs, goBackTo, submitPublication } = usePublication();
  // These describe the part of the page that is still visible, from which the footer's place above
  // the keyboard is worked out.
  const { keyboardOpen, height, offsetTop } = useComposerViewport();
  // On a desktop it is only a window made smaller; in the iOS shell the style sheet lifts it.
  const floats =
    keyboardOpen &&
    navigator.maxTouchPoints > 0 &&
    document.documentElement.dataset.nativePlatform !== 'ios';
  // Not the hook's inset: where the keyboard shrinks the window, its lower edge has moved already.
  const covered = Math.max(0, window.innerHeight - height - offsetTop);
  // With a window 800 high, a visible height of 500 and no offset, the keyboard covers 300 and the
  // footer floats at 308. Where the window itself shrinks to 500, nothing is covered and it sits
  // at 8. The floating attribute is undefined and not false, since React would write false out as
  // text and the attribute would still be present. The two keys keep React from turning the submit
  // button into the publish button in place.
  return (
    <footer
      data-job-publication-footer
      data-floating={floats || undefined}
      style={floats ? { bottom: covered + 8 } : undefined}
      className="flex gap-2"
    >
      {state.step > 1 && (
        <Button
          disabled={state.inFlight || state.pendingAttempt !== null}
          onClick={() => goBackTo(state.step === 3 ? 2 : 1)}
        >
          Indietro
        </Button>
      )}
      {state.step < 3 ? (
        <Button key="next" type="submit" form={formId} variant="filled" className="grow">
          Continua
        </Button>
      ) : (
        <Button
          key="publish"
          data-retry={state.pendingAttempt !== null || undefined}
          variant="filled"
          className="grow"
          busy={state.inFlight}
          disabled={!inputs.contextReady || state.editConflict}
          onClick={() => void submitPublication()}
        >
          {publishLabel(state, inputs.sourceJob !== undefined)}
        </Button>
      )}
    </footer>
  );
}
