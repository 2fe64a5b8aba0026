import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { hasStatus, isNotArrived, isRefusedOrInvalid } from '#core/data/refusals.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import { useComplaint } from './useComplaint.ts';
import {
  type LiveService,
  obstacleTo,
  type ProofBinding,
  type ProofKindDescriptor,
  reasonOf,
} from './workflow.records.ts';

export interface ProofStatus {
  phase: 'waiting' | 'loading' | 'ready' | 'error' | 'uncertain';
  /** The phase `error` follows a press, not a read that nobody asked for. */
  isRefused: boolean;
  /** The phase `error` says that the reader has no right to them any more. */
  isDenied: boolean;
  /** Why it was refused, where that is known. */
  reason: string | null;
  saving: boolean;
  /** A command is on its way or in doubt: fields are disabled, or what is typed now would go with it. */
  isBusy: boolean;
  /** Nothing can be sent now. Typing goes on. A press during a mere re-read waits for its end. */
  isLocked: boolean;
  refreshing: boolean;
  /** Why the last choice was not sent. */
  error: string | null;
  /** Reads again. After an unknown outcome it finds out how that command has ended. */
  refresh(): void;
}

export interface ProofWorkflowState<Data, Choice, Command = unknown> extends ProofStatus {
  /** Stays through re-reads and outages, so that no open form is taken away. */
  data: Data | null;
  /** How many commands had not been confirmed when the data were read. */
  failures: number;
  /** Account, context, kind and target: what the key of a kept form begins with. */
  key: string;
  /** What may or may not have been carried out. */
  doubted: Readonly<Command> | null;
  /** True once the command was carried out, which may take until the person has read again. */
  mutate(choice: Choice): Promise<boolean>;
}

const messageOf = (error: unknown) => (error as Error).message;
const changedMeanwhile = 'Non inviato: i dati sono appena cambiati. Controllali e riprova.';

/**
 * Reads one kind of proof, keeps it current, and sends one command at a time. Most commands carry no
 * id and are never sent again: the proofs themselves tell what became of one.
 */
