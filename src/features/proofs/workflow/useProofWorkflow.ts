import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { hasStatus, isNotArrived, isRefusedOrInvalid } from '#core/data/refusals.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import {
  adviceOf,
  reasonOf,
  type LiveService,
  type ProofBinding,
  type ProofKindDescriptor,
} from './workflow.records.ts';

export interface ProofStatus {
  phase: 'waiting' | 'loading' | 'ready' | 'error' | 'uncertain';
  /** The phase `error` follows a press, not a read that nobody asked for. */
  isRefused: boolean;
  /** The phase `error` says that the reader has no right to them any more. */
  isDenied: boolean;
  /** Why the backend refused it, where that is known. */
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

interface Refusal<Choice> {
  error: unknown;
  choice: Choice;
  /** What was in the way, as far as the read after it tells. */
  reason: string | null;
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
  const [advice, setAdvice] = useState<{ key: string; text: string; choice?: Choice } | null>(null);
  const [refusal, setRefusal] = useState<Refusal<Choice> | null>(null);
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
  const saving = resource.saving || isWaiting;
  // Not by a failed re-read: the reason would stand above, out of sight. A press reads again first.
  const isLocked = resource.isBusy || isWaiting || !active || !value;
  const hasNotArrived = command.status === 'refused' && isNotArrived(command.error);
  const isRefused =
    (command.status === 'refused' && !hasNotArrived) || (isUnsent && resource.error !== null);

  function phaseOf(): ProofStatus['phase'] {
    if (!isEnabled) return 'waiting';
    if (command.status === 'unknown') return 'uncertain';
    if (isRefused || resource.error !== null) return 'error';
    return value ? 'ready' : 'loading';
  }

  /** Null when the read failed, which the screen says by itself, or the screen is gone. */
  async function freshData(): Promise<Data | null> {
    if (isLocked) return null;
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

  /** Null when nothing can be sent now, or `error` says why this choice cannot. */
  async function build(choice: Choice): Promise<Command | null> {
    const data = await freshData();
    if (data === null || !kind.operation) return null;
    try {
      const built = kind.operation(data, choice, acting);
      // Otherwise a press could approve a text, or overwrite a consent, that nobody has seen.
      const isSeen = data === value?.data;
      setAdvice(isSeen ? null : { key, text: changedMeanwhile });
      return isSeen ? built : null;
    } catch (refusal) {
      setAdvice({ key, text: adviceOf(refusal), choice });
      resource.dismiss();
      // It may be possible again, of which a page without hints would never hear.
      void resource.refresh();
      return null;
    }
  }

  /** Why the last choice was not sent, until what was read since allows it. */
  function adviceNow(): string | null {
    if (advice?.key !== key) return null;
    const { text, choice } = advice;
    if (choice === undefined || !value) return text;
    try {
      kind.operation?.(value.data, choice, acting);
      return null;
    } catch (refusal) {
      return adviceOf(refusal);
    }
  }

  async function mutate(choice: Choice): Promise<boolean> {
    const built = await build(choice);
    if (!built) return false;
    const outcome = await resource.carryOut(built);
    if (outcome.end === 'refused') await explain(outcome.error, choice);
    return outcome.end === 'done';
  }

  /** A refused command is followed by a read, whose end says what was in its way. */
  async function explain(error: unknown, choice: Choice): Promise<void> {
    setIsWaiting(true);
    const { value: read } = await resource.whenRead();
    setRefusal({ error, choice, reason: read && reasonIn(read.data, error, choice) });
    setIsWaiting(false);
  }

  const reasonIn = (data: Data, error: unknown, choice: Choice) =>
    reasonOf(error, () => kind.operation?.(data, choice, acting));
  const known = refusal?.error === command.error ? refusal : null;
  // What was in the way is gone: the complaint goes with it.
  const isOver = known && value && reasonIn(value.data, known.error, known.choice) !== known.reason;
  const { dismiss } = resource;
  useEffect(() => {
    if (isOver) dismiss();
  }, [isOver, dismiss]);

  return {
    // The proofs can be read again while somebody is asked whether they are sure.
    ...useStable({ mutate }),
    key,
    phase: phaseOf(),
    data: value?.data ?? null,
    failures: value?.failures ?? 0,
    error: adviceNow() ?? (hasNotArrived ? messageOf(command.error) : null),
    doubted: command.status === 'unknown' ? command.held : null,
    refreshing: resource.refreshing,
    isRefused,
    isDenied: hasStatus(403)(resource.error),
    reason: known?.reason ?? null,
    isLocked,
    isBusy: saving || command.status === 'unknown',
    saving,
    refresh() {
      setAdvice(null);
      setIsUnsent(false);
      resource.dismiss();
      void (command.status === 'unknown' ? resource.repeat() : resource.refresh());
    },
  };
}
