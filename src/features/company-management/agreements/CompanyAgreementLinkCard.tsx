import { webAddress } from '#core/routing/address.ts';
import { AgreementDetails } from '#features/company-profile/agreements/AgreementDetails.tsx';
import {
  agreementFamilyLabel,
  formatEuroAmount,
  hasVerifiedEconomicData,
} from '#features/company-profile/agreements/agreement.records.ts';
import { AgreementValueTile } from '#features/company-profile/agreements/CollectiveAgreementCard.tsx';
import type { CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { DeleteIcon, EditIcon, ExternalIcon, PrivateIcon, PublicIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { useDelayedRead } from '../section/useDelayedRead.ts';
import { AgreementSourceBadge, AgreementStatusBadge } from './AgreementBadges.tsx';
import { type CompanyAgreementLink, hasLevels } from './ccnl.records.ts';
import type { CcnlEditor } from './useCollectiveAgreements.ts';

interface LinkCardProps {
  link: CompanyAgreementLink;
  canEdit: boolean;
  busy: boolean;
  onCatalog: CcnlEditor['catalog'];
  onEdit(): void;
  onRemove(): void;
}

export function CompanyAgreementLinkCard({
  link,
  canEdit,
  busy,
  onCatalog,
  onEdit,
  onRemove,
}: LinkCardProps) {
  const { is_primary, agreement_family: family, application_scope } = link;
  const name = link.agreement_name ?? link.agreement.name ?? '';
  const invitation = hasLevels(link) ? 'Vedi livelli e fonte' : 'Vedi dettagli e fonte';
  return (
    <article aria-label={name} className="overflow-hidden rounded-lg border border-line bg-surface">
      <div className="flex flex-col gap-2 p-3 wrap-anywhere">
        <div className="flex items-center gap-1.5">
          <div className="flex min-w-0 grow flex-wrap gap-1.5">
            <AgreementSourceBadge agreement={link.agreement} primary={is_primary} />
            {is_primary && <Chip>CCNL principale</Chip>}
          </div>
          {canEdit && link.status !== 'suspended' && (
            <div className="-m-2 flex">
              <IconButton
                icon={EditIcon}
                label={`Modifica ${name}`}
                disabled={busy}
                onClick={onEdit}
              />
              <IconButton
                icon={DeleteIcon}
                tone="red"
                label={`Rimuovi ${name}`}
                disabled={busy}
                onClick={onRemove}
              />
            </div>
          )}
        </div>
        <div>
          <p className="font-semibold text-pretty">{name}</p>
          {!is_primary && family && (
            <p className="text-xs text-muted">{agreementFamilyLabel(family)}</p>
          )}
        </div>
        {link.company_agreement_present && (
          <p>
            <span className="text-muted">Accordo aziendale:</span>{' '}
            {link.company_agreement_note || 'Presente'}
          </p>
        )}
        {application_scope && (
          <p>
            <span className="text-muted">Ambito di applicazione:</span> {application_scope}
          </p>
        )}
        <div className="flex flex-wrap gap-1.5">
          <AgreementStatusBadge agreement={link} />
          <StatusPill icon={link.is_public ? PublicIcon : PrivateIcon}>
            {link.is_public ? 'Pubblico' : 'Privato'}
          </StatusPill>
        </div>
        {link.catalog_changed && (
          <Note tone="amber" aria-live="polite">
            Il catalogo è cambiato: conferma nuovamente i dati prima della verifica.
          </Note>
        )}
      </div>
      <AgreementDetails invitation={invitation}>
        <Details link={link} onCatalog={onCatalog} />
      </AgreementDetails>
    </article>
  );
}

function Details({ link, onCatalog }: Pick<LinkCardProps, 'link' | 'onCatalog'>) {
  const { collective_agreement_id } = link;
  const include_levels = hasLevels(link);
  const { value: page, failed } = useDelayedRead(
    `${collective_agreement_id} ${link.record_version}`,
    0,
    () =>
      onCatalog({
        collective_agreement_id,
        include_levels,
        include_non_primary: true,
        current_only: false,
        limit: 1,
      }),
  );
  if (failed) return <ErrorBox>Dettagli non disponibili. Chiudi e riapri per riprovare.</ErrorBox>;
  if (!page) return <Loading />;
  const { scope_description, source_url } = page.agreements[0] ?? link.agreement;
  const levels = page.levels_by_agreement?.[collective_agreement_id] ?? [];
  const source = webAddress(source_url);
  return (
    <>
      {scope_description && <p className="text-muted">{scope_description}</p>}
      {include_levels && levels.map((level) => <Level key={level.id} level={level} />)}
      {include_levels && levels.length === 0 && (
        <p>I livelli economici verificati non sono ancora disponibili per questo CCNL.</p>
      )}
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

function Level({ level }: { level: CcnlLevelRow }) {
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
          {isVerified ? 'Dato verificato' : 'In revisione'}
        </StatusPill>
      </div>
      <dl className="grid gap-1 sm:grid-cols-2">
        <AgreementValueTile
          label="Minimo mensile"
          value={formatEuroAmount(level.minimum_monthly_gross)}
        />
        <AgreementValueTile
          label="Minimo annuale"
          value={formatEuroAmount(level.minimum_annual_gross)}
        />
      </dl>
    </div>
  );
}
