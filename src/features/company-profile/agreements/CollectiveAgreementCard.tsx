import { webAddress } from '#core/routing/address.ts';
import { Button } from '#ui/commands/Button.tsx';
import { AgreementIcon, DocumentIcon, ExternalIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { AgreementDetails } from './AgreementDetails.tsx';
import {
  agreementFamilyLabel,
  formatAgreementSourceDate,
  formatEuroAmount,
  hasVerifiedEconomicData,
  type PublicAgreementLevel,
  type PublicCollectiveAgreement,
  showsLevels,
} from './agreement.records.ts';

interface AgreementProps {
  agreement: PublicCollectiveAgreement;
}

export function CollectiveAgreementCard({ agreement }: AgreementProps) {
  const { is_primary: isPrimary, agreement_family: family, application_scope, levels } = agreement;
  const Sign = isPrimary ? AgreementIcon : DocumentIcon;
  const sourceDate = formatAgreementSourceDate(agreement.source_updated_at);
  const invitation = showsLevels(agreement)
    ? `Vedi livelli e fonte${levels.length > 0 ? ` (${levels.length})` : ''}`
    : 'Vedi dettagli e fonte';
  return (
    <article
      aria-label={agreement.name ?? undefined}
      className="overflow-hidden rounded-md border border-line"
    >
      <header className="flex flex-col gap-2 p-3">
        <div className="flex flex-wrap items-center gap-1.5">
          <Sign className="mr-1 shrink-0 text-muted" />
          <AgreementCodeBadge agreement={agreement} />
          {isPrimary && <Chip>CCNL principale</Chip>}
        </div>
        <div>
          <p className="font-semibold text-pretty">{agreement.name}</p>
          {!isPrimary && family && (
            <p className="text-xs text-muted">{agreementFamilyLabel(family)}</p>
          )}
        </div>
        {application_scope && (
          <p className="wrap-anywhere">
            <span className="text-muted">Ambito di applicazione:</span> {application_scope}
          </p>
        )}
        <div className="flex flex-wrap gap-1.5">
          <CatalogueStatusBadge agreement={agreement} />
          <DeclarationStatusBadge agreement={agreement} />
        </div>
        {sourceDate && <p className="text-xs text-muted">Fonte aggiornata il {sourceDate}</p>}
      </header>
      <AgreementDetails invitation={invitation}>
        <Details agreement={agreement} />
      </AgreementDetails>
    </article>
  );
}

function Details({ agreement }: AgreementProps) {
  const { scope_description, levels } = agreement;
  const source = webAddress(agreement.source_url);
  return (
    <>
      {scope_description && <p className="text-muted">{scope_description}</p>}
      {showsLevels(agreement) &&
        (levels.length > 0 ? (
          levels.map((level) => <Level key={level.id ?? level.level_key} level={level} />)
        ) : (
          <p>La tabella dei livelli economici non è ancora disponibile per questo CCNL.</p>
        ))}
      {source && (
        <Button
          size="sm"
          variant="outline"
          icon={ExternalIcon}
          href={source}
          className="self-start"
        >
          Apri fonte ufficiale CNEL
        </Button>
      )}
    </>
  );
}

function Level({ level }: { level: PublicAgreementLevel }) {
  const { monthly_payments: payments, weekly_hours: hours } = level;
  const isVerified = hasVerifiedEconomicData(level);
  return (
    <div className="flex flex-col gap-2 rounded-md bg-sunken p-3">
      <div className="flex items-start justify-between gap-2">
        <div className="min-w-0">
          <p className="font-semibold">
            {level.level_code} · {level.level_name}
          </p>
          {level.role_summary && <p className="text-xs text-muted">{level.role_summary}</p>}
        </div>
        <StatusPill tone={isVerified ? 'green' : 'amber'}>
          {isVerified ? 'Verificato' : 'In revisione'}
        </StatusPill>
      </div>
      <dl className="grid gap-1 sm:grid-cols-3 sm:gap-3">
        <AgreementValueTile
          label="Minimo mensile lordo"
          value={formatEuroAmount(level.minimum_monthly_gross)}
        />
        <AgreementValueTile
          label="Minimo annuale lordo"
          value={formatEuroAmount(level.minimum_annual_gross)}
        />
        <AgreementValueTile
          label="Minimo orario lordo"
          value={formatEuroAmount(level.minimum_hourly_gross)}
        />
      </dl>
      <p className="text-xs text-muted">
        {payments ? `${payments} mensilità` : 'Mensilità non indicate'}
        {hours ? ` · ${hours} ore settimanali` : ''}
      </p>
    </div>
  );
}

/** One entry of a `dl`. */
export function AgreementValueTile({ label, value }: { label: string; value: string | null }) {
  return (
    <div className="flex items-baseline justify-between gap-x-2 sm:flex-col">
      <dt className="text-xs text-muted">{label}</dt>
      <dd className={value ? 'font-semibold tabular-nums' : 'text-muted'}>
        {value || 'Non disponibile'}
      </dd>
    </div>
  );
}

type BadgeProps<Name extends keyof PublicCollectiveAgreement> = {
  agreement: Pick<PublicCollectiveAgreement, Name>;
};

export const CatalogueStatusBadge = ({ agreement }: BadgeProps<'status'>) =>
  agreement.status === 'official' ? (
    <StatusPill tone="green">Catalogo ufficiale</StatusPill>
  ) : (
    <StatusPill tone="amber">Dati in revisione</StatusPill>
  );

export const DeclarationStatusBadge = ({ agreement }: BadgeProps<'company_declaration_status'>) =>
  agreement.company_declaration_status === 'verified' ? (
    <StatusPill tone="green">Applicazione verificata</StatusPill>
  ) : (
    <StatusPill tone="sky">Applicazione dichiarata</StatusPill>
  );

export const AgreementCodeBadge = ({ agreement }: BadgeProps<'cnel_code' | 'agreement_family'>) =>
  agreement.cnel_code ? (
    <Chip tone="sky">CNEL {agreement.cnel_code}</Chip>
  ) : (
    <Chip>{agreementFamilyLabel(agreement.agreement_family)}</Chip>
  );
