/*
 * Draws one agreement of the company as a card: its marks, scope, status and privacy, with edit
 * and remove buttons for those who may use them. The card itself needs nothing but the link. The
 * details are a component of their own, which asks the catalogue for the full entry and its pay
 * levels once mounted. What hasLevels says of the link decides both the invitation's wording and
 * whether levels are asked for.
 */
import {
  AgreementCard,
  AgreementCodeBadge,
  AgreementSource,
  AgreementFact,
  AgreementLevel,
} from '#features/company-profile/agreements/AgreementCard.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CheckIcon, DeleteIcon, EditIcon, PrivateIcon, PublicIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { useDelayedRead } from '../section/useDelayedRead.ts';
import { type CompanyAgreementLink, hasLevels } from './ccnl.records.ts';
import type { CcnlEditor } from './useCollectiveAgreements.ts';

interface LinkCardProps {
  link: CompanyAgreementLink;
  canEdit: boolean;
  /**
   * Disables the buttons without hiding them; canEdit decides whether they are there.
   */
  busy: boolean;
  onCatalog: CcnlEditor['catalog'];
  onEdit(): void;
  onRemove(): void;
}

export function CompanyAgreementLinkCard(props: LinkCardProps) {
  const { link, canEdit, busy, onCatalog, onEdit, onRemove } = props;
  // The name held by the link comes first, then that of the catalogue entry. The empty string
  // keeps the button labels from reading "null" or "undefined".
  const name = link.agreement_name ?? link.agreement.name ?? '';
  // A suspended link gets no buttons even for an editor, in step with buildCcnlCommand, which
  // throws for any command on one. A status other than verified is shown as declared by the
  // company.
  return (
    <AgreementCard
      agreement={link}
      name={name}
      className="rounded-lg bg-surface"
      head={
        <div className="flex items-center gap-1.5">
          <div className="flex min-w-0 grow flex-wrap gap-1.5">
            <AgreementCodeBadge
              agreement={link.agreement}
              otherwise={link.is_primary ? 'CCNL' : undefined}
            />
            {link.is_primary && <Chip>CCNL principale</Chip>}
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
      }
      invitation={hasLevels(link) ? 'Vedi livelli e fonte' : 'Vedi dettagli e fonte'}
      details={<Details link={link} onCatalog={onCatalog} />}
    >
      {link.company_agreement_present && (
        <AgreementFact label="Accordo aziendale" text={link.company_agreement_note || 'Presente'} />
      )}
      <AgreementFact label="Ambito di applicazione" text={link.application_scope} />
      <div className="flex flex-wrap gap-1.5">
        {link.status === 'verified' ? (
          <StatusPill tone="green" icon={CheckIcon}>
            Applicazione verificata
          </StatusPill>
        ) : (
          <StatusPill tone="sky">{"Dichiarato dall'azienda"}</StatusPill>
        )}
        <StatusPill icon={link.is_public ? PublicIcon : PrivateIcon}>
          {link.is_public ? 'Pubblico' : 'Privato'}
        </StatusPill>
      </div>
      {link.catalog_changed && (
        <Note tone="amber" aria-live="polite">
          Il catalogo è cambiato: conferma nuovamente i dati prima della verifica.
        </Note>
      )}
    </AgreementCard>
  );
}

function Details({ link, onCatalog }: Pick<LinkCardProps, 'link' | 'onCatalog'>) {
  const { collective_agreement_id } = link;
  // Used for the request and again below, so the remark that no levels are available appears only
  // where levels were asked for.
  const include_levels = hasLevels(link);
  // The key includes the link's version: when a change raises it from 3 to 4, the key differs and
  // the details are not taken from the earlier read. The filters are wide on purpose, since the
  // linked agreement may be supplementary or no longer in force, and the search's own filters
  // could miss it. One row is enough because the id names a single agreement.
  const {
    value: page,
    failed,
    retry,
  } = useDelayedRead(`${collective_agreement_id} ${link.record_version}`, 0, () =>
    onCatalog({
      collective_agreement_id,
      include_levels,
      include_non_primary: true,
      current_only: false,
      limit: 1,
    }),
  );
  // Failure is looked at first; a failed read without a page would otherwise show as loading, with
  // no way to retry.
  if (failed) return <ErrorBox onRetry={retry}>Dettagli non disponibili.</ErrorBox>;
  if (!page) return <Loading />;
  // The levels come grouped by agreement id. No group for this one gives an empty list, which
  // leads to the remark below instead of an error.
  const levels = page.levels_by_agreement?.[collective_agreement_id] ?? [];
  // If the catalogue returns no row, the entry held by the link still supplies the source.
  return (
    <AgreementSource agreement={page.agreements[0] ?? link.agreement}>
      {include_levels &&
        levels.map((level) => (
          <AgreementLevel
            key={level.id}
            level={level}
            verifiedLabel="Dato verificato"
            minimums={{
              'Minimo mensile': level.minimum_monthly_gross,
              'Minimo annuale': level.minimum_annual_gross,
            }}
          />
        ))}
      {include_levels && levels.length === 0 && (
        <p>I livelli economici verificati non sono ancora disponibili per questo CCNL.</p>
      )}
    </AgreementSource>
  );
}
