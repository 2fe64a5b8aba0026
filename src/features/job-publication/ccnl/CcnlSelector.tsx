import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { useFailedRead } from '#core/hooks/useFailedRead.ts';
import type { FieldErrors } from '#features/job-publication/rules/conditions.records.ts';
import { employmentRegimes } from '#features/job-publication/rules/modes.records.ts';
import type { CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { CcnlAgreementCard, CcnlLevelCard } from './CcnlCards.tsx';
import { formatCcnlDate, formatCcnlEuro } from './catalogState.records.ts';
import { type CcnlCatalogOptions, useCcnlCatalog } from './useCcnlCatalog.ts';

interface CcnlSelectorProps extends CcnlCatalogOptions {
  nonApplicabilityReason: string;
  onNonApplicabilityReasonChange(reason: string): void;
  onConfigureCcnl(): void;
  disabled: boolean;
  errors: FieldErrors;
}

export function CcnlSelector(props: CcnlSelectorProps) {
  const { employmentRegime, disabled, errors } = props;
  const catalog = useCcnlCatalog(props);
  const regime = employmentRegimes.find(({ id }) => id === employmentRegime);
  const isSubordinate = employmentRegime === 'subordinate';
  const isCompany = props.actorType === 'company';
  return (
    <div className="flex flex-col gap-4">
      <div className="rounded-md bg-sunken p-3">
        <p className="text-xs text-muted">Tipo di rapporto</p>
        <p className="font-semibold">{regime?.label ?? 'Rapporto da definire'}</p>
        {regime && <p className="text-muted">{regime.explanation}</p>}
      </div>
      {isSubordinate && !isCompany && (
        <Note tone="amber" title="Serve un profilo azienda">
          Il CCNL è collegato al datore di lavoro. Passa al contesto azienda oppure scegli il
          rapporto realmente applicabile.
        </Note>
      )}
      {isSubordinate && isCompany && !catalog.date && (
        <Note role="status">
          Inserisci prima una data valida per vedere i CCNL e i livelli applicabili.
        </Note>
      )}
      {catalog.enabled && <CatalogChoices {...props} catalog={catalog} />}
      {employmentRegime === 'other' && (
        <TextArea
          data-publication-field="ccnl_not_applicable_reason"
          label="Perché il CCNL non si applica?"
          placeholder="Spiega il tipo di rapporto e il motivo in parole semplici."
          value={props.nonApplicabilityReason}
          disabled={disabled}
          error={errors.ccnl_not_applicable_reason}
          onChange={({ target }) => props.onNonApplicabilityReasonChange(target.value)}
        />
      )}
    </div>
  );
}

function CatalogChoices({
  catalog,
  disabled,
  errors,
  ...props
}: CcnlSelectorProps & { catalog: ReturnType<typeof useCcnlCatalog> }) {
  const { agreements, chosen, levels, level } = catalog;
  const levelError = errors.collective_agreement_level_id;
  const configure = (
    <Button size="sm" variant="outline" onClick={props.onConfigureCcnl}>
      Configura CCNL
    </Button>
  );
  return (
    <>
      <p className="text-muted">
        Minimi e livelli validi alla data {formatCcnlDate(catalog.date)}.
      </p>
      <CatalogField
        name="collective_agreement_id"
        label="CCNL applicato"
        read={catalog.agreementsRead}
        failure="Non è stato possibile caricare i CCNL. Le tue scelte sono conservate."
        // Until the agreement is known there is no field for its level.
        error={errors.collective_agreement_id ?? (chosen ? undefined : levelError)}
        empty={
          <Note tone="amber" title="Nessun CCNL configurato" actions={configure}>
            Prima collega il contratto realmente applicato nella Company Ririzud Izad.
          </Note>
        }
      >
        {agreements.length > 0 && (
          <Select
            label="CCNL applicato"
            value={props.collectiveAgreementId}
            disabled={disabled}
            error={errors.collective_agreement_id}
            onChange={({ target }) => {
              props.onAgreementChange(agreements.find(({ id }) => id === target.value) ?? null);
              props.onLevelChange(null);
            }}
          >
            <option value="">Seleziona il CCNL</option>
            {agreements.map(({ id, cnel_code, short_name, name }) => (
              <option key={id} value={id}>
                {[cnel_code, short_name || name].filter(Boolean).join(' · ') || 'CCNL'}
              </option>
            ))}
          </Select>
        )}
      </CatalogField>
      {chosen && <CcnlAgreementCard agreement={chosen} />}
      {chosen?.company_link?.catalog_changed && (
        // Reading the catalogue again would not help: only the company can confirm its agreement.
        <Note tone="amber" title="Questo CCNL è cambiato" actions={configure}>
          Prima di pubblicare, l’azienda deve confermarlo di nuovo. La bozza resta qui.
        </Note>
      )}
      {chosen && (
        <CatalogField
          name="collective_agreement_level_id"
          label="Livello di inquadramento"
          read={catalog.levelsRead}
          failure="Non è stato possibile caricare i livelli. La tua scelta è conservata."
          error={levelError}
          empty={
            <Note tone="amber" title="Livelli non ancora verificati">
              {
                "Questo CCNL non può ancora essere usato per pubblicare un annuncio subordinato. Serve completare l'importazione della tabella retributiva ufficiale."
              }
            </Note>
          }
        >
          {levels.length > 0 && (
            <Select
              label="Livello di inquadramento"
              aria-label="Livello CCNL"
              value={props.levelId}
              disabled={disabled}
              error={levelError}
              onChange={({ target }) =>
                props.onLevelChange(levels.find(({ id }) => id === target.value) ?? null)
              }
            >
              <option value="">Seleziona il livello</option>
              {levels.map((row) => (
                <option key={row.id} value={row.id}>
                  {levelEntry(row)}
                </option>
              ))}
            </Select>
          )}
        </CatalogField>
      )}
      {level && <CcnlLevelCard level={level} />}
    </>
  );
}

function levelEntry(level: CcnlLevelRow): string {
  const monthly = formatCcnlEuro(level.minimum_monthly_gross);
  const annual = formatCcnlEuro(level.minimum_annual_gross);
  const minimum = monthly ? `${monthly}/mese` : annual && `${annual}/anno`;
  return [level.level_code, level.level_name, minimum].filter(Boolean).join(' · ');
}

interface CatalogFieldProps {
  name: string;
  label: string;
  read: UseQueryResult;
  failure: string;
  error: string | undefined;
  empty: ReactNode;
  /** The drop-down, if the read gave something to choose. */
  children: ReactNode;
}

function CatalogField({ name, label, read, failure, error, empty, children }: CatalogFieldProps) {
  const { hasFailed, busy } = useFailedRead(read);
  if (read.isSuccess && children) return <div data-publication-field={name}>{children}</div>;
  return (
    <div data-publication-field={name} className="flex flex-col gap-1.5">
      <p className="font-semibold">{label}</p>
      {hasFailed && (
        <ErrorBox unasked busy={busy} onRetry={() => void read.refetch()}>
          {failure}
        </ErrorBox>
      )}
      {read.isPending && !hasFailed && <Loading />}
      {read.isSuccess && empty}
      {error && <p className="text-xs text-danger">{error}</p>}
    </div>
  );
}
