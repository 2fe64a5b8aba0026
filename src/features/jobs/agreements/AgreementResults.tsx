/*
 * Renders the loaded page of agreements or accepted applications as clickable cards, with a status
 * line above and page navigation below. `AgreementResults` narrows the items by the filter, then
 * `Row` draws them by kind: archived receipt, candidate or live agreement. A click hands a
 * candidate to `onCandidate`, whereas an agreement is opened through the controller. `NoRows`
 * explains an empty result once loading has succeeded.
 */
import { counted } from '#core/display/format.ts';
import { AgreementIcon, NextIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { CardSkeletons } from '../applications/pieces.tsx';
import { PageNavigation } from '../cards/PageNavigation.tsx';
import {
  type AgreementCandidate,
  type AgreementItem,
  type AgreementStatus,
  agreementStatusLabels,
  isArchived,
  isCandidate,
} from './agreement.records.ts';
import {
  type AgreementFilter,
  agreementStatusTones,
  matchesAgreementFilter,
  scopeLabel,
} from './labels.records.ts';
import type { Agreements } from './useAgreements.ts';

interface AgreementResultsProps {
  agreements: Agreements;
  filter: AgreementFilter;
  onCandidate(candidate: AgreementCandidate): void;
}

export function AgreementResults({ agreements, filter, onCandidate }: AgreementResultsProps) {
  const { controller, phase, items, page, data, blocked } = agreements;
  const isList = agreements.mode === 'list';
  // The filter works on the page already loaded: with 20 items of which 3 match, the status line
  // counts 3, though later pages may hold more. Candidates have no status to match and pass
  // whatever the filter is.
  const rows = items.filter(
    (item) => isCandidate(item) || matchesAgreementFilter(item.status, filter),
  );
  const [one, many] = isList ? ['accordo', 'accordi'] : ['candidatura', 'candidature'];
  // After a failure with nothing to show, the section disappears and the error note is left to the
  // page. Items that are still there stay listed, but without page navigation, which needs the
  // `ready` phase.
  if (phase === 'error' && items.length === 0) return null;
  return (
    <section
      aria-label={isList ? 'Accordi caricati' : 'Candidature accettate disponibili'}
      aria-busy={phase === 'loading'}
      className="flex flex-col gap-3"
    >
      <p role="status" className="text-xs text-muted">
        {phase === 'loading'
          ? 'Caricamento accordi…'
          : `${counted(rows.length, one, many)} in questa pagina · pagina ${page}`}
      </p>
      {phase === 'loading' && items.length === 0 && <CardSkeletons label="" />}
      {phase === 'ready' && rows.length === 0 && <NoRows isList={isList} filter={filter} />}
      {rows.map((item) => (
        <Card key={item.id} flush>
          <button
            type="button"
            disabled={blocked}
            className="ql-row flex w-full items-center gap-3 p-4 text-left"
            onClick={() =>
              isCandidate(item) ? onCandidate(item) : void controller.choose(item.id)
            }
          >
            <span className="flex min-w-0 grow flex-col items-start">
              <Row item={item} />
            </span>
            <NextIcon className="shrink-0 text-muted" />
          </button>
        </Card>
      ))}
      {phase === 'ready' && (
        <PageNavigation
          label="Pagine accordi"
          page={page}
          hasMore={data?.has_more === true}
          busy={blocked}
          onPageChange={controller.turnTo}
        />
      )}
    </section>
  );
}

/**
 * Tone and label are looked up by status without a fallback, so a new status needs an entry in
 * both tables.
 */
export function AgreementStatusPill({ status }: { status: AgreementStatus }) {
  return (
    <StatusPill tone={agreementStatusTones[status]}>{agreementStatusLabels[status]}</StatusPill>
  );
}

function Row({ item }: { item: AgreementItem }) {
  const title = <span className="text-base font-semibold wrap-anywhere">{item.title}</span>;
  // The receipt comes first because it has neither scope nor counterpart. Returning early also
  // narrows the type for the members read below.
  if (isArchived(item)) {
    return (
      <>
        {title}
        <span className="text-muted">
          Dati personali e documento non disponibili. Ricevuta minima di archivio.
        </span>
      </>
    );
  }
  // A candidate is shown with the worker's name and an invitation to draft, since no agreement
  // exists yet; an agreement is shown with the other party's name and its status.
  return (
    <>
      <span className="text-xs text-muted">{scopeLabel(item.opportunity_scope)}</span>
      {title}
      <span className="mb-2 text-muted">
        {isCandidate(item) ? item.worker.name : item.counterpart?.name}
      </span>
      {isCandidate(item) ? (
        <span className="font-semibold text-accent">Definisci i termini</span>
      ) : (
        <AgreementStatusPill status={item.status} />
      )}
    </>
  );
}

/**
 * With a filter set, the title speaks of the filter, because the loaded page may well hold
 * agreements of another status.
 */
function NoRows({ isList, filter }: { isList: boolean; filter: AgreementFilter }) {
  return isList ? (
    <Empty
      icon={AgreementIcon}
      title={filter === 'all' ? 'Nessun accordo ancora' : 'Nessun accordo per questo filtro'}
      text="Qui trovi le schede condivise con il profilo attivo."
    />
  ) : (
    <Empty
      icon={AgreementIcon}
      title="Nessuna candidatura disponibile per creare un accordo"
      text="Servono una candidatura accettata di un lavoratore e il permesso di gestire il profilo che ha pubblicato l’annuncio."
    />
  );
}
