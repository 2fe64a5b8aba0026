/*
 * Frames a form of audience choices in a sheet with a header, a footer for saving and a guard on
 * closing. The form's changes, as JSON, drive everything: whether there is something to save,
 * whether closing must ask first, and whether the confirmation tick still holds. Submitting runs
 * `onSave`, and the sheet closes once that resolves.
 */
import { type ReactNode, useId, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import type { KeptFormState } from '#ui/forms/useKeptForm.ts';
import { useUnsavedGuard } from '#ui/forms/useUnsavedGuard.ts';
import { CloseIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import type { EditorStatus } from '#features/profile/owner/useOwnerEditorResource.ts';
import type { PanelTexts } from './visibility.records.ts';

interface SharingSheetProps<V extends object> extends PanelTexts {
  editor: EditorStatus;
  form: KeptFormState<V>;
  /** What the owner must tick before these changes are saved, where they widen an audience. */
  confirmation?: string | false;
  /** Resolves once it is saved; the editor tells of a failure. */
  onSave(): Promise<unknown>;
  /** Must also forget the form. */
  onClose(): void;
  children: ReactNode;
}

/** The frame of a panel of audiences, for workers and companies. */
export function SharingSheet<V extends object>(props: SharingSheetProps<V>) {
  const { title, description, saveLabel, editor, form, confirmation, onClose } = props;
  const formId = useId();
  // Serialised so that changes can be compared by content; `{}` means that nothing differs.
  const changes = JSON.stringify(form.changes);
  const isDirty = changes !== '{}';
  // The tick holds for exactly the changes that stood when it was set.
  const [confirmed, setConfirmed] = useState<string | null>(null);
  // Runs during render, so React renders again with the tick removed before showing the outdated
  // one. The null test ends the repetition. After a tick for one section, changing a second one
  // asks for the tick anew.
  if (confirmed !== null && confirmed !== changes) setConfirmed(null);
  // Without a confirmation text the last condition falls away. With one, a tick for the present
  // changes is required.
  const canSave = isDirty && !editor.isLocked && (!confirmation || confirmed !== null);
  const guard = useUnsavedGuard(isDirty);
  // Closing does nothing while a save runs, so its outcome isn't lost from view. Otherwise the
  // guard decides when to call `onClose`.
  function close(): void {
    if (!editor.saving) guard(onClose);
  }

  // The button sits outside the form element and is tied to it by `formId`. It isn't disabled
  // during a save, when it shows as busy instead.
  const footer = saveLabel && (
    <div className="flex w-full flex-col gap-2">
      <EditorNotice editor={editor} />
      {confirmation && (
        <Check
          label={confirmation}
          checked={confirmed !== null}
          disabled={editor.saving}
          onCheckedChange={(isTicked) => setConfirmed(isTicked ? changes : null)}
        />
      )}
      <Button
        type="submit"
        form={formId}
        variant="filled"
        busy={editor.saving}
        disabled={!canSave && !editor.saving}
      >
        {saveLabel}
      </Button>
    </div>
  );
  // After a save `onClose` is called directly, not through `close`, whose guard is there for
  // unsaved changes. A failed save keeps the sheet open, and the empty handler prevents an
  // unhandled rejection. `locked` applies the same condition to the form as to the button.
  return (
    <Sheet
      {...{ title, description, footer }}
      onClose={close}
      height={saveLabel ? 88 : undefined}
      header={
        <header className="flex shrink-0 items-start gap-3 py-1.5 pr-1.5 pl-4">
          <div aria-hidden className="min-w-0 grow py-2.5">
            <p className="text-lg font-semibold">{title}</p>
            <p className="mt-1 text-muted">{description}</p>
          </div>
          <IconButton
            icon={CloseIcon}
            label={props.closeLabel}
            disabled={editor.saving}
            onClick={close}
          />
        </header>
      }
    >
      <KeptForm
        id={formId}
        form={form}
        busy={editor.isBusy}
        locked={!canSave}
        onSubmit={() => void props.onSave().then(onClose, () => {})}
      >
        <div className="flex flex-col gap-3">{props.children}</div>
      </KeptForm>
    </Sheet>
  );
}
