/*
 * Stands before the publication form and lets the author through in two stages. The route works
 * out which announcement is meant, asks through useOwnedJobs whether this profile may manage it,
 * and shows a skeleton, an error or a refusal until the answer allows more. DraftGate then
 * compares the draft kept on the device with that answer, and mounts the form or explains why it
 * can't. A reload and a loss of access both lead back to the same question through owned.refresh.
 */
import { type ReactNode, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { OwnedJobsService } from '#features/jobs/adapter/ownedJobs.records.ts';
import { useIdentityCount, useOwnedJobs } from '#features/job-publication/owned/useOwnedJobs.ts';
import { hasFlashEnded } from '#features/jobs/announcement/workHours.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Note, type NoteProps } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import {
  discardStoredAttempt,
  isJobDraftForTarget,
  jobDraftStorageKey,
  readJobDraft,
  removeJobDraft,
} from './jobDraft.controller.ts';
import { JobPublicationForm } from './JobPublicationForm.tsx';
import type { PublicationInputs } from './publication.records.ts';

export interface JobPublicationRuntime
  extends Pick<
    PublicationInputs,
    'accountId' | 'service' | 'catalogService' | 'onDone' | 'onPublished' | 'onConfigureCcnl'
  > {
  scope: ActiveContext;
  ownedService: OwnedJobsService;
  /**
   * Null when the route names no announcement; the edit parameter of the address is then tried.
   */
  editJobId: string | null;
}

/** Only the backend knows who may publish, so it is asked before any form shows. */
export default function JobPublicationRoute({
  scope,
  ownedService,
  editJobId,
  ...runtime
}: JobPublicationRuntime) {
  const [query] = useSearchParams();
  // An empty id counts as none. An address ending in '?edit=' therefore gives null here, while
  // query.has('edit') is still true, and is refused below as not valid.
  const jobId = editJobId || query.get('edit') || null;
  const owned = useOwnedJobs({ accountId: runtime.accountId, scope, service: ownedService, jobId });
  const servicesGeneration = useIdentityCount(runtime.service, runtime.catalogService);
  // Counts of 2 and 1 give '2:1'. It is part of the key of DraftGate, so when either count changes
  // the gate and the form are mounted afresh.
  const runtimeKey = `${owned.generation}:${servicesGeneration}`;
  const isChecking = owned.phase === 'waiting' || owned.phase === 'loading';
  const { data } = owned;
  // Kept here and not in DraftGate, where it would be lost whenever the gate is mounted again.
  const [wasRefused, setWasRefused] = useState(false);

  // The order matters: the first two refusals follow from the address alone, then comes the wait,
  // then a failed check, and only with data in hand can the permission be judged.
  function screen(): ReactNode {
    if (query.has('copy')) return <Refusal>La copia non è ancora disponibile.</Refusal>;
    if (query.has('edit') && !jobId) return <Refusal>Annuncio non valido.</Refusal>;
    if (isChecking) return <FormSkeleton />;
    if (!data || owned.phase === 'error') {
      return (
        <ErrorBox unasked onRetry={owned.refresh}>
          Impossibile verificare i permessi. La bozza è conservata.
        </ErrorBox>
      );
    }
    if (!data.can_manage)
      return <Refusal>Questo profilo non ha il permesso di pubblicare annunci.</Refusal>;
    const { context_type, context_id } = data;
    // The answer has no job when a new announcement is being written.
    const job = 'job' in data ? data.job : undefined;
    // A pause takes corrections, and refuses new days for work that has begun.
    const isNew = !job || hasFlashEnded(job) || wasRefused;
    // A pause holds back a new announcement but not a correction to an open one. If the backend
    // refuses that correction, onAccessLost sets wasRefused, and from then on the pause blocks the
    // edit too.
    return (
      <DraftGate
        key={[runtime.accountId, context_type, context_id, jobId, runtimeKey].join(':')}
        {...runtime}
        sourceJob={job}
        isPaused={data.is_paused === true && isNew}
        actor={{ context_type, context_id, display_name: scope.displayName }}
        contextReady={scope.isReady}
        isCurrent={owned.live}
        runtimeKey={runtimeKey}
        onAccessLost={() => {
          setWasRefused(true);
          owned.refresh();
        }}
        onReload={owned.refresh}
      />
    );
  }

  return <Page isReady={!isChecking}>{screen()}</Page>;
}

