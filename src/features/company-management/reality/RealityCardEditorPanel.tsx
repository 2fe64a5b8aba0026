/*
 * Shows the editor of a company's card once the card has been read. The section state comes in as
 * `editor`: SectionFrame turns its phases into loading and failure messages, and the form is
 * rendered only when there is data. What the form sends goes back through `editor.mutate`.
 */
import type { ReactNode } from 'react';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionFrame } from '../section/SectionFrame.tsx';
import { RealityCardEditorForm } from './RealityCardEditorForm.tsx';
import type { RealityEditor } from './useRealityCard.ts';

/**
 * SectionFrame picks one of the last three by phase. No toolbar is passed to it here, so `refresh`
 * labels only the button in the failure box.
 */
const texts = {
  loading: 'Stiamo recuperando la scheda aziendale.',
  refresh: 'Aggiorna scheda',
  unavailable: 'Condizioni e impegni',
  error: 'Scheda non disponibile per questo accesso.',
  conflict: 'La scheda è cambiata. Aggiorna prima di modificarla.',
  uncertain: 'Verifica il salvataggio prima di riprovare.',
};

interface PanelProps {
  editor: RealityEditor;
  ccnlContent?: ReactNode;
  /** Known sooner from the agreements than from the card, which is not read again for them. */
  hasAgreement: boolean | undefined;
  /** The audience of the card's section in the company's sharing settings, where it is known. */
  sectionVisibility?: 'public' | 'followers' | 'private';
  onClose(): void;
}

export function RealityCardEditorPanel({
  editor,
  ccnlContent,
  hasAgreement,
  sectionVisibility,
  onClose,
}: PanelProps) {
  // `hasAgreement` falls back to the card's own policy only while it is undefined. A false from
  // the agreements therefore stands even where `has_active` is still true, which `||` would
  // override.
  return (
    <SectionFrame section={editor} texts={texts}>
      {({ card, permissions, ccnl_policy }) => (
        <>
          {sectionVisibility === 'private' && (
            <Note tone="amber">
              La sezione non è ancora pubblicata nella vetrina. Per mostrarla agli altri, scegli
              Pubblicazione → Ririzud Izad nel profilo aziendale.
            </Note>
          )}
          <RealityCardEditorForm
            formKey={`${editor.formKey} reality`}
            card={card}
            canEdit={permissions.can_edit}
            busy={editor.saving}
            locked={editor.isLocked}
            ccnlContent={ccnlContent}
            hasAgreement={hasAgreement ?? ccnl_policy.has_active}
            onCommand={editor.mutate}
            onClose={onClose}
          />
        </>
      )}
    </SectionFrame>
  );
}
