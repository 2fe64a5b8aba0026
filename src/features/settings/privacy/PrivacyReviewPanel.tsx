/*
 * Shows administrators the open privacy requests and, for one request at a time, the counts or the
 * deletion plan that the backend returns. Each button goes through `show`, which clears the last
 * result, runs one read and stores either its outcome or 'failed'. The outcome is then drawn by
 * `ReviewOutcome`, which leaves the coverage to `PrivacyCoverageSummary`. Since all reads share
 * one `alone`, a second click during a read starts nothing.
 */
import { useState } from 'react';
import type { PrivacyService } from '#backend/facades/privacy.ts';
import { missing } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { SettingsCard } from '#features/settings/page/SettingsCard.tsx';
import { isSchemaCoverage, type ReviewResult } from './privacy.records.ts';
import { useOneAtATime } from './useOneAtATime.ts';

/**
 * Taken from the service's own return type, so the state follows when the reply changes.
 */
type Queue = Awaited<ReturnType<PrivacyService['listAdminRequests']>>['requests'];

/** Reads only when asked, and can change nothing. */
export function PrivacyReviewPanel({
  service,
  accountId,
}: {
  service: PrivacyService;
  accountId: string;
}) {
  const guard = { expectedAccountId: accountId };
  const [requests, setRequests] = useState<Queue>([]);
  // Null means nothing to show: before the first read, during a read and after the queue was
  // loaded. 'failed' shows the error box, and an object shows the outcome.
  const [result, setResult] = useState<ReviewResult | 'failed' | null>(null);
  const [isBusy, alone] = useOneAtATime();

  // Wraps the three reads of this panel. They differ only in what they resolve to: null for the
  // queue, a result for the counts and the plan.
  const show = (read: () => Promise<ReviewResult | null>) =>
    alone(async () => {
      // Clearing first keeps the counts of one request from standing on screen while another is
      // being read.
      setResult(null);
      // The rejection is turned into a value here, so `alone` ends normally and one state holds
      // both success and failure.
      setResult(await read().catch(() => 'failed' as const));
    });
  const load = () =>
    show(async () => {
      // The old queue goes before the read. When the read fails, the list therefore stays empty
      // beside the error, and no outdated request can be opened.
      setRequests([]);
      setRequests((await service.listAdminRequests(guard)).requests);
      // The queue lives in its own state, so there is no review outcome to draw.
      return null;
    });

  return (
    <SettingsCard
      title="Revisione privacy — amministrazione"
      text="Caricamento solo su richiesta. L’inventario restituisce conteggi; il piano non elimina né sospende dati o accessi. I casi senza titolarità verificata richiedono revisione separata."
    >
      <Button className="self-start" disabled={isBusy} onClick={load}>
        Carica richieste aperte
      </Button>
      {result === 'failed' && (
        <ErrorBox>
          Verifica non completata: accesso, copertura o dati da controllare. Nessuna cancellazione
          eseguita.
        </ErrorBox>
      )}
      {requests.map(({ id, context_type, request_type }) => (
        <div key={id} className="flex flex-wrap gap-2 border-t border-line pt-3">
          <p className="w-full wrap-anywhere">
            Richiesta {id} · {context_type} ·{' '}
            {request_type === 'deletion' ? 'cancellazione' : 'copia dati'}
          </p>
          <Button
            data-retry={result === 'failed' || undefined}
            size="sm"
            variant="outline"
            disabled={isBusy}
            onClick={() => show(() => service.inspectRequest(id, guard))}
          >
            Verifica conteggi
          </Button>
          {request_type === 'deletion' && (
            <Button
              size="sm"
              variant="outline"
              disabled={isBusy}
              onClick={() => show(() => service.prepareDeletionPlan(id, guard))}
            >
              Prepara piano non eseguibile
            </Button>
          )}
        </div>
      ))}
      {result && result !== 'failed' && <ReviewOutcome result={result} />}
    </SettingsCard>
  );
}

/**
 * Mounted afresh for each result, because `show` passes through null in between. Counts that are
 * null or absent are shown with `missing`, so an unknown number is not mistaken for 0.
 */
function ReviewOutcome({ result }: { result: ReviewResult }) {
  const ref = useInSight<HTMLParagraphElement>(true);
  return (
    <section
      aria-label="Esito revisione privacy"
      className="flex flex-col gap-2 rounded-md bg-sunken p-3 wrap-anywhere"
    >
      <p ref={ref} className="font-semibold">
        Catalogo parziale, non fotografia transazionale. Cancellazione bloccata.
      </p>
      <PrivacyCoverageSummary coverage={result.schema_coverage} />
      <ul className="font-mono text-xs leading-6">
        {result.domains?.map(({ entity, count, file_references }) => (
          <li key={entity}>
            {entity}: {count ?? missing} record · {file_references ?? missing} riferimenti file
          </li>
        ))}
      </ul>
      {result.digest && <p className="font-mono text-xs">Impronta piano: {result.digest}</p>}
      <p className="text-muted">
        Richiesti: inventario completo, conservazione approvata, blocco delle scritture, garanzie di
        esecuzione, verifica storage e backup.
      </p>
    </section>
  );
}

/**
 * Takes `unknown` because the reply's schema lets any coverage through. The shape is checked here,
 * and one that does not fit costs only this summary, not the counts beside it.
 */
export function PrivacyCoverageSummary({ coverage }: { coverage: unknown }) {
  if (!isSchemaCoverage(coverage))
    return <p>Dettaglio della copertura non disponibile. La verifica resta parziale.</p>;
  const {
    basis,
    total_schema_entities,
    selected_entities,
    unscanned_entities,
    reference_entities,
  } = coverage;
  // The check above admits two values of `basis`, so whatever is not the database is the catalogue
  // defined in the code.
  const isDatabase = basis === 'supabase_public_tables';
  // `reference_entities` is unchecked even in an accepted coverage, hence the array test. With the
  // database basis and three entries this gives 3; with the other basis, or with something that is
  // not an array, it gives 0 and the paragraph is left out.
  const catalogues =
    isDatabase && Array.isArray(reference_entities) ? reference_entities.length : 0;
  return (
    <>
      <p>
        Questo controllo esamina {selected_entities.length} tipi di dati su {total_schema_entities}{' '}
        {isDatabase ? 'presenti nel catalogo del database' : 'definiti nel codice'}. Anche per
        quelli esaminati, i collegamenti con altri dati restano da verificare.
      </p>
      <details>
        <summary className="cursor-pointer py-1 font-semibold">
          Tipi di dati non esaminati ({unscanned_entities.length})
        </summary>
        <p className="font-mono text-xs">
          {unscanned_entities.map(({ entity }) => entity).join(', ')}
        </p>
      </details>
      {catalogues > 0 && (
        <p>
          Cataloghi di riferimento separati: {catalogues}. Non attestano la migrazione dei dati
          precedenti.
        </p>
      )}
      <p className="text-muted">
        Sessioni di accesso, file, log del fornitore e backup richiedono controlli separati. Questo
        elenco descrive il catalogo, non certifica tutti i dati presenti.
      </p>
    </>
  );
}
