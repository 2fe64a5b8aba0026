/*
 * Runs the form of one quick section: typed changes are held by useKeptForm and laid over the
 * values of the profile read last. Saving checks the section against what is on screen, then gives
 * the editor a callback that lays the same changes over the profile it is handed, checks again and
 * builds the patch. A successful save closes the kept changes; a failed one leaves them, and a
 * refused alias may then be looked into.
 */
import { useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { errorStatus } from '#core/data/errors.ts';
import {
  aliasTakenMessage,
  normalizeAlias,
  suggestAlias,
  takenAlias,
  validateAlias,
} from '#core/identity/aliasRules.ts';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import type { EditorProfile } from '../adapter/editorProfile.records.ts';
import type { WorkerOwnerRuntime } from '../owner/owner.records.ts';
import type { WorkerEditor } from '../owner/useWorkerEditorData.ts';
import { profileFormValues } from './formValues.records.ts';
import { buildSectionPatch, sectionFault } from './sectionPatch.records.ts';
import type { QuickSection } from './sections.records.ts';

export interface QuickFormOptions {
  runtime: Pick<WorkerOwnerRuntime, 'accountId' | 'aliasChecksService'>;
  editor: Pick<WorkerEditor, 'save' | 'dismissError'>;
  profile: EditorProfile;
  section: QuickSection;
}

/** One section's form: what is typed, laid over the profile read last, and its way to the backend. */
export function useQuickForm({ runtime, editor, profile, section }: QuickFormOptions) {
  // Account, profile and section are all in the key, so text typed for one of them does not turn
  // up in the form of another.
  const key = `worker-editor ${runtime.accountId} ${profile.id} ${section}`;
  const baseline = profileFormValues(profile);
  const kept = useKeptForm(key, baseline);
  const { values } = kept;
  // `opened` keeps the values seen when the form started, while the baseline follows newer
  // profiles; sectionFault compares the two.
  const fresh = (opened = baseline) => ({ key, opened, fault: null as string | null });
  const [state, setState] = useState(fresh);
  // Setting the state while rendering makes React render again at once, so the fault and the
  // opened values of the previous key are not shown under the new one.
  if (state.key !== key) setState(fresh());
  // The refused alias is kept with its reason, which shows only while the typed alias equals it:
  // editing hides the reason, typing the same alias again brings it back.
  const [refused, setRefused] = useState<{ alias: string; why: string }>();

  const alias = normalizeAlias(values.alias);
  // Two forms are compared by the patch they would send, so differences that buildSectionPatch
  // evens out do not count as changes.
  const patchOf = (of: typeof values, base: typeof values) =>
    JSON.stringify(buildSectionPatch(section, of, base, normalizeAlias(of.alias)));
  // A save whose reply was lost comes back tidied up, and is then nobody else's change.
  const isOvertaken = (form: ReturnType<typeof kept.over>, base: typeof values) =>
    form.changedElsewhere && patchOf(form.values, base) !== patchOf(base, base);

  function typeAlias(text: string): void {
    kept.change({ alias: text });
    setState({ ...state, fault: null });
    editor.dismissError();
  }
  const suggestion = () => suggestAlias(profile.full_name || 'user');

  /** A refusal is worded by its status alone, so the alias is asked about once more. */
  async function explainAlias(alias: string): Promise<void> {
    const ask = {
      alias,
      exclude: { workerProfileId: profile.id },
      expected_account_id: runtime.accountId,
    };
    // A check that fails counts as not taken, so no refusal is claimed without an answer. It is
    // asked last, after the local reasons.
    const isTaken = () =>
      runtime.aliasChecksService.checkAvailability(ask).then(takenAlias, () => false);
    let why = validateAlias(alias);
    if (!why && profile.alias_changes_remaining === 0) why = 'Alias definitivo';
    if (!why && (await isTaken())) why = aliasTakenMessage;
    if (why) setRefused({ alias, why });
  }

  /** Tells whether it is saved. The editor, or `fault`, says why not. */
  async function save(): Promise<boolean> {
    const fault = sectionFault(section, values, baseline, state.opened);
    setState({ ...state, fault });
    if (fault) return false;
    const sent = alias || suggestion();
    // The suggestion goes into the form as well, so that the screen shows the alias that is being
    // sent.
    if (section === 'basic' && !alias) kept.change({ alias: sent });
    try {
      // The whole section is sent, also what was changed only on another device.
      const saved = await editor.save(({ profile: latest }) => {
        const base = profileFormValues(latest);
        // `values` belongs to the render in which save was called, so the typed changes are laid
        // over the newer profile before anything is judged or sent.
        const form = kept.over(base);
        if (isOvertaken(form, base)) return null;
        const staleness = sectionFault(section, form.values, base, state.opened);
        if (staleness) throw new Error(staleness);
        const itsAlias = normalizeAlias(form.values.alias) || sent;
        return { patch: buildSectionPatch(section, form.values, base, itsAlias) };
      });
      keptForms.close(key);
      // The saved profile becomes the new `opened`; otherwise the next visibility check would
      // still compare with the values from before this save.
      setState(fresh(profileFormValues(saved.profile)));
      return true;
    } catch (error) {
      const isSuspect = section === 'basic' && sent !== profile.alias;
      // A 400 does not tell which field was refused, so the alias is looked into only when this
      // save would have changed it.
      if (isSuspect && errorStatus(error) === 400) await explainAlias(sent);
      return false;
    }
  }

  return {
    form: { ...kept, changedElsewhere: isOvertaken(kept, baseline) },
    isDirty: Object.keys(kept.changes).length > 0,
    isAliasBlocked: section === 'basic' && alias !== '' && alias.length < 3,
    aliasRefusal: section === 'basic' && refused?.alias === alias ? refused.why : null,
    fault: state.fault,
    typeAlias,
    generateAlias: () => typeAlias(suggestion()),
    save,
    discard: () => keptForms.close(key),
  };
}
