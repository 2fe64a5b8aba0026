/*
 * Fills AgreementCard for one public agreement. The agreement's fields choose the sign, the chips
 * and the words on the button, while showsLevels decides whether the details hold a pay table.
 * Each level of that table passes through Level, which words its payments and hours and leaves the
 * rest to AgreementLevel.
 */
import { formatNumber } from '#core/display/format.ts';
import { AgreementIcon, DocumentIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import {
  formatAgreementSourceDate,
  type PublicAgreementLevel,
  type PublicCollectiveAgreement,
  showsLevels,
} from './agreement.records.ts';
import {
  AgreementCard,
  AgreementCodeBadge,
  AgreementSource,
  AgreementFact,
  AgreementLevel,
} from './AgreementCard.tsx';

export function CollectiveAgreementCard({ agreement }: { agreement: PublicCollectiveAgreement }) {
  const { is_primary: isPrimary, levels } = agreement;
  const Sign = isPrimary ? AgreementIcon : DocumentIcon;
  // A date that parseInstant turns down gives a falsy value, and the line about the update is left
  // out.
  const sourceDate = formatAgreementSourceDate(agreement.source_updated_at);
  // Governs both the button's words and the table. When false, levels stay out even if the row has
  // some; when true with no levels, a sentence takes the table's place.
  const hasLevels = showsLevels(agreement);
  // Seen only when hasLevels holds: 3 levels give `Vedi livelli e fonte (3)`, and none gives the
  // bare words instead of `(0)`.
  const count = levels.length > 0 ? ` (${levels.length})` : '';
  return (
    <AgreementCard
      agreement={agreement}
      name={agreement.name ?? ''}
      className="rounded-md"
      head={
        <div className="flex flex-wrap items-center gap-1.5">
          <Sign className="mr-1 shrink-0 text-muted" />
          <AgreementCodeBadge agreement={agreement} />
          {isPrimary && <Chip>CCNL principale</Chip>}
        </div>
      }
      invitation={hasLevels ? `Vedi livelli e fonte${count}` : 'Vedi dettagli e fonte'}
      details={
        <AgreementSource agreement={agreement}>
          {hasLevels &&
            levels.map((level) => <Level key={level.id ?? level.level_key} {...level} />)}
          {hasLevels && levels.length === 0 && (
            <p>La tabella dei livelli economici non è ancora disponibile per questo CCNL.</p>
          )}
        </AgreementSource>
      }
    >
      <AgreementFact label="Ambito di applicazione" text={agreement.application_scope} />
      <div className="flex flex-wrap gap-1.5">
        <CatalogueStatusBadge agreement={agreement} />
        <DeclarationStatusBadge agreement={agreement} />
      </div>
      {sourceDate && <p className="text-xs text-muted">Fonte aggiornata il {sourceDate}</p>}
    </AgreementCard>
  );
}

/**
 * Its props are the level's own fields, spread by the caller, so the props object can be passed on
 * whole as `level`.
 */
function Level(level: PublicAgreementLevel) {
  // Zero counts as missing for both. 14 payments and 40 hours read `14 mensilità · 40 ore
  // settimanali`; without hours the dot goes too.
  const { monthly_payments: payments, weekly_hours: hours } = level;
  return (
    <AgreementLevel
      level={level}
      verifiedLabel="Verificato"
      minimums={{
        'Minimo mensile lordo': level.minimum_monthly_gross,
        'Minimo annuale lordo': level.minimum_annual_gross,
        'Minimo orario lordo': level.minimum_hourly_gross,
      }}
    >
      <p className="text-xs text-muted">
        {payments ? `${formatNumber(payments)} mensilità` : 'Mensilità non indicate'}
        {hours ? ` · ${formatNumber(hours)} ore settimanali` : ''}
      </p>
    </AgreementLevel>
  );
}

/**
 * Narrows a badge to the field it reads, so that a caller need not have a whole agreement.
 */
type BadgeProps<Name extends keyof PublicCollectiveAgreement> = {
  agreement: Pick<PublicCollectiveAgreement, Name>;
};

/**
 * The status is free text in the records, so whatever is not exactly `official`, null included,
 * falls to amber.
 */
const CatalogueStatusBadge = ({ agreement }: BadgeProps<'status'>) =>
  agreement.status === 'official' ? (
    <StatusPill tone="green">Catalogo ufficiale</StatusPill>
  ) : (
    <StatusPill tone="amber">Dati in revisione</StatusPill>
  );

/**
 * The records admit only `declared` and `verified`, so the second branch stands for `declared`.
 */
export const DeclarationStatusBadge = ({ agreement }: BadgeProps<'company_declaration_status'>) =>
  agreement.company_declaration_status === 'verified' ? (
    <StatusPill tone="green">Applicazione verificata</StatusPill>
  ) : (
    <StatusPill tone="sky">Applicazione dichiarata</StatusPill>
  );
