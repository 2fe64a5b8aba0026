/*
 * Builds the profile tab from the company's public data. Projects, needs and section grants are
 * narrowed to what is allowed, then handed to `ManagedCompanyProfileSections`; the reality card
 * and the collective agreements are put together first and passed in as ready content.
 */
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { CollectiveAgreementsList } from '../agreements/CollectiveAgreementsList.tsx';
import { RealityCardProfileEntry } from '../reality/RealityCardProfileEntry.tsx';
import { realityAnchor } from '../reality/realityLabels.records.ts';
import type { InterestRuntime } from '../sections/items.records.ts';
import { ManagedCompanyProfileSections } from '../sections/ManagedCompanyProfileSections.tsx';
import { type CompanyPublicProjection, companySectionKeys } from './projection.records.ts';
import { allowedParts, type CompanyProfileRuntime, isOwnCompany } from './runtime.records.ts';

interface CardsProps {
  runtime: CompanyProfileRuntime;
  data: CompanyPublicProjection;
  interest: InterestRuntime;
}

/** The tab "Profilo": only what the backend granted in so many words is shown. */
export function CompanyPublicCards({ runtime, data, interest }: CardsProps) {
  const allowed = allowedParts(runtime, data);
  const { projects, needs } = data.publicData;
  // A grant that is missing, null or merely truthy becomes false, so every known section gets a
  // plain yes or no.
  const grants = companySectionKeys.map((key) => [key, data.sectionAccess[key] === true]);
  return (
    <ManagedCompanyProfileSections
      publicView
      isOwnPreview={isOwnCompany(runtime)}
      company={data.company}
      publicData={{ projects: allowed.projects ? projects : [], needs: allowed.needs ? needs : [] }}
      sectionAccess={Object.fromEntries(grants)}
      realityContent={realityContentOf(data)}
      interestRuntime={interest}
    />
  );
}

/**
 * Has three outcomes: the reality card with any agreements inside it, a card of agreements alone,
 * or false when there is neither.
 */
function realityContentOf({
  reality,
  company,
  counts,
  collective_agreements,
}: CompanyPublicProjection) {
  // The heading is one level lower when the agreements sit inside the reality card, and level 2
  // when they stand alone.
  const agreements = collective_agreements.length > 0 && (
    <section aria-label="CCNL pubblici" className="flex flex-col gap-2">
      <SectionHeading level={reality?.available ? 3 : 2}>Contratti applicati</SectionHeading>
      <CollectiveAgreementsList agreements={collective_agreements} />
    </section>
  );
  if (!reality?.available) {
    return (
      agreements && (
        <Card id={realityAnchor} className="ql-company-anchor">
          {agreements}
        </Card>
      )
    );
  }
  // Spread after `reality` below, so it replaces any evidence that came with it. The count is
  // undefined when the company has no `counts`.
  const evidence = {
    company_identity: company.is_verified ? 'verified' : 'self_declared',
    public_projects: { count: counts?.projects },
  };
  return <RealityCardProfileEntry payload={{ ...reality, evidence }} ccnlContent={agreements} />;
}
