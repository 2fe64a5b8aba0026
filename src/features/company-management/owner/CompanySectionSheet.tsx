/*
 * Shows the editor of one company section in a sheet. CompanySectionSheet sets the title, the
 * height and the rule for closing, and SectionEditor maps the section to its component. Some
 * sections work on an editor kept in `sections`, some on the company editor, and team,
 * verification and inbound on a service of their own together with the shared host. While
 * `sections.saving` is set, the sheet does not close.
 */
import type { ReactNode } from 'react';
import { profilePath } from '#core/routing/paths.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CollectiveAgreementsSection } from '../agreements/CollectiveAgreementsSection.tsx';
import { isAppliedLink } from '../agreements/ccnl.records.ts';
import { CompanyCollectionEditor } from '../collections/CompanyCollectionEditor.tsx';
import { InboundRequestsSection } from '../inbound/InboundRequestsSection.tsx';
import { RealityCardEditorPanel } from '../reality/RealityCardEditorPanel.tsx';
import { CompanyTeamSection } from '../team/CompanyTeamSection.tsx';
import { CompanyVerificationSection } from '../verification/CompanyVerificationSection.tsx';
import { CompanyBrandImagesEditor } from './CompanyBrandImagesEditor.tsx';
import { CompanyCultureSectionView } from './CompanyCultureSectionView.tsx';
import { CompanyDataSection } from './CompanyDataSection.tsx';
import { companyEditorSections, type CompanySection } from './owner.records.ts';
import type { OwnerPage } from './useOwnerPage.ts';

interface SheetProps {
  page: OwnerPage;
  section: CompanySection;
}

/** Closing it loses nothing: the forms of all sections are kept. */
export function CompanySectionSheet({ page, section }: SheetProps) {
  const [title, description] = companyEditorSections[section];
  // These two leave the height unset; the other sections ask for 92.
  const isShort = section === 'brand' || section === 'culture';
  // The saving flag is tested in `onClose` as well as in `closeDisabled`, so a request to close
  // that arrives during a save is dropped.
  return (
    <Sheet
      editor
      height={isShort ? undefined : 92}
      {...{ title, description }}
      closeDisabled={page.sections.saving}
      onClose={() => page.sections.saving || page.open(null)}
    >
      {/* `relative`, or labels that are only read out would make the whole sheet scroll. */}
      <div className="relative">
        <SectionEditor page={page} section={section} />
      </div>
    </Sheet>
  );
}

function SectionEditor({ page, section }: SheetProps): ReactNode {
  const { company, permissions, editor, runtime, sections, open } = page;
  const { onSavingChange } = sections;
  // The callback is spread in after the host, so it wins over one of the same name there.
  const own = { ...sections.host, onSavingChange };
  // Used by two cases: alone for 'ccnl' and inside the reality editor. Both work on
  // `sections.ccnl`, so they share one state. Creating the element mounts nothing until a case
  // returns it.
  const agreements = <CollectiveAgreementsSection editor={sections.ccnl} />;
  switch (section) {
    case 'identity':
      // Without the permission this is false and the sheet's body stays empty. The tools strip
      // gives its tile no handler in that case.
      return permissions.can_manage_identity && <CompanyDataSection {...{ company, editor }} />;
    case 'culture':
      return (
        <CompanyCultureSectionView
          {...{ company, editor }}
          canEdit={permissions.can_edit_profile}
        />
      );
    case 'brand':
      return <CompanyBrandImagesEditor page={page} />;
    case 'reality':
      // `hasAgreement` is undefined until the agreements are there, and false for an empty list,
      // so the panel can tell the two apart.
      return (
        <RealityCardEditorPanel
          editor={sections.reality}
          sectionVisibility={sections.realityAudience}
          ccnlContent={agreements}
          hasAgreement={sections.ccnl.data?.agreements.some(isAppliedLink)}
          onClose={() => open(null)}
        />
      );
    case 'ccnl':
      return agreements;
    case 'projects':
    case 'needs':
      // The key makes React mount a new editor when the section changes between projects and
      // needs. Without it, the same component in the same place would carry its local state from
      // one collection to the other.
      return <CompanyCollectionEditor key={section} kind={section} editor={sections[section]} />;
    case 'team':
      return (
        <CompanyTeamSection
          {...own}
          service={runtime.teamService}
          companyName={company.name || 'questa azienda'}
          ownAlias={runtime.ownAlias}
        />
      );
    case 'verification':
      return <CompanyVerificationSection {...own} service={runtime.verificationService} />;
    case 'inbound':
      return (
        <InboundRequestsSection
          {...own}
          service={runtime.inboundService}
          busy={editor.saving}
          onProfile={(profile) => {
            // A profile without a path leads nowhere. Leaving is held back during a save, just as
            // closing the sheet is.
            const path = profilePath(profile);
            if (path && !sections.saving) runtime.networkRuntime?.onProfile(path);
          }}
        />
      );
  }
}
