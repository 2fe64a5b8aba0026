/*
 * Puts one structured list of the profile into an editor sheet, with a form per item, a button to
 * add items and a preview of their attachments. useListForm owns the draft, and this component
 * connects it to the sheet, the item forms and the editor's save. Closing the sheet and moving to
 * another section both go through draft.leave, so neither bypasses the draft. Saving needs a
 * changed draft that is not busy and an editor that is not locked.
 */
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { counted } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { AddIcon } from '#ui/icons.ts';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import type { OwnerVisit } from '../owner/owner.records.ts';
import type { WorkerEditor } from '../owner/useWorkerEditorData.ts';
import { EditorSheet } from '../quick/EditorSheet.tsx';
import { structuredListTitles } from '../quick/sections.records.ts';
import { AttachmentPreview } from './AttachmentPreview.tsx';
import { itemForms } from './itemForms.tsx';
import { type ListFormOptions, useListForm } from './useListForm.ts';

interface StructuredSectionsEditorProps
  extends Pick<ListFormOptions, 'acting' | 'service' | 'list' | 'proofs'> {
  editor: WorkerEditor;
  visit: OwnerVisit;
}

/** One of the six lists of a profile, edited item by item and saved whole. */
export function StructuredSectionsEditor(props: StructuredSectionsEditorProps) {
  const { acting, service, list, proofs, editor, visit } = props;
  const { profile, onClose } = visit;
  // The draft stores nothing by itself: its save goes out through editor.save, the same editor
  // whose phase and lock steer the sheet below.
  const draft = useListForm({ acting, service, profile, list, proofs, onSave: editor.save });
  const { form, items, busy, actions, mediaPolicy } = draft;

  const cards = useRef<HTMLUListElement>(null);
  /** The new item is the last, which in a long list is far from the button. */
  function add(): void {
    // Forces the new card into the page before the next line looks for it. Without it
    // lastElementChild would still be the previous card, and for the first item there would be no
    // list element at all.
    flushSync(draft.add);
    const card = cards.current?.lastElementChild;
    // With 'nearest' the sheet scrolls only as far as needed, and not at all when the card is
    // already in view.
    card?.scrollIntoView({ block: 'nearest' });
    // Takes the first input or select of the card. The delete button comes earlier in the card but
    // does not match, so it never gets the focus.
    card?.querySelector<HTMLElement>('input, select')?.focus();
  }

  const label = structuredListTitles[list];
  // Looked up in a fixed table, so the component type stays the same from render to render. A
  // component created here would remount every card at each keystroke and lose the focus.
  const ItemForm = itemForms[list];
  return (
    <>
      <EditorSheet
        title={`Modifica ${label.toLowerCase()}`}
        section={`structured:${list}`}
        className="worker-structured-dialog"
        form={form}
        busy={busy}
        inDoubt={editor.phase === 'uncertain'}
        canSave={draft.isDirty && !busy && !editor.isLocked}
        onSave={({ closeAfterSave }) => draft.save(closeAfterSave ? onClose : undefined)}
        onClose={() => draft.leave(onClose)}
        onSelectSection={(key) => draft.leave(() => visit.selectSection(key))}
        notice={<EditorNotice editor={editor} error={draft.fault ?? ''} />}
      >
        <p className="text-muted">
          {list === 'education'
            ? 'Gestisci i tuoi titoli di studio, i risultati e i relativi documenti.'
            : 'Aggiorna soltanto questa sezione del profilo.'}
        </p>
        <SectionHeading
          level={3}
          text={counted(items.length, 'elemento', 'elementi')}
          action={
            <Button icon={AddIcon} onClick={add}>
              Aggiungi
            </Button>
          }
        >
          {list === 'education' ? 'Percorsi formativi' : label}
        </SectionHeading>
        {items.length === 0 ? (
          <FirstItemButton onClick={add} />
        ) : (
          <ul ref={cards} className="flex flex-col gap-3">
            {items.map((item, index) => (
              <ItemForm key={item.id ?? index} {...{ item, index, actions, mediaPolicy }} />
            ))}
          </ul>
        )}
      </EditorSheet>
      {draft.preview && <AttachmentPreview {...draft.preview} onClose={draft.closePreview} />}
    </>
  );
}

/**
 * Replaces the list while it is empty and runs the same `add` as the button in the heading, so the
 * first item gets the focus too.
 */
function FirstItemButton({ onClick }: { onClick(): void }) {
  return (
    <button
      type="button"
      className="ql-press flex flex-col items-center gap-1 rounded-lg border border-dashed border-field px-6 py-10"
      onClick={onClick}
    >
      <span className="mb-2 flex size-12 items-center justify-center rounded-full bg-sky-tint text-sky-ink">
        <AddIcon />
      </span>
      <span className="text-base font-semibold">Aggiungi il primo elemento</span>
      <span className="text-muted">
        Puoi aggiungere titoli di studio, voti e relativi documenti.
      </span>
    </button>
  );
}
