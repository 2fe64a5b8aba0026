/*
 * Two small marks for a collective agreement: one tells where it comes from, the other whether its
 * application to the company was verified. Both work from the given agreement alone.
 */
import { agreementFamilyLabel } from '#features/company-profile/agreements/agreement.records.ts';
import { CheckIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import type { CatalogEntry, CompanyAgreementLink } from './ccnl.records.ts';

export function AgreementSourceBadge({
  agreement,
  primary,
}: {
  agreement: CatalogEntry;
  primary?: boolean;
}) {
  // A CNEL code wins over everything else; primary matters only for an entry without one.
  if (agreement.cnel_code) return <Chip tone="sky">CNEL {agreement.cnel_code}</Chip>;
  return <Chip>{primary ? 'CCNL' : agreementFamilyLabel(agreement.agreement_family)}</Chip>;
}

export const AgreementStatusBadge = ({ agreement }: { agreement: CompanyAgreementLink }) =>
  agreement.status === 'verified' ? (
    <StatusPill tone="green" icon={CheckIcon}>
      Applicazione verificata
    </StatusPill>
  ) : (
    <StatusPill tone="sky">{"Dichiarato dall'azienda"}</StatusPill>
  );
