/*
 * Keeps the publication form's data outside the components: the values, the first step's errors,
 * and the step with its notices live in three snapshots that the functions below read and publish.
 * A new value goes through change, which settles it, saves the draft and clears mended errors.
 * goToNextStep checks the current step before moving on; submitPublication checks both again,
 * builds an attempt from the values and hands it to the submission. Once the form is disposed of
 * or its draft removed, isLive is false, and changes, steps forward and sends are dropped.
 */
import { createSnapshot } from '#core/data/snapshot.ts';
import { joinWords } from '#core/data/writtenLists.ts';
import {
  catalogNotices,
  type CcnlCatalogState,
  ccnlSnapshotRevisions,
} from '#features/job-publication/ccnl/catalogState.records.ts';
import {
  jobDraftEnvelope,
  newPublicationAttemptId,
  type PublicationAttempt,
} from '#features/job-publication/rules/attempt.records.ts';
import { adviseFlashArrangement } from '#features/job-publication/rules/flashAdvisor.records.ts';
import {
  longestSkill,
  maxRequiredSkills,
  skillLength,
  skillNames,
} from '#features/job-publication/rules/skills.records.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { conditionsStepErrors, errorsAfterChange, jobStepErrors } from './formChecks.records.ts';
import { type JobPublicationFormValues as Values, settleValues } from './formValues.records.ts';
import type { JobDraft } from './jobDraft.controller.ts';
import { publicationPayload } from './payload.records.ts';
import type {
  PublicationInputs,
  PublicationState,
  PublicationStep,
} from './publication.records.ts';
import { createSubmission } from './submission.controller.ts';

