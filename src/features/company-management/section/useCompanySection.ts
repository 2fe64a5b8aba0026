import { useEffect, useRef, useState } from 'react';
import type { CallGuard } from '#backend/call.records.ts';
import { assertWhile } from '#core/data/currency.ts';
import { errorStatus } from '#core/data/errors.ts';
import { isAccessLost, isConflict } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { type ActiveContext, contextScopeKey } from '#core/identity/scope.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { type InCompany, offlineText, type SectionPhase } from './section.records.ts';

/** What the owner page tells each of its sections. */
export interface SectionHost {
  accountId: string | null;
  scope: Pick<
    ActiveContext,
    'isReady' | 'context_type' | 'context_id' | 'role' | 'authority_version'
  >;
  authGeneration?: number;
  enabled?: boolean;
  /** The role that the page was given. A reply with another one makes it check the rights. */
  expectedRole?: string;
  /** Whenever it changes the section reads again, while what is on screen stays. */
  readRevision?: unknown;
  /** Asked before each command. */
  isInteractive?(): boolean;
  onAccessChanged?(): void;
  onAccessUncertain?(): void;
}

interface Section<Data, Command> {
  /** Which section, and which page of it: another name starts afresh. */
  name: string;
  /** Why a command is not sent after the active profile has changed. */
  scopeChanged: { code: string; text: string };
  roleOf(data: Data): string | null;
  read(who: InCompany, guard: CallGuard): Promise<Data>;
  /**
   * Gives the call, whose reply is all that the section shows. What it throws is shown, and nothing
   * is sent.
   */
  prepare(command: Command, data: Data): (who: InCompany, guard: CallGuard) => Promise<Data>;
  /** Says that a command was confirmed. */
  noticeOf?(command: Command): string;
  /** What a 400 shows in place of its own message, which never says what was wrong. */
  refusedText?(command: Command, data: Data): string | null;
  /** Whether a 409 is told apart from an unknown outcome. */
  hasConflicts?: boolean;
  /** Its commands change rights or the badge, so the page must hear of an unknown outcome. */
  reportsUncertain?: boolean;
}

interface Writing {
  key: string | null;
  saving?: boolean;
  /** Only `refresh` leads on, so that nobody repeats a command without having seen the list. */
  halted?: 'error' | 'conflict' | 'uncertain';
  /** Why the last command was refused. */
  error?: string;
}

/**
 * One section of a company's management: a record, and one command at a time whose reply replaces
 * it. Commands carry no id, so none is ever sent again by itself.
 */
export function useCompanySection<Data, Command>(
  host: SectionHost,
  section: Section<Data, Command>,
) {
  const { accountId, scope, expectedRole, readRevision, enabled = true } = host;
  const binding = contextScopeKey(accountId, scope);
  const rights = [host.authGeneration, scope.role, scope.authority_version, expectedRole];
  const isEnabled = enabled && binding !== null && scope.context_type === 'company';
  const key = isEnabled ? JSON.stringify([binding, section.name, ...rights]) : null;
  const who = { companyId: scope.context_id ?? '', expected_account_id: accountId ?? '' };

  const [written, setWriting] = useState<Writing>({ key });
  if (written.key !== key) setWriting({ key });
  const { saving = false, halted, error = null } = written;
  const shown = useRef<string | null>(null);
  const sending = useRef<string | null>(null);
  useEffect(() => {
    shown.current = key;
    return () => {
      shown.current = null;
    };
  }, [key]);
  const isCurrent = () => key !== null && shown.current === key;
  const isSending = () => sending.current === key;

  /** Any call of the section: the page hears when the rights turn out to be others. */
  async function ask<Reply>(
    send: (who: InCompany, guard: CallGuard) => Promise<Reply>,
    roleOf?: (reply: Reply) => string | null,
  ) {
    const assertCurrent = assertWhile(isCurrent, section.scopeChanged.code);
    try {
      const reply = await withWriteTimeout(() => send(who, { assertCurrent }));
      assertCurrent();
      if (expectedRole && roleOf && roleOf(reply) !== expectedRole) host.onAccessChanged?.();
      return reply;
    } catch (failure) {
      if (isCurrent() && isAccessLost(failure)) host.onAccessChanged?.();
      throw failure;
    }
  }

  const resource = useResource({ key, read: () => ask(section.read, section.roleOf) });
  const { value: data, refresh: read } = resource;
  const lastRevision = useRef(readRevision);
  useEffect(() => {
    if (lastRevision.current !== readRevision) void read();
    lastRevision.current = readRevision;
  }, [readRevision, read]);

  function phaseNow(): SectionPhase {
    if (!key) return binding ? 'forbidden' : 'waiting';
    if (halted) return halted;
    if (resource.error) return 'error';
    return data ? 'ready' : 'loading';
  }
  const phase = phaseNow();

  function afterFailure(failure: unknown, command: Command): Omit<Writing, 'key'> {
    if (errorStatus(failure) === 400)
      return { error: section.refusedText?.(command, data!) ?? (failure as Error).message };
    if (isAccessLost(failure)) return { halted: 'error' };
    if (section.hasConflicts && isConflict(failure)) return { halted: 'conflict' };
    if (section.reportsUncertain) host.onAccessUncertain?.();
    return { halted: 'uncertain' };
  }

  /** Tells whether the command was confirmed. Why not is in `error` or `phase`. */
  async function mutate(command: Command): Promise<boolean> {
    if (isSending() || phase !== 'ready' || !data) return false;
    let send;
    try {
      if (host.isInteractive?.() === false) throw new Error(section.scopeChanged.text);
      if (!navigator.onLine) throw new Error(offlineText);
      send = section.prepare(command, data);
    } catch (refusal) {
      setWriting({ key, error: (refusal as Error).message });
      return false;
    }
    sending.current = key;
    setWriting({ key, saving: true });
    try {
      const reply = await ask(send, section.roleOf);
      resource.update(() => reply);
      setWriting({ key });
      if (section.noticeOf) toast.success(section.noticeOf(command), { id: 'company-section' });
      return true;
    } catch (failure) {
      if (isCurrent()) setWriting({ key, ...afterFailure(failure, command) });
      return false;
    } finally {
      if (isSending()) sending.current = null;
    }
  }

  async function refresh(): Promise<void> {
    if (isSending()) return;
    if ((await read()) && isCurrent() && !isSending()) setWriting({ key });
  }

  function dismissError(): void {
    if (error) setWriting({ ...written, error: undefined });
  }

  return {
    phase,
    /** What was read last. It stays through re-reads and failures, unless access is lost. */
    data,
    saving,
    refreshing: resource.refreshing,
    error,
    /** Buttons that send are disabled; fields only while `saving`. */
    isLocked: saving || phase !== 'ready',
    scopeKey: key,
    /** For the keys of forms: what is typed outlives a change of rights, but not of company. */
    formKey: `company ${binding}`,
    ask,
    ...useStable({ refresh, mutate, dismissError }),
  };
}

export type SectionState<Data, Command> = ReturnType<typeof useCompanySection<Data, Command>>;
