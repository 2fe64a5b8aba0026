/*
 * Opens one announcement at a time and carries out its owner's commands on it, writing each step
 * into the `selected` member of a state shared with the list. Every command first checks that the
 * controller is live and nothing else is under way, then reads or writes through the service.
 * Successful writes end in `onChanged`, and failures are sorted by what they prove about the
 * write. A confirmation is stored on the device before it is sent, so it can be repeated; a close
 * has no such record and is checked by reading the job again.
 */
import type { IsCurrent } from '#core/data/currency.ts';
import { isDefinitiveError, isRefusedWrite } from '#core/data/refusals.ts';
import type { Snapshot } from '#core/data/snapshot.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import {
  classifyJobWriteError,
  isUnsendable,
} from '#features/job-publication/rules/writeErrors.records.ts';
import type { OwnedJobAnswer, OwnedJobsService } from '#features/jobs/adapter/ownedJobs.records.ts';
import { tellOwnJobChange } from '#features/jobs/announcement/ownJobChanges.controller.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { toast } from '#ui/overlays/toast.tsx';
import {
  readConfirmAttempt,
  removeConfirmAttempt,
  storeConfirmAttempt,
} from './confirmAttempt.controller.ts';
import {
  canAct,
  isActing,
  type OpenedJob,
  openedJob,
  type OwnedJobsState,
} from './ownedState.records.ts';

interface SelectionOptions {
  service: OwnedJobsService;
  owner: Acting;
  state: Snapshot<OwnedJobsState>;
  isLive: IsCurrent;
  /**
   * Hands the failure to the list's state; `uncertain` marks a close that may have gone through.
   */
  fail(error: unknown, uncertain?: boolean): void;
  onChanged(notice?: string | null): void;
}

/**
 * Spread over an opened job, it blocks editing, closing and confirming until `discardConfirmation`
 * has run.
 */
const stuck = {
  pendingConfirmation: null,
  isStuck: true,
  actionError: 'Tentativo salvato non valido. Verifica gli annunci prima di proseguire.',
};