/** Compares the draft on the device with the announcement as it is now. */
function DraftGate({ isPaused, ...inputs }: PublicationInputs & { isPaused: boolean }) {
  const { sourceJob: job } = inputs;
  // The form builds its key from the same three parts, so both work on one stored draft.
  const key = jobDraftStorageKey(inputs.accountId, inputs.actor, job?.id);
  // Read once: from here on the form writes it.
  const [draft] = useState(() => readJobDraft(key));
  // Set when the device would not give up the draft; the author then stays on the refusal and is
  // told.
  const [hasFailed, setHasFailed] = useState(false);

  const back = (
    <Button size="sm" variant="outline" onClick={inputs.onDone}>
      Torna ai tuoi annunci
    </Button>
  );
  // The discard function tells whether the draft was removed. Only then is the announcement read
  // again, because a draft still in place would lead to the same refusal.
  const waysOut = (label: string, discard: (key: string) => boolean) => (
    <>
      <Button
        size="sm"
        variant="filled"
        onClick={() => (discard(key) ? inputs.onReload() : setHasFailed(true))}
      >
        {label}
      </Button>
      {back}
      {hasFailed && (
        <p className="w-full font-semibold">Impossibile rimuovere la bozza dal dispositivo.</p>
      )}
    </>
  );

  // A kept attempt is looked at before all else, as it may have reached the backend already. If it
  // fits this announcement, neither a pause, nor a closed job, nor a newer revision keeps the
  // author from the form where it can be tried again.
  if (draft?.attempt) {
    if (isJobDraftForTarget(draft.attempt, job)) return <JobPublicationForm {...inputs} />;
    return (
      <Refusal actions={waysOut('Scarta l’invio salvato', discardStoredAttempt)}>
        L’invio salvato non è compatibile con questo annuncio. Verifica la versione pubblicata prima
        di proseguire.
      </Refusal>
    );
  }
  if (isPaused) {
    return (
      <Refusal title="Azienda temporaneamente in pausa" actions={back}>
        Nuove attività e candidature non sono disponibili. Chi ha la proprietà dell’azienda può
        riattivarla dalle Impostazioni.
        {draft && ' Quello che hai scritto resta su questo dispositivo.'}
      </Refusal>
    );
  }
  // An announcement can be edited only in the status 'aperta'.
  if (job && job.status !== 'aperta') {
    return (
      <Refusal actions={back}>
        Questo annuncio non è più aperto e non può essere modificato.
      </Refusal>
    );
  }
  // A draft begun on revision 3 is refused once the announcement is at revision 4, since saving it
  // could undo changes the author never saw. A new announcement has no revision to compare, so its
  // draft passes.
  if (job && draft && draft.baseRevision !== job.revision) {
    return (
      <Refusal
        title="L’annuncio è cambiato"
        actions={waysOut('Scarta bozza e carica versione aggiornata', removeJobDraft)}
      >
        La bozza si riferisce a una versione precedente. Per ripartire dalla versione aggiornata
        devi scartare questa bozza.
      </Refusal>
    );
  }
  return <JobPublicationForm {...inputs} />;
}

/**
 * The props are spread last, so a caller may replace the role or the tone, and the text arrives
 * among them as children.
 */
const Refusal = (props: NoteProps) => (
  <>
    <PageHeader title="Annuncio" />
    <Note role="alert" tone="amber" {...props} />
  </>
);

function FormSkeleton() {
  return (
    <Loading label="Verifica dei permessi di pubblicazione…" className="flex flex-col gap-4 pt-4">
      <Skeleton className="h-7 w-56" />
      <Skeleton className="h-4 w-4/5" />
      <Skeleton className="h-16" />
      <Skeleton className="h-11" />
      <Skeleton className="h-64" />
    </Loading>
  );
}
