/*
 * Lists a company's open announcements and opens one in a sheet. useCompanyPublicContent supplies
 * the pages, and ContentStatus stands in for the list until there is data. Pressing a card calls
 * `open`, which reads the job anew and leads `detail` through `checking` to the job or to a
 * failure. The sheet, the floating note and the alert all follow from that one value, and `close`
 * clears it.
 */
import { useState } from 'react';
import { createLatest } from '#core/data/currency.ts';
import { isDefinitiveError } from '#core/data/refusals.ts';
import { useOnChange } from '#core/hooks/useOnChange.ts';
import { buildJobCardData } from '#features/jobs/announcement/cardData.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { JobDetailSheet } from '#features/jobs/cards/JobDetailSheet.tsx';
import { JobExtendedCard } from '#features/jobs/cards/JobExtendedCard.tsx';
import { JobsIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { ContentStatus } from './ContentStatus.tsx';
import { type ContentProps, useCompanyPublicContent } from './useCompanyPublicContent.ts';

export function CompanyJobsSection(props: ContentProps) {
  const { runtime, active } = props;
  const reader = useCompanyPublicContent('jobs', props);
  const { detail, open, close } = useJobDetail(reader.detail);
  // When `active` changes, the detail is put away, along with a read still under way.
  useOnChange(active, close);
  const { data, more } = reader;
  // Must stay below the hooks: React needs the same ones, in the same order, at each render.
  if (!data) return <ContentStatus icon={JobsIcon} title="Annunci aperti" reader={reader} />;

  // `typeof` says `object` for null too, so `job` is null both when nothing is open and while
  // `detail` is one of the words.
  const job = typeof detail === 'object' ? detail : null;
  return (
    <section aria-label="Annunci aziendali pubblici" className="flex flex-col gap-3">
      <SectionHeading text="Opportunità dell’azienda, con condizioni e compensi dichiarati.">
        Annunci aperti
      </SectionHeading>
      {data.items.length === 0 && (
        <Empty
          icon={JobsIcon}
          title="Nessun annuncio aperto al momento"
          text="Le nuove opportunità pubblicate dall’azienda appariranno qui."
        />
      )}
      {data.items.map((row) => (
        <JobExtendedCard
          key={row.id}
          job={row}
          data={buildJobCardData(row)}
          onOpen={() => void open(row.id)}
        />
      ))}
      {more?.failed && <ErrorBox>Non è stato possibile leggere altri annunci.</ErrorBox>}
      {more && <LoadMore {...more}>Carica altri annunci</LoadMore>}
      {/* It floats, since the card that was pressed may be anywhere in a long list. */}
      {detail === 'checking' && (
        <output className="ql-profile-reconnection ql-company-late">
          <Note>Verifica disponibilità dell’annuncio…</Note>
        </output>
      )}
      {(detail === 'unavailable' || detail === 'unread') && (
        <Note
          role="alert"
          tone="amber"
          className="ql-profile-reconnection"
          actions={
            <Button size="sm" variant="outline" onClick={close}>
              Chiudi
            </Button>
          }
        >
          {detail === 'unavailable'
            ? 'L’annuncio non è più disponibile.'
            : 'Questi contenuti non sono disponibili. Puoi riprovare.'}
        </Note>
      )}
      <JobDetailSheet
        job={job}
        open={job !== null}
        onClose={close}
        footer={
          job && !runtime.publicPreview && runtime.parts?.application?.(job, () => open(job.id))
        }
      />
    </section>
  );
}

/** `unread`: the connection failed, which says nothing about the job. */
type JobDetail = JobRequest | 'checking' | 'unavailable' | 'unread' | null;

/** A job is read again before it opens: its card may be older than its closing. */
function useJobDetail(read: (jobId: string) => Promise<JobRequest>) {
  // The initialiser makes one tracker for the life of the component; a new one at each render
  // would lose count of which read is the latest.
  const [latest] = useState(() => createLatest());
  const [detail, setDetail] = useState<JobDetail>(null);
  // A failed read ends in `detail` and does not reject, so the cards can leave the promise
  // unawaited.
  async function open(jobId: string): Promise<void> {
    // Taken before the read starts. If A is pressed and then B, A's answer is dropped even when it
    // arrives last.
    const isLatest = latest.begin();
    // The one that is open stays so while it is read again, and when that fails.
    const unlessOpen = (next: JobDetail) => (now: JobDetail) =>
      typeof now === 'object' && now?.id === jobId ? now : next;
    // unlessOpen returns an updater, which judges the state when it is applied, not the one this
    // call closed over. From null it gives `checking`; with this very job open it changes nothing.
    setDetail(unlessOpen('checking'));
    try {
      const found = await read(jobId);
      if (isLatest()) setDetail(found);
    } catch (error) {
      // A definitive refusal replaces even the open job, so the sheet shuts and the alert shows.
      // Another failure leaves that job open, and says `unread` only where it was not.
      if (isLatest()) setDetail(isDefinitiveError(error) ? 'unavailable' : unlessOpen('unread'));
    }
  }
  function close(): void {
    // Otherwise a read that ends after the closing would open the sheet again.
    latest.retire();
    setDetail(null);
  }
  return { detail, open, close };
}