/** The announcement that is open, and what its owner does with it. */
export function createSelection({
  service,
  owner,
  state,
  isLive,
  fail,
  onChanged,
}: SelectionOptions) {
  const now = state.getSnapshot;
  const select = (selected: OwnedJobsState['selected']) => state.patch({ selected });

  // An attempt left on the device by an earlier session comes back here as pending, so it can be
  // sent again unchanged.
  function open(answer: OwnedJobAnswer): OpenedJob {
    const stored = readConfirmAttempt(owner, answer.job.id);
    return {
      ...answer,
      phase: 'ready',
      ...(stored === 'damaged' ? stuck : { pendingConfirmation: stored }),
    };
  }

  // The phase checked here is the list's, so nothing is opened or deselected while a page loads or
  // a write runs.
  const isFree = () => isLive() && now().phase === 'ready' && !isActing(now());

  async function read(id: string, onFailure: (error: unknown) => void): Promise<void> {
    const loading = { phase: 'loading', id } as const;
    // Compares the loading object itself, not its id: a later selection replaces the object, and
    // the answer to the older read is dropped even if both asked for the same job.
    const isCurrent = () => isLive() && now().selected === loading;
    select(loading);
    try {
      const answer = await withWriteTimeout(() => service.getOwned({ ...owner, job_id: id }));
      if (isCurrent()) select(open(answer));
    } catch (error) {
      if (isCurrent()) onFailure(error);
    }
  }

  async function choose(id: string | null): Promise<void> {
    const { data } = now();
    if (!isFree()) return;
    if (id === null) return select(null);
    // Only jobs of the shown page are accepted; other ids are ignored without a message.
    if (data && 'jobs' in data && data.jobs.some((job) => job.id === id)) await read(id, fail);
  }

  /** From a link, which may lead to another page's announcement, or to one of another profile. */
  async function follow(id: string): Promise<void> {
    if (!isFree()) return;
    await read(id, (error) => {
      select(null);
      if (isDefinitiveError(error)) {
        toast.error('Annuncio non disponibile con il profilo attivo.');
      } else if (!tellOffline()) {
        toast.error('Annuncio non aperto. Controlla la connessione e riprova.');
      }
    });
  }

  // A failed read counts as not closed, so true is returned only when the backend itself says
  // 'cancellata'.
  async function isClosed(job_id: string): Promise<boolean> {
    const reading = withWriteTimeout(() => service.getOwned({ ...owner, job_id }));
    const answer = await reading.catch(() => null);
    return answer?.job.status === 'cancellata';
  }

  /** Has no id to repeat it by: after any failure only a fresh read says what happened. */
  async function close(): Promise<void> {
    const opened = openedJob(now());
    if (!isLive() || !opened || !canAct(opened) || tellOffline()) return;
    const { id, revision } = opened.job;
    select({ ...opened, phase: 'closing' });
    try {
      // Other views are told once the service's own promise settles, also after a failure, since
      // the job may have changed all the same.
      await withWriteTimeout(() =>
        service
          .close({ ...owner, job_id: id, expected_revision: revision })
          .finally(tellOwnJobChange),
      );
      onChanged(null);
    } catch (error) {
      const isDone = await isClosed(id);
      if (!isDone && !isLive()) return;
      // Neither closed nor refused means that the outcome is unknown. A plain refusal gets a
      // message and a fresh read instead.
      if (!isDone && !isRefusedWrite(error)) return fail(error, true);
      if (!isDone) toast.error('Annuncio non chiuso. Controlla il suo stato e riprova.');
      onChanged(null);
    }
  }

  // The order matters: a 403 is both definitive and a loss of access, so the attempt must be
  // removed before the second check returns. ACCOUNT_CHANGED is only a loss of access and leaves
  // the attempt stored.
  function handleConfirmError(error: unknown, opened: OpenedJob): void {
    const { definitive, accessLost } = classifyJobWriteError(error);
    if (definitive) removeConfirmAttempt(owner, opened.job.id);
    if (accessLost) return fail(error);
    if (isUnsendable(error)) return select({ ...opened, ...stuck });
    if (!definitive) {
      return select({
        ...opened,
        actionError: 'Esito della conferma incerto. Riprova lo stesso invio per verificarlo.',
      });
    }
    select({
      ...opened,
      pendingConfirmation: null,
      needsReload: true,
      actionError:
        'Conferma non eseguita. Rileggi l’annuncio e verifica condizioni e CCNL tramite Modifica.',
    });
  }

  async function confirmActive(): Promise<void> {
    const opened = openedJob(now());
    if (!isLive() || opened?.phase !== 'ready' || !opened.can_manage) return;
    // A pending attempt may be sent even where `canAct` says no, because repeating it is how its
    // outcome becomes known.
    if ((!opened.pendingConfirmation && !canAct(opened)) || tellOffline()) return;
    const attempt = opened.pendingConfirmation ?? storeConfirmAttempt(owner, opened.job);
    if (!attempt) {
      return select({
        ...opened,
        actionError:
          'Impossibile conservare il tentativo. Abilita la memoria locale prima di confermare.',
      });
    }
    // Keeps the phase 'ready' and carries the attempt, so that `handleConfirmError` can put it
    // back as a job whose confirmation can be repeated.
    const pending = { ...opened, pendingConfirmation: attempt, actionError: undefined };
    select({ ...pending, phase: 'confirming' });
    try {
      const { job } = await withWriteTimeout(() =>
        service.confirmActive(attempt.payload.request).finally(tellOwnJobChange),
      );
      // If the controller has been left meanwhile, the attempt stays stored and is found when the
      // job is next opened.
      if (!isLive()) return;
      removeConfirmAttempt(owner, job.id);
      onChanged(
        job.status === 'aperta'
          ? 'Disponibilità dell’annuncio confermata.'
          : 'Invio verificato: l’annuncio risulta chiuso.',
      );
    } catch (error) {
      if (isLive()) handleConfirmError(error, pending);
    }
  }

  async function discardConfirmation(): Promise<void> {
    const opened = openedJob(now());
    // Only a stuck attempt may be thrown away; one with an unknown outcome has to be repeated.
    if (!opened?.isStuck) return;
    removeConfirmAttempt(owner, opened.job.id);
    if (isFree()) await read(opened.job.id, fail);
  }

  return { choose, follow, close, confirmActive, discardConfirmation };
}
