/*
 * Shows the signals between a company and a talent in a sheet, and sends new ones or answers. What
 * `useRadarSignals` returns decides what appears: placeholders while loading, a box with a retry
 * on 'error' or 'uncertain', and the cards, pager and possibly the form once there is data. Form
 * and cards both act through `signals.mutate`, and a send names the opportunity only when the
 * draft is linked and a source exists. While a command is saving, the sheet does not close. One
 * left pending disables the steps of the cards and offers to be repeated instead.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { RadarIcon, RetryIcon } from '#ui/icons.ts';
import { Pager } from '#ui/lists/Pager.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { shortPathLabels } from '../radar/radarLabels.records.ts';
import { TwoPlaceholders } from '../radar/RadarPieces.tsx';
import { SignalCard } from './SignalCard.tsx';
import { signalSteps } from './signalCommands.records.ts';
import { type SignalDraft, SignalForm } from './SignalForm.tsx';
import { type RadarSignalsInput, useRadarSignals } from './useRadarSignals.ts';

const pagerLabels = { pages: 'Pagine dei segnali', previous: 'Precedenti', next: 'Successivi' };

interface RadarSignalsDialogProps extends RadarSignalsInput {
  /**
   * Called with false when the sheet is closed, but not while a command is saving.
   */
  onOpenChange(open: boolean): void;
}

export default function RadarSignalsDialog(props: RadarSignalsDialogProps) {
  const { open, onOpenChange, path, scope, workerId, workerName, signalId, source } = props;
  const signals = useRadarSignals(props);
  // Lives here and not in the form, so that it outlasts the form, which goes away whenever `data`
  // is null. It starts unlinked, so an opportunity is named only after its box was ticked.
  const [draft, setDraft] = useState<SignalDraft>({ kind: 'soft_interest', isLinked: false });
  const { phase, data, saving, pendingIntent, page } = signals;
  // Sending is for a company that may manage its signals and has no earlier command pending; a
  // second signal could otherwise go out before the outcome of the first is known. Without data
  // this is undefined, which hides the form as well. The form also needs a `workerId`, so a list
  // opened without a talent shows signals but cannot send.
  const maySend = data?.canManage && scope.context_type === 'company' && !pendingIntent;

  return (
    <Sheet
      open={open}
      onClose={() => saving || onOpenChange(false)}
      closeLabel="Chiudi segnali"
      title={`Segnali Radar · ${shortPathLabels[path]}`}
      description="Invii e risposte registrati. L’accettazione esprime interesse e non avvia una chat o un accordo."
    >
      {phase === 'loading' && <TwoPlaceholders label="Caricamento segnali…" height="h-32" />}
      {(phase === 'error' || phase === 'uncertain') && (
        <ErrorBox
          unasked={phase === 'error'}
          retryLabel="Verifica segnali"
          busy={signals.isReading}
          onRetry={signals.refresh}
        >
          {phase === 'uncertain'
            ? 'Esito non verificato. Controlla i segnali prima di un nuovo invio.'
            : 'Segnali non disponibili. Verifica consensi e identità aziendale nelle impostazioni Radar.'}
        </ErrorBox>
      )}
      {data && (
        <div className="flex flex-col gap-3">
          {signals.isChoiceInvalid && (
            <ErrorBox>Scelta non valida. Aggiorna i segnali e riprova.</ErrorBox>
          )}
          {pendingIntent && (
            <CommandNotice retryLabel="Verifica invio precedente" onRetry={signals.recover}>
              Un invio precedente deve essere verificato. Puoi confermare la stessa richiesta senza
              duplicarla.
            </CommandNotice>
          )}
          {maySend && workerId && (
            <SignalForm
              {...{ workerName, source, draft, saving }}
              onChange={setDraft}
              onSubmit={() =>
                signals.mutate({
                  action: 'send',
                  talent_context_id: workerId,
                  signal_type: draft.kind,
                  ...(draft.isLinked && source && { source }),
                })
              }
            />
          )}
          {data.items.length === 0 && (
            <Empty
              icon={RadarIcon}
              title={
                signalId
                  ? 'Questo segnale non è più disponibile per il profilo e i consensi attuali.'
                  : 'Nessun segnale disponibile per questo percorso.'
              }
            />
          )}
          {data.items.map((signal, place) => (
            <SignalCard
              key={signal.id}
              ref={place === 0 ? signals.start : undefined}
              signal={signal}
              steps={data.canManage ? signalSteps(signal.status, scope.context_type!) : []}
              disabled={saving || pendingIntent}
              onStep={(action) => signals.mutate({ action, signal_id: signal.id })}
            />
          ))}
          <Pager
            labels={pagerLabels}
            page={page}
            hasNext={data.hasMore}
            busy={saving}
            onPageChange={signals.turnTo}
          />
          <Button variant="plain" icon={RetryIcon} disabled={saving} onClick={signals.refresh}>
            Aggiorna segnali
          </Button>
        </div>
      )}
    </Sheet>
  );
}
