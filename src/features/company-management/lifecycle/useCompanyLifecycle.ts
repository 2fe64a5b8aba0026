import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { checkReply } from '#core/data/exact.ts';
import { errorStatus } from '#core/data/errors.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { toast } from '#ui/overlays/toast.tsx';
import {
  changesContexts,
  isFinalLifecycleFailure,
  type LifecycleCommand,
  lifecycleInspection,
  type LifecycleInspection,
  type LifecycleIntent,
  lifecycleList,
  lifecycleNotices,
  type LifecycleReceipt,
  recoveryQueue,
  type RecoveryQueue,
} from './lifecycle.records.ts';
import type { CompanyLifecycleService } from './lifecycleService.adapter.ts';

export interface LifecycleRuntime {
  service: CompanyLifecycleService;
  accountId: string;
  isAdmin?: boolean;
  /** Checks the account anew and reads its contexts. */
  onChanged(): Promise<unknown>;
  /** The person reads the companies anew: they may have been taken back into a team, of which no hint tells. */
  onRefresh?(): unknown;
}

/** What lies open beside the list. Any change closes it, since it was made for the old state. */
interface Opened {
  inspection?: LifecycleInspection;
  queue?: RecoveryQueue['requests'];
}

const unread = 'Impossibile aggiornare le aziende.';
const doneButUnread = 'Operazione confermata. Aggiorna le aziende per rileggere lo stato.';

function failureText(failure: unknown): string {
  if (!isFinalLifecycleFailure(failure)) {
    return 'Esito non confermato. Usa “Riconcilia operazione” per verificare lo stesso tentativo.';
  }
  return errorStatus(failure) === 401
    ? 'Accedi nuovamente prima di confermare questa operazione.'
    : 'Operazione non eseguita: autorizzazione o stato cambiati. Aggiorna e riprova.';
}

/** The account's companies, and one command at a time on them. */
export function useCompanyLifecycle(runtime: LifecycleRuntime) {
  const { service, accountId, onChanged } = runtime;
  const send = (command: LifecycleCommand) =>
    service.manageLifecycle(command, { expectedAccountId: accountId });
  const list = useResource({
    key: accountId,
    read: async () =>
      checkReply(lifecycleList, await send({ action: 'list' }), 'LIFECYCLE_UNAVAILABLE'),
  });
  const [pending, setPending] = useState(() => service.pendingOperation(accountId));
  const [running, setRunning] = useState(false);
  const [message, setMessage] = useState<string | null>(null);
  const [opened, setOpened] = useState<Opened>({});
  const view = useRef({ isMounted: true, isBusy: false });
  useEffect(() => {
    const mine = view.current;
    mine.isMounted = true;
    return () => {
      mine.isMounted = false;
    };
  }, []);

  async function follow(command: LifecycleCommand, reply: LifecycleReceipt): Promise<void> {
    if (command.action === 'inspect' && lifecycleInspection(reply)) {
      return setOpened({ ...opened, inspection: reply });
    }
    if (command.action === 'recovery_queue' && recoveryQueue(reply)) {
      return setOpened({ ...opened, queue: reply.requests });
    }
    setOpened({});
    const notice = lifecycleNotices[command.action];
    if (notice) toast.success(notice, { id: 'company-lifecycle' });
    if (!(await list.refresh())) {
      setMessage(doneButUnread);
    }
    if (!changesContexts(command)) return;
    await onChanged().catch(() => setMessage('Operazione confermata. Aggiorna il profilo attivo.'));
  }

  /** Tells whether the command was confirmed. */
  async function runLifecycleCommand(command: LifecycleCommand): Promise<boolean> {
    const mine = view.current;
    if (mine.isBusy) return false;
    mine.isBusy = true;
    setRunning(true);
    setPending(command);
    setMessage(null);
    try {
      const reply = await send(command);
      // Unacknowledged, it is offered to the next view, which then follows it up.
      if (!mine.isMounted) return false;
      service.acknowledgeOperation(command.operation_id, accountId);
      setPending(null);
      await follow(command, reply);
      return true;
    } catch (failure) {
      setMessage(failureText(failure));
      if (isFinalLifecycleFailure(failure)) {
        setPending(null);
        // Given for a state that is out of date, it would be refused again and again.
        if (errorStatus(failure) !== 429) {
          setOpened({});
          void list.refresh();
        }
      }
      return false;
    } finally {
      mine.isBusy = false;
      setRunning(false);
    }
  }

  const followUp = useEffectEvent(() => void (pending && runLifecycleCommand(pending)));
  const takeBack = useEffectEvent((failure: unknown) => {
    setPending(service.pendingOperation(accountId));
    setMessage(failureText(failure));
  });
  // The view that sent it may have gone with the company before the answer came.
  useEffect(() => {
    service.comingReply()?.then(followUp, takeBack);
  }, [service]);

  const hasFailed = list.value === null && list.error !== null;
  // The companies may be read by themselves, once the network is back.
  const isRead = list.error === null && (message === unread || message === doneButUnread);
  const shownMessage = isRead ? null : message;
  return {
    list: list.value,
    isReading: list.refreshing,
    ...opened,
    message: shownMessage ?? (hasFailed ? 'Gestione aziende non disponibile. Riprova.' : null),
    running,
    /** A command waits to be reconciled. */
    isUnknown: pending !== null && !running,
    isLocked: pending !== null || running,
    async run(intent: LifecycleIntent): Promise<boolean> {
      if (pending) return false;
      const id = intent.action !== 'recovery_queue' && { operation_id: crypto.randomUUID() };
      return runLifecycleCommand({ ...intent, ...id });
    },
    reconcile: () => void (pending && runLifecycleCommand(pending)),
    async refresh(): Promise<void> {
      runtime.onRefresh?.();
      setMessage(null);
      if (!(await list.refresh())) setMessage(unread);
    },
  };
}

export type CompanyLifecycle = ReturnType<typeof useCompanyLifecycle>;
