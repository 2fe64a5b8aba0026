/*
 * Joins the form of one profile section to the sheet that frames it, and decides when it may be
 * saved, left or switched. The section's values live in the quick form, while the fiscal block on
 * the basic section saves by itself and reports here only whether it is busy or dirty. Leaving or
 * switching passes through a guard, and then drops both drafts before moving on.
 */
import { useState } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { TaxProfileSection } from '../fiscal/TaxProfileSection.tsx';
import { taxFormKey } from '../fiscal/taxForm.records.ts';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import type { OwnerVisit, WorkerOwnerRuntime } from '../owner/owner.records.ts';
import type { WorkerEditor } from '../owner/useWorkerEditorData.ts';
import { AliasField, AliasStatusBanner } from './AliasField.tsx';
import { ContractSection } from './ContractSection.tsx';
import { EditorSheet } from './EditorSheet.tsx';
import {
  BasicSection,
  ContactsSection,
  EducationSection,
  SocialSection,
} from './profileSections.tsx';
import { editorSectionTitles, type QuickSection } from './sections.records.ts';
import { useQuickForm } from './useQuickForm.ts';
import { AvailabilitySection, FlashSection, GoalsSection } from './workSections.tsx';

/**
 * Looked up by the current section key, so each `QuickSection` needs an entry here.
 */
const sectionForms = {
  basic: BasicSection,
  goals: GoalsSection,
  flash: FlashSection,
  contract: ContractSection,
  education: EducationSection,
  contacts: ContactsSection,
  social: SocialSection,
  availability: AvailabilitySection,
};

interface WorkerProfileEditorProps {
  runtime: WorkerOwnerRuntime;
  editor: WorkerEditor;
  visit: OwnerVisit;
  section: QuickSection;
}

/** The quick editor: the texts, choices and switches of one section of the profile. */
export function WorkerProfileEditor({ runtime, editor, visit, section }: WorkerProfileEditorProps) {
  const { profile, onClose } = visit;
  const quick = useQuickForm({ runtime, editor, profile, section });
  const { form, aliasRefusal } = quick;
  const [isFiscalBusy, setFiscalBusy] = useState(false);
  const [isFiscalDirty, setFiscalDirty] = useState(false);
  // A fiscal save also counts as busy, which keeps the sheet open and blocks the section's own
  // save until it ends.
  const busy = editor.saving || isFiscalBusy;

  // Asks when either draft is unsaved. Fiscal changes count here but not in `canSave`, since the
  // sheet's buttons do not send them.
  const guard = useUnsavedGuard(quick.isDirty || isFiscalDirty);
  // Looks at the fiscal draft alone, for closing after the section itself has been saved.
  const fiscalGuard = useUnsavedGuard(isFiscalDirty);
  // Returns a function, so no draft is dropped until the guard lets the step run. The order
  // matters: `then` may close the editor or change section, and both drafts must be given up
  // before that.
  const discarding = (then: () => void) => () => {
    quick.discard();
    keptForms.close(taxFormKey(runtime.accountId, profile.id));
    then();
  };

  async function save({ closeAfterSave }: { closeAfterSave: boolean }): Promise<void> {
    // The fiscal data have a button of their own, and this save does not carry them.
    if ((await quick.save()) && closeAfterSave) fiscalGuard(discarding(onClose));
  }

  // Every section receives the alias block, but it appears only where the section places it, as
  // `BasicSection` does. The capital letter is needed, since JSX reads a lower-case tag as a DOM
  // element.
  const Section = sectionForms[section];
  // A refused alias reaches the notice as an empty string, because the alias field already shows
  // its text.
  return (
    <EditorSheet
      title={editorSectionTitles[section]}
      section={section}
      form={form}
      busy={busy}
      inDoubt={editor.phase === 'uncertain'}
      canSave={quick.isDirty && !quick.isAliasBlocked && !busy && !editor.isLocked}
      onSave={(options) => void save(options)}
      onClose={() => guard(discarding(onClose))}
      onSelectSection={(key) => guard(discarding(() => visit.selectSection(key)))}
      notice={<EditorNotice editor={editor} error={quick.fault ?? (aliasRefusal && '')} />}
      after={
        section === 'basic' && (
          <TaxProfileSection
            runtime={runtime}
            workerId={profile.id}
            workerName={form.values.full_name || profile.full_name || ''}
            autoExpand={form.values.professional_mode === 'professional'}
            disabled={editor.saving}
            onBusyChange={setFiscalBusy}
            onDirtyChange={setFiscalDirty}
          />
        )
      }
    >
      <Section
        form={form}
        alias={
          <>
            <AliasStatusBanner remaining={profile.alias_changes_remaining} />
            <AliasField
              value={form.values.alias}
              name={form.values.full_name}
              refusal={aliasRefusal}
              onChange={quick.typeAlias}
              onGenerate={quick.generateAlias}
            />
          </>
        }
      />
    </EditorSheet>
  );
}
