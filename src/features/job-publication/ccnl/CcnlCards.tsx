import { formatNumber } from '#core/display/format.ts';
import { webAddress } from '#core/routing/address.ts';
import type { CcnlAgreementRow, CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';
import { ValueTile } from '#features/jobs/cards/ValueTile.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { ExternalIcon, SecurityIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { formatCcnlEuro } from './catalogState.records.ts';

export function CcnlAgreementCard({ agreement }: { agreement: CcnlAgreementRow }) {
  const source = webAddress(agreement.source_url);
  return (
    <div className="flex flex-col items-start gap-2 rounded-md bg-sunken p-3">
      <div className="flex w-full items-center justify-between gap-2">
        <p className="font-semibold">CNEL {agreement.cnel_code}</p>
        {agreement.status === 'official' && (
          <StatusPill tone="green" icon={SecurityIcon}>
            Fonte ufficiale
          </StatusPill>
        )}
      </div>
      <p className="text-muted">{agreement.name}</p>
      {source && (
        <Button size="sm" variant="outline" icon={ExternalIcon} href={source}>
          Apri fonte
        </Button>
      )}
    </div>
  );
}

export function CcnlLevelCard({ level }: { level: CcnlLevelRow }) {
  const { monthly_payments: payments, weekly_hours: hours } = level;
  return (
    <div className="flex flex-col gap-2 rounded-md bg-sunken p-3">
      <p className="font-semibold">Minimo del livello {level.level_code}</p>
      <p className="text-xs text-muted">
        Tabella a tempo pieno. Per il part-time il minimo mensile/annuo è proporzionato alle ore
        dichiarate; il controllo non sostituisce una verifica della busta paga.
      </p>
      <div className="grid grid-cols-2 gap-2">
        <ValueTile
          label="Mensile lordo"
          value={formatCcnlEuro(level.minimum_monthly_gross) ?? 'Non disponibile'}
        />
        <ValueTile
          label="Annuale lordo"
          value={formatCcnlEuro(level.minimum_annual_gross) ?? 'Non disponibile'}
        />
      </div>
      <p className="text-xs text-muted">
        {payments ? `${formatNumber(payments)} mensilità` : 'Mensilità non indicate'}
        {hours ? ` · ${formatNumber(hours)} ore settimanali` : ''}
      </p>
    </div>
  );
}
