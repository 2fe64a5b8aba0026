/*
 * Shows a company's summary of jobs, applications and contacts to the roles that act for it.
 * Access is decided from the scope first and then from the answer, and both kinds of refusal lead
 * to the same notice. Another error withdraws the figures and offers a retry, so a report and a
 * failure are never on screen together. The screen may also stay mounted in the background: it
 * then keeps its report, but its controls are disabled.
 */
import { useState } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import { hasStatus, offlineText } from '#core/data/refusals.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { contextScopeKey, isActingRole, type ScopeBinding } from '#core/identity/scope.ts';
import type { ParkRef } from '#core/identity/screenRuntime.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { Button } from '#ui/commands/Button.tsx';
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { type AnalyticsPeriod, analyticsPeriods } from './analytics.records.ts';
import { FiguresPage, FiguresSkeleton } from './FiguresPage.tsx';
import { IntelligenceReport } from './IntelligenceReport.tsx';

interface IntelligenceProps extends ScopeBinding {
  service: Pick<CompanyOperations, 'getCompanyIntelligenceData'>;
  notificationService: NotificationEvents;
  /**
   * False while the screen is kept but not in front. It gates the resource's activity and the
   * controls, not whether a report already held is shown.
   */
  foreground: boolean;
  canParkRef?: ParkRef;
}

export default function CompanyIntelligenceScreen(props: IntelligenceProps) {
  const { accountId, scope, service, notificationService, foreground } = props;
  const isOnline = useOnline();
  const [days, setDays] = useState<AnalyticsPeriod>(30);
  // The assertion only quiets the type here. The value is put to use in the read and in the hint
  // subscription, both of which belong to a resource whose key is null outside a company context.
  const companyId = scope.context_id!;
  // Sent with both the read and the subscription, so the two name the same expected account.
  const pinned = { expected_account_id: accountId! };
  const scopeKey = contextScopeKey(accountId, scope);
  // Both halves are needed: a personal context is refused whatever its role, and so is a company
  // member whose role is not an acting one.
  const isAllowed = scope.context_type === 'company' && isActingRole(scope.role);
  // Without access the key is null, so neither the period nor the foreground flag can name a
  // resource to read. With access the period is part of it, and choosing 90 after 30 moves to
  // another key.
  const { value, error, refreshing, refresh } = useResource({
    key: isAllowed && scopeKey ? `${scopeKey} ${days}` : null,
    active: foreground,
    // Hands the resource's own check on to the service, which can use it to find out whether this
    // read is still the current one.
    read: (assertCurrent) =>
      service.getCompanyIntelligenceData({ companyId, days, ...pinned }, { assertCurrent }),
    // Notification events for this same company serve as hints to the resource. `watch` is spread
    // last, so its fields win over those of the same name above.
    hints: (onHint, watch) =>
      notificationService.subscribeNotificationEvents(onHint, {
        context_type: 'company',
        context_id: companyId,
        ...pinned,
        ...watch,
      }),
  });
  // A 401 or 403 counts like a missing role, because trying again would not help in either case;
  // the notice therefore has no retry button of its own.
  const isForbidden = !isAllowed || hasStatus(401, 403)(error);
  // A refused scope has a null key and may never produce an error. Counting it as failed keeps the
  // page from staying on the loading block and marks it as ready.
  const hasFailed = isForbidden || error !== null;
  // Figures that could not be confirmed are not shown as if they were today's.
  const report = hasFailed ? null : value;
  // Reports true only while figures are held; a loading, failed or forbidden screen reports false.
  useParkable(props.canParkRef, report !== null);

  // Being in front is not enough: the period and refresh controls also need access, since without
  // it there is no key to read under.
  const isInteractive = foreground && isAllowed;
  return (
    <FiguresPage
      overline="Area azienda"
      title="Riepilogo aziendale"
      text="Annunci, candidature e contatti della tua azienda. Qui vedi solo conteggi, senza dati personali dei candidati."
      isReady={hasFailed || report !== null}
    >
      <div className="flex items-end gap-1">
        <Select
          label="Periodo"
          className="grow"
          disabled={!isInteractive}
          value={days}
          onChange={({ target }) => setDays(Number(target.value) as AnalyticsPeriod)}
        >
          {analyticsPeriods.map((period) => (
            <option key={period} value={period}>
              Ultimi {period} giorni
            </option>
          ))}
        </Select>
        <IconButton
          icon={RetryIcon}
          label="Aggiorna dati"
          busy={refreshing}
          disabled={!isInteractive || !(report || hasFailed)}
          onClick={() => void refresh()}
        />
      </div>
      {isForbidden && (
        <Note role="alert" tone="amber" title="Accesso non disponibile">
          Apri un contesto azienda con un ruolo di proprietario, amministratore o selezionatore.
        </Note>
      )}
      {hasFailed && !isForbidden && (
        <Note
          role="alert"
          tone="red"
          title="Non riusciamo a leggere i dati"
          actions={
            <Button
              data-retry
              size="sm"
              variant="outline"
              busy={refreshing}
              onClick={() => void refresh()}
            >
              Aggiorna dati
            </Button>
          }
        >
          {isOnline
            ? 'I dati precedenti sono stati ritirati. Premi Aggiorna dati per riprovare.'
            : offlineText}
        </Note>
      )}
      {report && !foreground && (
        <output className="text-muted">
          Riepilogo conservato. I controlli saranno disponibili quando l'app è di nuovo pronta.
        </output>
      )}
      {report && <IntelligenceReport report={report} />}
      {!report && !hasFailed && (
        <output aria-label="Caricamento riepilogo aziendale" className="flex flex-col gap-3">
          <span className="text-muted">
            <span className="block text-lg font-semibold text-text">
              Preparazione del riepilogo
            </span>
            Attendiamo l'accesso ai dati della tua azienda.
          </span>
          <FiguresSkeleton />
        </output>
      )}
    </FiguresPage>
  );
}
