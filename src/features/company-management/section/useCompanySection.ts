import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { CallGuard } from '#backend/call.records.ts';
import { assertWhile } from '#core/data/currency.ts';
import { errorStatus } from '#core/data/errors.ts';
import { isAccessLost, isConflict, isNotArrived, offlineText } from '#core/data/refusals.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { contextScopeKey, type ScopeRef } from '#core/identity/scope.ts';
import type { ChangeOver } from '#features/profile/owner/ownerEditor.controller.ts';
import { toast } from '#ui/overlays/toast.tsx';
import type { InCompany, SectionPhase } from './section.records.ts';

/** What the owner page tells each of its sections. */
export interface SectionHost {
  accountId: string | null;
  scope: ScopeRef;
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
  /**
   * Whether the section shows that a command was carried out, which its lost reply cannot tell any more.
   * `before` is what it showed when the command was given.
   */
  shows(data: Data, command: Command, before: Data | null): boolean;
  /** Whether a 409 is told apart from an unknown outcome. */
  hasConflicts?: boolean;
  /** Its commands change rights or the badge, so the page must hear of an unknown outcome. */
  reportsUncertain?: boolean;
}

/** The section can be used on, and `error` says what was wrong. */
const isExplained = (failure: unknown) => errorStatus(failure) === 400 || isNotArrived(failure);

interface Sent<Data, Command> {
  choice: Command;
  call(who: InCompany, guard: CallGuard): Promise<Data>;
}

/**
 * One section of a company's management: a record, and one command at a time whose reply replaces
 * it. Commands carry no id, so none is sent again: what became of one is found in the section.
 */
export function useCompanySection<Data, Command>(
  host: SectionHost,
  section: Section<Data, Command>,
) {
  const { accountId, scope, expectedRole, readRevision, enabled = true } = host;
  const binding = contextScopeKey(accountId, scope);
  const isEnabled = enabled && binding !== null && scope.context_type === 'company';
  const key = isEnabled ? JSON.stringify([binding, section.name, host.authGeneration]) : null;
  const who = { companyId: scope.context_id ?? '', expected_account_id: accountId ?? '' };

  /** Why the last command changed nothing. */
  const [advice, setAdvice] = useState<{ key: string | null; text: string } | null>(null);
  const shown = useRef<string | null>(null);
  useEffect(() => {
    shown.current = key;
    return () => {
      shown.current = null;
    };
  }, [key]);
  const isCurrent = () => key !== null && shown.current === key;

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

  const resource = useResource<Data, Sent<Data, Command>, Data>({
    key,
    keptAs: `company section ${binding} ${section.name}`,
    read: () => ask(section.read, section.roleOf),
    send: ({ call }) => ask(call, section.roleOf),
    valueIn: (reply) => reply,
    findReply: (found, { choice }, before) => (section.shows(found, choice, before) ? found : null),
    onSettled(outcome, { choice }) {
      if (outcome.end === 'done' && section.noticeOf)
        toast.success(section.noticeOf(choice), { id: 'company-section' });
      if (!('error' in outcome)) return;
      const { error } = outcome;
      const said = errorStatus(error) === 400 && section.refusedText?.(choice, data!);
      if (isExplained(error)) setAdvice({ key, text: said || (error as Error).message });
      else if (section.reportsUncertain && haltedBy(error) === 'uncertain')
        host.onAccessUncertain?.();
    },
  });
  const { value: data, refresh: read, command } = resource;
  const [isPreparing, setPreparing] = useState(false);
  const saving = resource.saving || isPreparing;
  const lastRevision = useRef(readRevision);
  useEffect(() => {
    if (lastRevision.current !== readRevision) void read();
    lastRevision.current = readRevision;
  }, [readRevision, read]);

  function phaseNow(): SectionPhase {
    if (!key) return binding ? 'forbidden' : 'waiting';
    const isHalted = command.status === 'unknown' || command.status === 'refused';
    if (isHalted && !isExplained(command.error)) return haltedBy(command.error);
    if (resource.error) return 'error';
    return data ? 'ready' : 'loading';
  }
  const phase = phaseNow();

  function haltedBy(failure: unknown): SectionPhase {
    if (isAccessLost(failure)) return 'error';
    return section.hasConflicts && isConflict(failure) ? 'conflict' : 'uncertain';
  }

  /** Where sockets are blocked, no hint has told of what was saved from another device. */
  async function readNewest(): Promise<Data | null> {
    setPreparing(true);
    const isRead = await read();
    const { value } = await resource.whenRead();
    setPreparing(false);
    return isRead && isCurrent() ? value : null;
  }

  const isMadeOver = (given: unknown): given is ChangeOver<Data, Command> =>
    typeof given === 'function';

  /**
   * Tells whether the command was carried out, as soon as that is sure. Why not is in `error` or
   * `phase`.
   */
  async function mutate(given: Command | ChangeOver<Data, Command>): Promise<boolean> {
    if (saving || phase !== 'ready' || !data) return false;
    // Drawn without the last reason first: the same words come into sight again only in a new box.
    flushSync(dismissError);
    try {
      if (host.isInteractive?.() === false) throw new Error(section.scopeChanged.text);
      if (!navigator.onLine) throw new Error(offlineText);
      const latest = isMadeOver(given) ? await readNewest() : data;
      const choice = isMadeOver(given) ? latest && given(latest) : given;
      if (latest === null || choice === null) return false;
      const call = section.prepare(choice, latest);
      return (await resource.carryOut({ choice, call })).end === 'done';
    } catch (refusal) {
      setAdvice({ key, text: (refusal as Error).message });
      return false;
    }
  }

  /** Also tells what became of a command in doubt. */
  async function refresh(): Promise<void> {
    if (saving) return;
    if (command.status === 'unknown') await resource.repeat();
    else if (await read()) dismissError();
  }

  function dismissError(): void {
    setAdvice(null);
    resource.dismiss();
  }

  return {
    phase,
    /** What was read last. It stays through re-reads and failures, unless access is lost. */
    data,
    saving,
    refreshing: resource.refreshing,
    error: advice?.key === key ? advice.text : null,
    /** A command is on its way or in doubt: fields are disabled, or what is typed now would go with it. */
    isBusy: saving || command.status === 'unknown',
    /** Buttons that send are disabled. */
    isLocked: saving || phase !== 'ready',
    scopeKey: key,
    /** For the keys of forms: what is typed outlives a change of rights, but not of company. */
    formKey: `company ${binding}`,
    ask,
    ...useStable({ refresh, mutate, dismissError }),
  };
}

export type SectionState<Data, Command> = ReturnType<typeof useCompanySection<Data, Command>>;