export function useProofWorkflow<Service extends LiveService, Data, Choice, Command extends object>(
  binding: ProofBinding<Service>,
  kind: ProofKindDescriptor<Service, Data, Choice, Command>,
): ProofWorkflowState<Data, Choice, Command> {
  const { accountId, scope, service, target, refreshKey } = binding;
  const { open = true, active = true, previewAsVisitor = false } = binding;
  const scopeKey = contextScopeKey(accountId, scope);
  const key = JSON.stringify([scopeKey, kind.key, target?.context_id, previewAsVisitor]);
  const isEnabled = open && scopeKey !== null && (!target || target.context_type === 'worker');
  const acting = actingOf(binding);
  const [isWaiting, setIsWaiting] = useState(false);
  const [isUnsent, setIsUnsent] = useState(false);
  const failures = useRef(0);
  const sinceRead = useRef<{ command?: Command; data?: Data; isHinted?: true }>({});

  const resource = useResource<{ data: Data; failures: number }, Command>({
    key: isEnabled ? key : null,
    active,
    keptAs: `proofs ${key}`,
    findReply: ({ data }, sent, before) =>
      kind.shows?.(data, sent, acting, before?.data) ? true : null,
    hasId: (sent) => kind.hasId?.(sent) === true,
    isRefusal: isRefusedOrInvalid,
    async read(assertCurrent) {
      const { command, data: before, isHinted } = sinceRead.current;
      const after = command && before && !isHinted ? { command, data: before } : null;
      sinceRead.current = {};
      const guard = { assertCurrent };
      const data = await kind.list(service, { acting, target, previewAsVisitor, guard, after });
      assertCurrent();
      sinceRead.current.data = data;
      return { data, failures: failures.current };
    },
    async send(command, isCurrent) {
      try {
        await kind.write!(service, command, acting);
      } catch (error) {
        failures.current += 1;
        throw error;
      }
      if (isCurrent()) sinceRead.current.command = command;
    },
    ...(refreshKey === undefined && {
      hints: (onHint, watch) =>
        service.subscribeNotificationEvents?.(
          () => {
            sinceRead.current.isHinted = true;
            onHint();
          },
          { ...acting, ...watch },
        ),
    }),
  });

  const readFor = useRef(refreshKey);
  const readAgain = useEffectEvent(resource.refresh);
  useEffect(() => {
    if (!active || readFor.current === refreshKey) return;
    readFor.current = refreshKey;
    void readAgain();
  }, [active, refreshKey]);

  const { value, command } = resource;
  const commandOf = (data: Data, choice: Choice) => kind.operation!(data, choice, acting);
  const { complain, ...complaint } = useComplaint<Choice>({
    key,
    failures: value?.failures ?? null,
    obstacleTo: (choice) => obstacleTo(() => commandOf(value!.data, choice)),
  });
  const saving = resource.saving || isWaiting;
  // Not by a failed re-read: the reason would stand above, out of sight. A press reads again first.
  const isLocked = resource.isBusy || isWaiting || !active || !value;
  const hasNotArrived = command.status === 'refused' && isNotArrived(command.error);
  const isRefused =
    (command.status === 'refused' && !hasNotArrived && !complaint.isOver) ||
    (isUnsent && resource.error !== null);

  function phaseOf(): ProofStatus['phase'] {
    if (!isEnabled) return 'waiting';
    if (command.status === 'unknown') return 'uncertain';
    if (isRefused || resource.error !== null) return 'error';
    return value ? 'ready' : 'loading';
  }

  /** Null when the read failed, which the screen says by itself, or the screen is gone. */
  async function freshData(): Promise<Data | null> {
    setIsWaiting(true);
    let read = await resource.whenRead();
    if (read.error !== null) {
      await resource.refresh();
      read = await resource.whenRead();
    }
    setIsWaiting(false);
    setIsUnsent(read.error !== null);
    return read.error === null && !read.refreshing ? (read.value?.data ?? null) : null;
  }

  const complainOf = (choice: Choice, obstacle: string | null, otherwise: string | null) =>
    complain({ key, choice, failures: failures.current, obstacle, otherwise });

  /** Whoever goes on before the reason could be read is still told it. */
  function forgetRefusal(): void {
    if (complaint.isAwaited) return;
    complain(null);
    resource.dismiss();
  }

  async function mutate(choice: Choice): Promise<boolean> {
    if (isLocked || !kind.operation) return false;
    forgetRefusal();
    const data = await freshData();
    if (data === null) return false;
    complain(null);
    const obstacle = obstacleTo(() => commandOf(data, choice));
    // Otherwise a press could approve a text, or overwrite a consent, that nobody has seen.
    if (obstacle !== null || data !== value.data) {
      resource.dismiss();
      complainOf(choice, obstacle, changedMeanwhile);
      // It may be possible again, of which a page without hints would never hear.
      if (obstacle !== null) void resource.refresh();
      return false;
    }
    const outcome = await resource.carryOut(commandOf(data, choice));
    if (outcome.end === 'refused') {
      // It is followed by a read, whose end says what was in its way.
      setIsWaiting(true);
      await resource.whenRead();
      const { error } = outcome;
      complainOf(choice, null, isNotArrived(error) ? messageOf(error) : reasonOf(error));
      setIsWaiting(false);
    }
    return outcome.end === 'done';
  }

  return {
    // The proofs can be read again while somebody is asked whether they are sure.
    ...useStable({ mutate }),
    key,
    phase: phaseOf(),
    data: value?.data ?? null,
    failures: value?.failures ?? 0,
    error: isRefused ? null : (complaint.text ?? (hasNotArrived ? messageOf(command.error) : null)),
    doubted: command.status === 'unknown' ? command.held : null,
    refreshing: resource.refreshing,
    isRefused,
    isDenied: hasStatus(403)(resource.error),
    reason: isRefused ? complaint.text : null,
    isLocked,
    isBusy: saving || command.status === 'unknown',
    saving,
    refresh() {
      setIsUnsent(false);
      forgetRefusal();
      void (command.status === 'unknown' ? resource.repeat() : resource.refresh());
    },
  };
}
