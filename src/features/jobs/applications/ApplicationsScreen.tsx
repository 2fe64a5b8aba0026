import { useRef } from 'react';
import { counted } from '#core/display/format.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { JobsIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { PageNavigation } from '../cards/PageNavigation.tsx';
import { ApplicationCard } from './ApplicationCard.tsx';
import { ApplicationDecisionPanel, type ApplicationLinks } from './ApplicationDecisionPanel.tsx';
import { CardSkeletons } from './pieces.tsx';
import { type ApplicationListInputs, useApplicationList } from './useApplicationList.ts';

type ApplicationsScreenProps = ApplicationListInputs & ApplicationLinks;

const directions = [
  { value: 'all', label: 'Tutte' },
  { value: 'received', label: 'Ricevute' },
  { value: 'sent', label: 'Inviate' },
] as const;
const paths = [
  { value: 'all', label: 'Tutti' },
  { value: 'career', label: 'Carriera' },
  { value: 'flash', label: 'Flash' },
] as const;

export default function ApplicationsScreen(props: ApplicationsScreenProps) {
  const origin = contextScopeKey(props.accountId, props.scope);
  return origin ? (
    <Applications key={origin} {...props} />
  ) : (
    <Loading label="Attendi il profilo attivo…" />
  );
}

function Applications(props: ApplicationsScreenProps) {
  const list = useApplicationList(props);
  const { phase, data, filters, page, selected } = list;
  const isLoading = phase === 'loading';
  const isReady = !isLoading || list.hasStepped;
  const top = useRef<HTMLDivElement>(null);
  const count = data?.items.length ?? 0;

  return (
    <Page ref={top} isReady={isReady} className="scroll-mt-28">
      <PageHeader
        title="Candidature"
        text="Le persone, le opportunità e il prossimo passo."
        refresh={{ label: 'Aggiorna candidature', busy: list.isReading, onClick: list.refresh }}
      />
      <Segmented
        label="Direzione delle proposte"
        items={directions}
        value={filters.direction}
        onValueChange={(direction) => list.filter({ direction })}
      />
      <div role="group" aria-label="Filtra per percorso" className="flex gap-2">
        {paths.map(({ value, label }) => (
          <Chip
            key={value}
            selected={filters.opportunity_scope === value}
            onClick={() => list.filter({ opportunity_scope: value })}
          >
            {label}
          </Chip>
        ))}
      </div>

      <section
        aria-label="Elenco candidature"
        aria-busy={list.isReading}
        className="flex flex-col gap-3"
      >
        {isLoading && <CardSkeletons label="Caricamento candidature…" />}
        {list.hasFailed && (
          <ErrorBox unasked busy={list.isReading} onRetry={list.refresh}>
            Impossibile leggere le candidature. Aggiorna con il profilo attivo.
          </ErrorBox>
        )}
        {data && (
          <>
            <p role="status" className="text-xs text-muted">
              {`${counted(count, 'proposta', 'proposte')} in questa pagina · pagina ${page}`}
            </p>
            {count === 0 && (
              <Empty
                icon={JobsIcon}
                title={
                  filters.direction === 'sent'
                    ? 'Il prossimo passo parte da te'
                    : 'Qui iniziano le nuove opportunità'
                }
                text="Nessuna candidatura per questi filtri. Le proposte del profilo attivo saranno disponibili qui."
              />
            )}
            {data.items.map((app) => (
              <ApplicationCard key={app.id} app={app} onOpen={() => list.choose(app.id)} />
            ))}
            <PageNavigation
              nextLabel="Successive"
              label="Pagine delle candidature"
              page={page}
              hasMore={data.has_more}
              onPageChange={(next) => {
                list.turnTo(next);
                top.current?.scrollIntoView?.();
              }}
            />
          </>
        )}
      </section>

      {selected && (
        <ApplicationDecisionPanel
          key={selected.key}
          {...props}
          selected={selected}
          onClose={list.refresh}
          onReload={() => list.choose(selected.id)}
          onDenied={list.deny}
        />
      )}
    </Page>
  );
}
