/*
 * Shows the stored digest of the acting account and context, and lets the person generate a new
 * one or read it again. One resource holds the value, the read and the generating command, and the
 * texts, alerts and locked buttons are derived from its state. A refused command and one with an
 * unknown outcome are kept apart: the first counts as a failure, the second offers a retry.
 */
import { isRefusedOrInvalid } from '#core/data/refusals.ts';
import { formatDate } from '#core/display/format.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { SettingsCard } from '#features/settings/page/SettingsCard.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import {
  type Digest,
  digestMetricKeys,
  digestMetricLabels,
  type DigestService,
} from './digest.records.ts';

export function DigestPanel({ service, acting }: { service: DigestService; acting: Acting }) {
  // The acting identity is part of both keys, so digests of different contexts don't share an
  // entry.
  const summary = useResource({
    key: JSON.stringify(acting),
    keptAs: `digest ${JSON.stringify(acting)}`,
    read: () => service.getDigest(acting),
    // Each press of the generate button makes a new `mutation_id`, unless `tellOffline` reports
    // that nothing can be sent. The retry button calls `repeat` and builds no new command, so it
    // must not be replaced by another `give` with a fresh id.
    send: (command: Acting & { mutation_id: string }) => service.generateDigest(command),
    isRefusal: isRefusedOrInvalid,
  });
  const { value, command, saving } = summary;
  const isReading = summary.status === 'idle' || summary.status === 'loading';
  // `refreshing` locks the reload and retry buttons but doesn't by itself bring up the skeleton,
  // so figures already on screen can stay.
  const isWorking = isReading || summary.refreshing || saving;
  // An 'unknown' outcome is left out on purpose of the check: it has its own note and its own
  // button. While this is true, generating is disabled and reloading is the way on.
  const hasFailed = summary.error !== null || command.status === 'refused';

  // The middle part has three cases besides the skeleton: no value shows nothing and leaves the
  // word to the error box, a value whose `digest` is null says that there is no summary yet, and
  // otherwise the figures appear.
  return (
    <SettingsCard
      level={2}
      title="Riepilogo personale del contesto"
      text="Privato per questo account e profilo. Le tue notifiche personali non sono condivise con gli altri membri."
    >
      <p className="text-xs text-pretty text-muted">
        Conteggi cumulativi dello stato al momento della generazione, senza punteggi o ranking. Il
        riepilogo salvato non si aggiorna in tempo reale.
      </p>
      {isReading || saving ? (
        <Loading label={saving ? 'Generazione del riepilogo…' : 'Lettura del riepilogo…'}>
          <Skeleton className="h-4 w-2/3" />
          <Skeleton className="mt-2 h-4 w-1/2" />
        </Loading>
      ) : (
        value &&
        (value.digest ? (
          <DigestFigures digest={value.digest} />
        ) : (
          <p>Non hai ancora un riepilogo personale per questo profilo.</p>
        ))
      )}
      {hasFailed && (
        <ErrorBox unasked>Riepilogo non disponibile. Verifica la sessione e ricarica.</ErrorBox>
      )}
      {command.status === 'unknown' && (
        <Note role="alert" tone="amber">
          Generazione non confermata. Puoi ricaricare o riprovare lo stesso comando.
        </Note>
      )}
      <div className="flex flex-wrap gap-2">
        <Button
          size="sm"
          disabled={summary.isLocked || hasFailed}
          onClick={() =>
            tellOffline() || void summary.give({ ...acting, mutation_id: crypto.randomUUID() })
          }
        >
          Genera riepilogo
        </Button>
        <Button
          size="sm"
          variant="plain"
          icon={RetryIcon}
          disabled={isWorking}
          onClick={() => {
            // `hasFailed` also looks at the last command, so reloading dismisses that as well as
            // reading again.
            summary.dismiss();
            void summary.refresh();
          }}
        >
          Ricarica riepilogo
        </Button>
        {command.status === 'unknown' && (
          <Button
            data-retry
            size="sm"
            variant="outline"
            disabled={isWorking}
            onClick={summary.repeat}
          >
            Riprova la generazione
          </Button>
        )}
      </div>
    </SettingsCard>
  );
}

/**
 * A count that isn't exact gets a plus sign: 101 becomes '101+', while an exact 7 stays '7'. The
 * counters follow the order of `digestMetricKeys`, and the wide layout has one column for each of
 * the five.
 */
function DigestFigures({ digest: { as_of, metrics, insights } }: { digest: Digest }) {
  return (
    <>
      <p>
        Dati al <time dateTime={as_of}>{formatDate(as_of, 'dateTime')}</time>. Le notifiche non
        lette si riferiscono a quel momento.
      </p>
      <Counters
        className="grid-cols-2 lg:grid-cols-5"
        items={digestMetricKeys.map((key) => [
          digestMetricLabels[key],
          `${metrics[key]}${insights.counts_exact[key] ? '' : '+'}`,
        ])}
      />
    </>
  );
}
