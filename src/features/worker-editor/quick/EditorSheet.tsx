import { type ReactNode, useId, useRef } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import type { KeptFormState } from '#ui/forms/useKeptForm.ts';
import { CloseIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { EditorSectionPicker } from './EditorSectionPicker.tsx';
import type { SectionOption } from './sections.records.ts';

interface EditorSheetProps<V extends object> {
  title: string;
  /** The picker's value. */
  section: string;
  /** For an editor with other sections than a worker's. */
  sectionOptions?: readonly SectionOption[];
  form: KeptFormState<V>;
  /** Something is being saved: nothing can be typed, and the sheet stays. */
  busy: boolean;
  /** Nobody knows yet whether it was saved: only what would be typed now is kept out. */
  inDoubt: boolean;
  canSave: boolean;
  onSave(options: { closeAfterSave: boolean }): void;
  /** These two must ask first when something is unsaved. */
  onClose(): void;
  onSelectSection?(key: string): void;
  className?: string;
  /** How the last save ended. It stands above the buttons, where it is always in sight. */
  notice?: ReactNode;
  /** Below the fields, for what saves by itself. */
  after?: ReactNode;
  children: ReactNode;
}

function startAtTop(section: HTMLElement | null): void {
  if (section?.parentElement) section.parentElement.scrollTop = 0;
}

/** The frame of the editors of workers and companies: one section at a time. */
export function EditorSheet<V extends object>(props: EditorSheetProps<V>) {
  const { title, section, form, busy, canSave, onSelectSection } = props;
  const formId = useId();
  const closes = useRef(false);
  function close(): void {
    if (!busy) props.onClose();
  }
  const submit = (closeAfterSave: boolean) => ({
    type: 'submit' as const,
    form: formId,
    disabled: !canSave && !busy,
    onClick: () => void (closes.current = closeAfterSave),
  });
  return (
    <Sheet
      editor
      height={92}
      handle={false}
      title={title}
      onClose={close}
      data-editor-section={section}
      className={props.className}
      header={
        <header className="shrink-0 border-b border-line pt-1.5 pr-1.5 pb-3 pl-4">
          <div className="flex items-center gap-3">
            <p aria-hidden className="grow truncate text-lg font-semibold">
              {title}
            </p>
            <IconButton icon={CloseIcon} label="Chiudi" disabled={busy} onClick={close} />
          </div>
          {onSelectSection && (
            <EditorSectionPicker
              className="pr-2.5"
              value={section}
              options={props.sectionOptions}
              disabled={busy}
              onValueChange={onSelectSection}
            />
          )}
        </header>
      }
      footer={
        <>
          <div className="w-full empty:hidden">{props.notice}</div>
          <Button variant="plain" className="mr-auto" disabled={busy} onClick={close}>
            Annulla
          </Button>
          <Button {...submit(false)} busy={busy}>
            Salva
          </Button>
          <Button {...submit(true)} variant="filled" disabled={!canSave || busy}>
            Salva e chiudi
          </Button>
        </>
      }
    >
      {/* `relative`, or labels that are only read out would make the whole sheet scroll. */}
      <div key={section} ref={startAtTop} className="relative flex flex-col gap-4 pt-4">
        <KeptForm
          id={formId}
          noValidate
          form={form}
          busy={busy || props.inDoubt}
          locked={!canSave}
          onSubmit={() => props.onSave({ closeAfterSave: closes.current })}
        >
          {props.children}
        </KeptForm>
        {props.after}
      </div>
    </Sheet>
  );
}
