/*
 * Connects the inbox hook to the section frame, the request list and the pager. The hook owns the
 * data, the page number and the archive filter; the frame hands the loaded inventory to the render
 * function below, and user actions flow back into the hook. One lock covers the filter, the
 * request actions and the pager, so they are disabled together.
 */
import { counted } from '#core/display/format.ts';
import { Check } from '#ui/forms/Check.tsx';
import { Pager } from '#ui/lists/Pager.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { type SavingReport, SectionFrame } from '../section/SectionFrame.tsx';
import { InboundRequestList, type RequestHandling } from './InboundRequestList.tsx';
import { type InboundOptions, useInboundRequests } from './useInboundRequests.ts';

const texts = {
  loading: 'Caricamento richieste…',
  refresh: 'Aggiorna richieste',
  error: 'Richieste non disponibili per il profilo attivo.',
  conflict: 'La richiesta è stata modificata. Aggiorna l’elenco prima di continuare.',
  uncertain: 'Esito non confermato. Aggiorna le richieste per verificare lo stato.',
};
const pagerLabels = {
  pages: 'Pagine richieste ricevute',
  previous: 'Pagina precedente',
  next: 'Pagina successiva',
};

interface SectionProps extends InboundOptions, SavingReport, Pick<RequestHandling, 'onProfile'> {
  /** The page saves something else. */
  busy?: boolean;
}

export function InboundRequestsSection({
  busy,
  onSavingChange,
  onProfile,
  ...options
}: SectionProps) {
  const inbox = useInboundRequests(options);
  const { page: pageNumber } = inbox;
  // Work elsewhere on the page locks this section just as its own does. An undefined busy counts
  // as free.
  const isLocked = busy === true || inbox.isLocked;
  // The hidden output puts the page number and the count into words for screen readers. A later
  // page can be empty, for instance once its last request was archived; the extra note then
  // explains how to go on, and the pager stays so that the user can go back.
  return (
    <SectionFrame
      section={inbox}
      texts={texts}
      onSavingChange={onSavingChange}
      toolbar={
        <Check
          label="Mostra archiviate"
          checked={inbox.includeArchived}
          disabled={isLocked}
          onCheckedChange={inbox.setIncludeArchived}
        />
      }
    >
      {({ requests, page, can_manage }) => (
        <>
          <output className="sr-only">
            Pagina {pageNumber} · {counted(requests.length, 'richiesta', 'richieste')} in questa
            pagina
          </output>
          <InboundRequestList
            requests={requests}
            canManage={can_manage}
            busy={isLocked}
            onAction={(command) => void inbox.mutate(command)}
            onProfile={onProfile}
          />
          {requests.length === 0 && pageNumber > 1 && (
            <Note>
              Questa pagina non contiene più richieste. Torna alla precedente o aggiorna l’elenco.
            </Note>
          )}
          <Pager
            labels={pagerLabels}
            page={pageNumber}
            hasNext={page.has_more}
            busy={isLocked}
            onPageChange={inbox.turnTo}
          />
        </>
      )}
    </SectionFrame>
  );
}
