/*
 * Lays out the three steps of a publication around a controller that holds the state and the
 * actions. At the first render the stored draft is opened and, with the announcement being edited,
 * gives the initial values from which the controller is made. The steps and the frame reach the
 * controller through PublicationContext, while the state is handed down as a prop. Effects then
 * move the focus and the scroll position when the step changes or a fault is found. The form's
 * submit only leads to the next step; the sending starts from the footer.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { catalogNotices } from '#features/job-publication/ccnl/catalogState.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { tellHalfDate } from '#ui/forms/tellHalfDate.ts';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { RetryIcon } from '#ui/icons.ts';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  focusFirstInvalidField,
  keepFocusedFieldVisible,
  scrollToFirstConditionError,
} from './scrolling.controller.ts';
import { PublicationContext, usePublication } from './usePublication.ts';
import { initialValues, locationKey } from './formValues.records.ts';
import { jobDraftStorageKey, openJobDraft } from './jobDraft.controller.ts';
import type { PublicationInputs, PublicationState } from './publication.records.ts';
import { createPublicationForm, type PublicationForm } from './publicationForm.controller.ts';
import { PublicationFooter, PublicationHeader, StepNavigator } from './PublicationFrame.tsx';
import { ConditionsStep } from './steps/ConditionsStep.tsx';
import { JobStep } from './steps/JobStep.tsx';
import { SummaryStep } from './steps/SummaryStep.tsx';

/**
 * Keyed by the draft's outcome. The outcome 'saved' has no text because no note is shown for it.
 */
const draftWarnings = {
  unavailable: 'Salvataggio locale non disponibile: mantieni aperta questa pagina.',
  heldByOtherTab:
    'Un’altra scheda ha un invio in sospeso: finché non è verificato, ciò che scrivi qui non viene salvato.',
};

export function JobPublicationForm(inputs: PublicationInputs) {
  const { accountId, actor, sourceJob } = inputs;
  const key = jobDraftStorageKey(accountId, actor, sourceJob?.id);
  // The initialiser runs once per mount, so a later render neither opens the draft again nor
  // replaces what the author typed. JobPublicationRoute puts the account, the context and the job
  // in the key above this form, so a change of one of them mounts a new form.
  const [draft] = useState(() => openJobDraft(key, sourceJob));
  const [initial] = useState(() =>
    initialValues(sourceJob, draft.restored, (location) => locationKey(accountId, actor, location)),
  );
  const [state, publication] = useController<PublicationState, PublicationForm>(
    () => createPublicationForm(inputs, initial, draft),
    key,
  );
  const { step, fault, draftOutcome } = state;
  const formId = useId();
  const root = useRef<HTMLDivElement>(null);

  useEffect(() => publication.saveJobDraft(), [publication]);
  // Only text that did not reach the device would be lost by leaving.
  useUnsavedGuard(draftOutcome !== 'saved');
  useOnChange(step, () => {
    // A notice that brought the author here is scrolled to instead.
    if (state.notice && !state.editConflict) return;
    // The target is the line under the step buttons in StepNavigator. Focus goes there so that a
    // screen reader reads out the new step; its own scrolling is held back because the position is
    // set just below.
    root.current
      ?.querySelector<HTMLElement>('[data-publication-step]')
      ?.focus({ preventScroll: true });
    // The scrolling element lies outside this component, so it is looked up among the ancestors.
    root.current?.closest('#quillorant-content')?.scrollTo({ top: 0 });
  });
  useEffect(() => {
    // The effect depends on the fault object and not on its name, so a new fault on the same field
    // brings it into view again.
    if (!fault || !root.current) return;
    // In the first step the faulty field gets the focus; in the others the view is scrolled to the
    // error.
    (fault.step === 1 ? focusFirstInvalidField : scrollToFirstConditionError)(
      root.current,
      fault.name,
    );
  }, [fault]);

  // Steps 1 and 2 stay mounted and are only hidden, so what their components hold survives a
  // change of step, while the summary is mounted afresh on each visit. The disabled fieldset locks
  // all the fields during a sending, with a kept attempt or in an edit conflict. Outcome and the
  // footer stand outside it, so that retrying, discarding and reloading remain possible.
  return (
    <PublicationContext value={publication}>
      <div ref={root} className="job-publication-shell flex flex-col gap-5">
        <PublicationHeader />
        <StepNavigator state={state} />
        {draftOutcome !== 'saved' && (
          <Note role="alert" tone="amber">
            {draftWarnings[draftOutcome]}
          </Note>
        )}
        <form
          id={formId}
          noValidate
          data-job-publication-scroll-area
          onFocusCapture={keepFocusedFieldVisible}
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load a page.
            event.preventDefault();
            // The first step needs all its dates, and its own checks name each that is missing.
            if (step === 1 || !tellHalfDate(event.currentTarget)) publication.goToNextStep();
          }}
        >
          <fieldset
            disabled={state.inFlight || state.pendingAttempt !== null || state.editConflict}
            className="min-w-0"
          >
            <div hidden={step !== 1}>
              <JobStep />
            </div>
            <div hidden={step !== 2}>
              <ConditionsStep state={state} />
            </div>
            {step === 3 && <SummaryStep />}
          </fieldset>
        </form>
        <Outcome state={state} />
        <PublicationFooter state={state} formId={formId} />
      </div>
    </PublicationContext>
  );
}

/**
 * Shows what came of the last action. A notice and a kept attempt are independent, so both notes
 * can appear together, as after a sending that failed and may be tried again.
 */
function Outcome({ state }: { state: PublicationState }) {
  const { inputs, leaveForm, discardAttempt, refreshCatalog } = usePublication();
  // The attempt also exists while it is being sent, and the note about it waits until that is
  // over.
  const isKept = state.pendingAttempt !== null && !state.inFlight;
  // With a faulty field it is that field which must come into view.
  const ref = useInSight<HTMLDivElement>(!state.fault);
  if (!state.notice && !isKept) return null;
  // The notice is known by its exact text, so a message that is to offer the refresh must be one
  // of the values in catalogNotices.
  const isCatalogOld = Object.values(catalogNotices).includes(state.notice);
  // An edit conflict goes first, since it needs the announcement read again and not just the
  // catalogue. For other notices this is false and no button shows.
  const reload = (state.editConflict || isCatalogOld) && (
    <Button
      size="sm"
      variant="outline"
      icon={RetryIcon}
      onClick={state.editConflict ? inputs.onReload : refreshCatalog}
    >
      {state.editConflict ? 'Ricarica annuncio e catalogo' : 'Aggiorna catalogo CCNL'}
    </Button>
  );
  // The attempt can be discarded from here only when it is unsendable; otherwise the footer's
  // button sends the same one again.
  return (
    <div ref={ref} className="flex scroll-mb-44 flex-col gap-3">
      {state.notice && (
        <Note role="alert" tone="red" actions={reload}>
          {state.notice}
        </Note>
      )}
      {isKept && (
        <Note
          tone="amber"
          title="L’invio è stato conservato"
          actions={
            <>
              <Button data-retry size="sm" variant="outline" onClick={leaveForm}>
                Verifica annunci
              </Button>
              {state.isUnsendable && (
                <Button size="sm" variant="outline" tone="red" onClick={discardAttempt}>
                  Scarta l’invio salvato
                </Button>
              )}
            </>
          }
        >
          Prima di inviarlo di nuovo, controlla che l’annuncio non sia già presente.
        </Note>
      )}
    </div>
  );
}
