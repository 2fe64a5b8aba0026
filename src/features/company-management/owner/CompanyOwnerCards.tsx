/*
 * Renders the cards of a company profile for the team that manages it. The page object brings the
 * company, the permissions and the section editors, which are passed down to the cards. Clicks
 * travel the other way: a handler gives `open` a description of the dialog wanted, and no dialog
 * is rendered here. Conditions fills the reality slot and nests the agreements card inside it once
 * there is reality data.
 */
import { RealityCardProfileEntry } from '#features/company-profile/reality/RealityCardProfileEntry.tsx';
import { ManagedCompanyProfileSections } from '#features/company-profile/sections/ManagedCompanyProfileSections.tsx';
import { hasActiveVerifiedBadge } from '#features/company-profile/hero/companyIdentity.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { TestIcon } from '#ui/icons.ts';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { CompanyCollectionProfileCard } from '../collections/CompanyCollectionProfileCard.tsx';
import { CcnlSummaryCard } from '../reality/CcnlSummaryCard.tsx';
import type { CompanySection } from './owner.records.ts';
import type { OwnerPage } from './useOwnerPage.ts';

/** The tab "Profilo": the visitors' cards, with the hidden ones and the ways into their editors. */
export function CompanyOwnerCards({ page, active }: { page: OwnerPage; active: boolean }) {
  const { company, permissions, sections, editor, runtime, open } = page;
  const { agenda, practicalTests, endorsements } = runtime.parts;
  const isOwner = permissions.role === 'owner';
  // Returns a handler, so calling `opens('culture')` while rendering opens nothing until the
  // click.
  const opens = (section: CompanySection) => () => open({ kind: 'section', section });
  // The one `kind` picks both the editor and the sheet to open, so a card and its sheet cannot end
  // up on different collections.
  const collection = (kind: 'projects' | 'needs') => (
    <CompanyCollectionProfileCard kind={kind} editor={sections[kind]} onManage={opens(kind)} />
  );
  // Feeds the outer condition as well as the button. For a role other than owner with no practical
  // tests, both sides are falsy and the titled card is left out, instead of standing there empty.
  const hasEndorsements = isOwner && endorsements !== undefined;
  return (
    <>
      <ManagedCompanyProfileSections
        company={{ ...company, contact_info: { email: company.email, phone: company.phone } }}
        isOwner={isOwner}
        canEditProfile={permissions.can_edit_profile}
        contactDescription="Contatti aziendali. La visibilità ai visitatori dipende dalle impostazioni Privacy."
        realityContent={<Conditions page={page} />}
        agendaContent={isOwner && agenda?.({ active })}
        collectionContent={{ projects: collection('projects'), needs: collection('needs') }}
        onManageCulture={opens('culture')}
        onSaveCompany={(change) => editor.saveInPlace(({ company: latest }) => change(latest))}
        isSaving={editor.saving}
      />
      {(practicalTests || hasEndorsements) && (
        <SectionCard
          icon={TestIcon}
          title="Valutazioni professionali"
          text="Prove pratiche e competenze confermate."
        >
          <div className="flex flex-wrap gap-2">
            {practicalTests?.({ active })}
            {hasEndorsements && (
              <Button onClick={() => open({ kind: 'endorsements' })}>Conferme inviate</Button>
            )}
          </div>
        </SectionCard>
      )}
    </>
  );
}

function Conditions({ page: { company, permissions, sections, open } }: { page: OwnerPage }) {
  const reality = sections.reality.data;
  // Without the permission the card receives `undefined` in place of a handler. The two callers
  // ask different permissions: identity management for the agreements, the reality data's own
  // `can_edit` for the reality card.
  const opensIf = (isAllowed: boolean, section: CompanySection) =>
    isAllowed ? () => open({ kind: 'section', section }) : undefined;
  const agreements = (
    <CcnlSummaryCard
      editor={sections.ccnl}
      onManage={opensIf(permissions.can_manage_identity, 'ccnl')}
    />
  );
  // The agreements do not depend on the reality data, so they are shown alone while there is none.
  if (!reality) return agreements;
  // This evidence is worked out from the company's badge, not read from the reality data.
  const company_identity = hasActiveVerifiedBadge(company) ? 'verified' : 'self_declared';
  return (
    <RealityCardProfileEntry
      payload={{ available: true, card: reality.card, evidence: { company_identity } }}
      sectionVisibility={sections.realityAudience}
      onManage={opensIf(reality.permissions.can_edit, 'reality')}
      ccnlContent={agreements}
    />
  );
}
