/*
 * Turns the one open dialog of the owner's page into the component that shows it. `kind` selects
 * the case, and the other members of `dialog` supply what that component needs. Closing is
 * reported through `visit`; nothing here holds state.
 */
import type { ReactNode } from 'react';
import { ImageViewerDialog } from '#ui/overlays/ImageViewer.tsx';
import { ImageReplaceDialog } from '#features/profile/images/ImageReplaceDialog.tsx';
import { StructuredSectionsEditor } from '../lists/StructuredSectionsEditor.tsx';
import { WorkerProfileEditor } from '../quick/WorkerProfileEditor.tsx';
import { WorkerSharingSheet } from '../sharing/WorkerSharingSheet.tsx';
import type { OwnerDialog, OwnerVisit, WorkerOwnerRuntime } from './owner.records.ts';
import { OwnerNetworkSheet } from '#features/profile/owner/OwnerNetworkSheet.tsx';
import type { WorkerEditor } from './useWorkerEditorData.ts';

interface OwnerDialogsProps {
  runtime: WorkerOwnerRuntime;
  editor: WorkerEditor;
  visit: OwnerVisit;
  dialog: OwnerDialog;
}

/** What is open over the page. No read closes it, and no failed save. */
export function OwnerDialogs({ runtime, editor, visit, dialog }: OwnerDialogsProps): ReactNode {
  // `parts` is optional, and so is each part. A missing one gives undefined, which renders
  // nothing.
  const { acting, service, proofs, parts = {}, networkRuntime, connectionCount } = runtime;
  const { onClose } = visit;
  switch (dialog.kind) {
    case 'quick':
      return <WorkerProfileEditor {...{ runtime, editor, visit }} section={dialog.section} />;
    case 'sharing':
      return <WorkerSharingSheet editor={editor} visit={visit} panel={dialog.panel} />;
    case 'structured':
      return (
        <StructuredSectionsEditor
          {...{ acting, service, proofs, editor, visit }}
          list={dialog.list}
        />
      );
    case 'image':
      return (
        <ImageReplaceDialog
          {...{ acting, service, editor, onClose }}
          selection={dialog}
          onSave={(patch, whenLate) => editor.save({ patch }, whenLate)}
        />
      );
    // `open` is constant, so the viewer goes away only when this dialog is no longer rendered.
    case 'picture':
      return <ImageViewerDialog open imageUrl={dialog.url} onOpenChange={onClose} />;
    case 'endorsements':
      return parts.endorsements?.(visit, dialog.of);
    // Both kinds are also the names of their parts, so one lookup serves the two.
    case 'evidence':
    case 'cv':
      return parts[dialog.kind]?.(visit);
    case 'metric': {
      const { metric } = dialog;
      // Reviews come from a part, while the other metrics share the network sheet and show nothing
      // without `networkRuntime`.
      if (metric === 'reviews') return parts.reviews?.(visit);
      return (
        networkRuntime && (
          <OwnerNetworkSheet runtime={networkRuntime} {...{ metric, connectionCount, onClose }} />
        )
      );
    }
  }
}
