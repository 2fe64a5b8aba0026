/*
 * Turns the page's single dialog value into the sheet or modal on screen. The switch on
 * `dialog.kind` picks the component and passes it what it needs from the page. Control returns
 * through `open`: null closes, and another value replaces the current dialog, as the sharing sheet
 * does to reach the layout.
 */
import type { ReactNode } from 'react';
import { ImagePreviewDialog } from '#features/company-profile/page/ImagePreviewDialog.tsx';
import { OwnerNetworkSheet } from '#features/profile/owner/OwnerNetworkSheet.tsx';
import { CompanySharingSheet } from '../sharing/CompanySharingSheet.tsx';
import { LayoutPersonaliser } from '../sharing/LayoutPersonaliser.tsx';
import { CompanySectionSheet } from './CompanySectionSheet.tsx';
import type { CompanyDialog } from './owner.records.ts';
import type { OwnerPage } from './useOwnerPage.ts';
import { ProfileQuickEditModal } from './ProfileQuickEditModal.tsx';

/** What is open over the page. No read closes it, and no failed save. */
export function CompanyOwnerDialogs(props: { page: OwnerPage; dialog: CompanyDialog }): ReactNode {
  const { page, dialog } = props;
  const { company, editor, runtime, open } = page;
  const { networkRuntime, connectionCount, active } = runtime;
  // The section sheet does not take this handler. It gets the whole page and calls `open(null)`
  // itself, because it holds closing back during a save.
  const onClose = () => open(null);
  switch (dialog.kind) {
    case 'section':
      return <CompanySectionSheet page={page} section={dialog.section} />;
    case 'quick':
      return <ProfileQuickEditModal {...{ company, editor, runtime, onClose }} />;
    case 'sharing':
      return (
        <CompanySharingSheet
          {...{ company, editor, onClose }}
          panel={dialog.panel}
          onPersonalize={() => open({ kind: 'layout' })}
        />
      );
    case 'layout':
      return <LayoutPersonaliser {...{ company, editor, onClose }} />;
    case 'picture':
      return (
        <ImagePreviewDialog
          open
          onOpenChange={onClose}
          imageUrl={page.images[dialog.of]}
          alt={company.name || 'Azienda'}
        />
      );
    // Both kinds are also keys of `runtime.parts`, so one lookup serves the two. A part that is
    // not supplied renders nothing.
    case 'reviews':
    case 'endorsements':
      return runtime.parts[dialog.kind]?.({ active, onClose });
    // Needs the network runtime. The hero offers its connections and radar clicks under the same
    // condition.
    case 'network':
      return (
        networkRuntime && (
          <OwnerNetworkSheet
            runtime={networkRuntime}
            metric={dialog.metric}
            {...{ connectionCount, onClose }}
          />
        )
      );
  }
}
