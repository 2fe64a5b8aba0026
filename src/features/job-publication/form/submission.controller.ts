/*
 * Sends a publication attempt and turns the answer into form state, notices and callbacks.
 * `storeAndSend` saves the attempt with the draft before handing it to `sendPublicationAttempt`,
 * which ends in `finish` or `handlePublicationError`. The attempt stays in the shared state until
 * success or a definitive refusal, so it can be repeated as it was. `discardAttempt` is the way
 * out for one that was marked unsendable.
 */
import type { IsCurrent } from '#core/data/currency.ts';
import { hasStatus } from '#core/data/refusals.ts';
import type { Snapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { catalogNotices } from '#features/job-publication/ccnl/catalogState.records.ts';
import {
  type PublicationAttempt,
  toPublicationRequest,
} from '#features/job-publication/rules/attempt.records.ts';
import {
  classifyJobWriteError,
  isUnsendable,
  jobWriteErrorMessage,
} from '#features/job-publication/rules/writeErrors.records.ts';
import { tellOwnJobChange } from '#features/jobs/announcement/ownJobChanges.controller.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { DraftOutcome, PublicationInputs, PublicationState } from './publication.records.ts';

interface SubmissionOptions {
  inputs: PublicationInputs;
  state: Snapshot<PublicationState>;
  isLive: IsCurrent;
  /**
   * With null, the draft is saved without a pending attempt. An outcome other than 'saved' must
   * have its text in `notStoredNotices`.
   */
  saveJobDraft(attempt: PublicationAttempt | null): DraftOutcome;
  removeJobDraft(): void;
  onCatalogChanged(): void;
}

const notStoredNotices = {
  unavailable:
    'La bozza non può essere salvata su questo dispositivo. Abilita la memoria locale prima di inviare.',
  heldByOtherTab:
    'Prima verifica l’invio in sospeso nell’altra scheda: questo annuncio potrebbe essere già pubblicato.',
};

/** The life of an attempt: stored, then sent unchanged until the backend has said yes or no. */
export function createSubmission({ inputs, state, isLive, ...options }: SubmissionOptions) {
  const editing = inputs.sourceJob !== undefined;

  // Clears the attempt in the state and in the stored draft together, so that neither keeps one
  // the other has forgotten.
  function dropAttempt(): void {
    state.patch({ pendingAttempt: null, isUnsendable: false });
    options.saveJobDraft(null);
  }

  // Whether the attempt survives is settled first, and what the user sees after that. Lost access
  // outranks a needed review. The order also matters for `isUnsendable`: `dropAttempt` sets it to
  // false, and the last branch may then set it again.
  function handlePublicationError(error: unknown): void {
    const { definitive, review, accessLost } = classifyJobWriteError(error);
    if (definitive) dropAttempt();
    if (accessLost) {
      if (hasStatus(401, 403)(error)) toast.error(jobWriteErrorMessage(error));
      inputs.onAccessLost();
    } else if (review && editing) {
      state.patch({
        editConflict: true,
        notice:
          'L’annuncio o il CCNL sono cambiati. Ricarica la versione aggiornata prima di salvare di nuovo.',
      });
    } else if (review) {
      options.onCatalogChanged();
      state.patch({ step: 2, notice: catalogNotices.changed });
    } else {
      state.patch({ notice: jobWriteErrorMessage(error), isUnsendable: isUnsendable(error) });
    }
  }

  // A repeated attempt may find its job already closed, so any status but 'aperta' is reported as
  // verified and closed rather than as published.
  function finish(status: string): void {
    options.removeJobDraft();
    state.patch({ pendingAttempt: null });
    const done = editing ? 'Annuncio aggiornato' : 'Annuncio pubblicato';
    toast.success(status === 'aperta' ? done : 'Invio verificato: l’annuncio risulta chiuso');
    inputs.onPublished();
  }

  async function sendPublicationAttempt(attempt: PublicationAttempt): Promise<void> {
    state.patch({ pendingAttempt: attempt, inFlight: true, notice: '', fault: null });
    try {
      // Built inside the try, so a failure here also releases the form and is reported.
      const request = toPublicationRequest(attempt, actingOf({ ...inputs, scope: inputs.actor }));
      // The change is told on failure too, since the backend may have written the job although the
      // answer was lost. It hangs on the call itself, not on the timeout around it.
      const { job } = await withWriteTimeout(() =>
        inputs.service.create(request).finally(tellOwnJobChange),
      );
      // Stays busy: the form is on screen until the next page is there, and must not send again.
      if (isLive()) finish(job.status);
    } catch (error) {
      // Released even when the form is no longer live; only the handling of the error is skipped
      // then.
      state.patch({ inFlight: false });
      if (isLive()) handlePublicationError(error);
    }
  }

  return Object.freeze({
    sendPublicationAttempt,
    /** Nothing is sent that a reload would forget. */
    async storeAndSend(attempt: PublicationAttempt) {
      if (tellOffline()) return;
      const outcome = options.saveJobDraft(attempt);
      if (outcome === 'saved') await sendPublicationAttempt(attempt);
      else state.patch({ notice: notStoredNotices[outcome], fault: null });
    },
    discardAttempt() {
      // An attempt whose outcome is still open cannot be discarded here: only one marked
      // unsendable passes.
      if (!isLive() || !state.getSnapshot().isUnsendable) return;
      dropAttempt();
      inputs.onReload();
    },
  });
}