/** The steps and their checks. The values are apart in `form`, so that a keystroke renders one field. */
export function createPublicationForm(inputs: PublicationInputs, initial: Values, draft: JobDraft) {
  const { actor } = inputs;
  const form = createSnapshot(initial);
  /** Those of the first step, by field. */
  const errors = createSnapshot<ReturnType<typeof jobStepErrors>>({});
  // A draft that holds an attempt opens on step 3, because submitPublication sends that attempt
  // and does not build one from the fields.
  const state = createSnapshot<PublicationState>({
    step: draft.attempt ? 3 : 1,
    notice: '',
    fault: null,
    conditionErrors: {},
    catalogRefreshVersion: 0,
    draftOutcome: 'saved',
    pendingAttempt: draft.attempt,
    isUnsendable: false,
    inFlight: false,
    editConflict: false,
  });
  const now = state.getSnapshot;
  let isOver = false;
  let catalogState: CcnlCatalogState | null = null;
  /** The backend knows a newer catalogue: nothing counts until it was read again. */
  let catalogReviewPending = false;
  // isOver is set for good, while inputs.isCurrent is asked anew at each call, so an answer from
  // before an await must not be reused after it.
  const isLive = () => !isOver && inputs.isCurrent();

  function saveJobDraft(attempt: PublicationAttempt | null) {
    const draftOutcome = isLive() ? draft.save(form.getSnapshot(), attempt) : 'unavailable';
    // Typing comes through here too, so the state is patched only when the outcome differs from
    // the last one.
    if (draftOutcome !== now().draftOutcome) state.patch({ draftOutcome });
    return draftOutcome;
  }

  const submission = createSubmission({
    inputs,
    state,
    isLive,
    saveJobDraft,
    removeJobDraft() {
      // A late read of the catalogue would write the draft again.
      isOver = true;
      draft.remove();
    },
    onCatalogChanged() {
      // recordCatalogState ignores reports while the flag below is set, so buildAttempt passes
      // null, not the outdated catalogue, until refreshCatalog clears it.
      catalogState = null;
      catalogReviewPending = true;
    },
  });

  /** Every change of a value comes through here. */
  function change(patch: Partial<Values>): void {
    if (!isLive()) return;
    const before = form.getSnapshot();
    // A position belongs to one location text. Another text clears it, even when the patch brings
    // a position, since the null is spread last; the same text again keeps it.
    const hasMoved = patch.location !== undefined && patch.location !== before.location;
    form.publish(settleValues({ ...before, ...patch, ...(hasMoved && { position: null }) }));
    saveJobDraft(now().pendingAttempt);

    const { conditionErrors: marked, fault } = now();
    if (!fault && Object.keys(marked).length === 0) return;
    // Only fields already marked can stay marked. With title marked, emptying location adds no
    // mark before the next full check.
    const remaining = Object.entries(jobStepErrors(form.getSnapshot())).filter(
      ([name]) => name in errors.getSnapshot(),
    );
    errors.publish(Object.fromEntries(remaining));
    const conditionErrors = errorsAfterChange(marked, Object.keys(patch));
    // A first-step fault is mended when no marked field is left, a second-step one as soon as its
    // own field is. With two conditions marked, mending the one at fault removes the notice and
    // the other keeps its mark.
    const isMended =
      fault?.step === 1 ? remaining.length === 0 : !conditionErrors[fault?.name ?? ''];
    if (fault && isMended) state.patch({ conditionErrors, notice: '', fault: null });
    else if (Object.keys(conditionErrors).length < Object.keys(marked).length)
      state.patch({ conditionErrors });
  }

  // Publishes an empty result too, which removes the marks of an earlier check. On failure the
  // first field found becomes the fault and the form moves to step 1, from step 3 as well.
  function checkJobStep(notice: string): boolean {
    const found = jobStepErrors(form.getSnapshot());
    errors.publish(found);
    const [name] = Object.keys(found);
    if (name) state.patch({ step: 1, notice, fault: { step: 1, name } });
    return !name;
  }

  function checkConditionsStep(): boolean {
    const conditionErrors = conditionsStepErrors(form.getSnapshot(), actor.context_type);
    const [name, notice] = Object.entries(conditionErrors)[0] ?? [];
    // The marks are replaced on success too; step, notice and fault change only on failure, with
    // the first error's own message as the notice.
    state.patch({ conditionErrors, ...(name && { step: 2, notice, fault: { step: 2, name } }) });
    return !name;
  }

  function followFlashAdvice(): void {
    const values = form.getSnapshot();
    if (values.contract_type !== 'flash' || values.conditions.arrangement) return;
    const { confidence, recommendation } = adviseFlashArrangement(values, actor.context_type);
    // Only firm advice is taken over; otherwise the arrangement stays empty for the author to
    // choose.
    if (confidence === 'high' && recommendation)
      change({ conditions: { arrangement: recommendation } });
  }

  /** What cannot be added stays in its field. */
  function addSkills(text: string): void {
    if (skillNames(text).length === 0 || skillLength(text) > longestSkill) return;
    // The old list and the new text are read as one, so the limit counts the merged list. Over the
    // limit nothing is added, not even the part that would fit.
    const all = skillNames(`${form.getSnapshot().required_skills_text},${text}`);
    if (all.length > maxRequiredSkills) return toast.error('Puoi aggiungere fino a 12 competenze');
    change({ required_skills_text: joinWords(all), skillDraft: '' });
  }

  function goToNextStep(): void {
    const { step } = now();
    if (step === 3 || !isLive()) return;
    // Whoever types a skill and goes on has not left it out.
    const { contract_type, skillDraft } = form.getSnapshot();
    if (step === 1 && contract_type !== 'flash') addSkills(skillDraft);
    const passes =
      step === 1
        ? checkJobStep('Completa i campi evidenziati prima di continuare.')
        : checkConditionsStep();
    if (!passes) return;
    followFlashAdvice();
    state.patch({ step: step === 1 ? 2 : 3, notice: '', fault: null });
  }

  // Checks both steps again, because goBackTo moves between them without a check. A failed check
  // has already moved the form to its step when null is returned.
  function buildAttempt(): PublicationAttempt | null {
    if (!checkJobStep('Controlla i campi evidenziati.')) return null;
    if (!checkConditionsStep()) {
      toast.error(now().notice);
      return null;
    }
    const values = form.getSnapshot();
    try {
      const revisions = ccnlSnapshotRevisions(
        values,
        actor,
        catalogState,
        values.date,
        now().catalogRefreshVersion,
      );
      return jobDraftEnvelope(
        newPublicationAttemptId(),
        publicationPayload(values, revisions, inputs.sourceJob),
      );
    } catch (error) {
      // Whatever is thrown while the revisions or the payload are built is shown as a notice on
      // step 2, without a fault since no single field is named.
      state.patch({ step: 2, notice: (error as Error).message, fault: null });
      return null;
    }
  }

  async function submitPublication(): Promise<void> {
    const { step, editConflict, inFlight, pendingAttempt } = now();
    if (step !== 3 || editConflict || inFlight || !inputs.contextReady || !isLive()) return;
    // A repeated send reuses the pending attempt; building anew would give it another id.
    if (pendingAttempt) return submission.sendPublicationAttempt(pendingAttempt);
    const attempt = buildAttempt();
    if (attempt) await submission.storeAndSend(attempt);
  }

  return Object.freeze({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    dispose() {
      isOver = true;
    },
    inputs,
    form,
    errors,
    isLive,
    change,
    addSkills,
    saveJobDraft: () => void saveJobDraft(now().pendingAttempt),
    goToNextStep,
    goBackTo(step: PublicationStep) {
      state.patch({ step, ...(!now().editConflict && { notice: '', fault: null }) });
    },
    submitPublication,
    discardAttempt: submission.discardAttempt,
    // Asks inputs.isCurrent and not isLive, since removing the draft sets isOver and the form must
    // still be able to close.
    leaveForm: () => inputs.isCurrent() && inputs.onDone(),
    recordCatalogState(reported: CcnlCatalogState) {
      if (!catalogReviewPending) catalogState = reported;
    },
    refreshCatalog() {
      catalogState = null;
      // Has to fall before the version is raised below: a report that arrived with the flag still
      // set would be ignored.
      catalogReviewPending = false;
      const isAsked = Object.values(catalogNotices).includes(now().notice);
      state.patch({
        catalogRefreshVersion: now().catalogRefreshVersion + 1,
        // What it brings is to be looked at.
        ...(isAsked && { notice: '', fault: { step: 2, name: 'collective_agreement_id' } }),
      });
    },
  });
}

export type PublicationForm = ReturnType<typeof createPublicationForm>;
