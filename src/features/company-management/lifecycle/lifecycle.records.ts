import {
  arranged,
  type Checked,
  count,
  flag,
  having,
  list,
  maybe,
  oneOf,
  type Rule,
  text,
} from '#core/data/exact.ts';
import { refusedWrite } from '#core/data/refusals.ts';

/** Commands that change nothing, and so may be sent while another one waits for its answer. */
export const lifecycleReadActions: ReadonlySet<string> = new Set([
  'list',
  'inspect',
  'recovery_queue',
]);

/** The backend counts these commands, and answers 429 before it carries anything out. */
export const isFinalLifecycleFailure = refusedWrite({ also: [429] });

export const companyLifecycleLabels = { active: 'Attiva', paused: 'In pausa', closed: 'Chiusa' };

/** How long the references for a recovery, and those of its review, must and may be. */
export const referenceLength = { min: 20, max: 2000 } as const;

type AsSeen = { company_id: string; expected_revision: number };

export type LifecycleIntent =
  | { action: 'list' | 'recovery_queue' }
  | { action: 'inspect'; company_id: string }
  | ({ action: 'pause' | 'resume' } & AsSeen)
  | ({ action: 'close'; confirmation: 'CLOSE_COMPANY' } & AsSeen)
  | ({ action: 'offer_transfer'; target_account_id: string } & AsSeen)
  | { action: 'respond_transfer'; request_id: string; accept: boolean }
  | { action: 'cancel_transfer' | 'cancel_recovery'; request_id: string }
  | { action: 'request_recovery'; company_id: string; evidence_reference: string }
  | {
      action: 'review_recovery';
      request_id: string;
      decision: 'approve' | 'reject';
      review_reference: string;
    }
  | { action: 'accept_recovery'; request_id: string; confirmation: 'ACCEPT_COMPANY_OWNERSHIP' };

export type LifecycleCommand = LifecycleIntent & { operation_id?: string };

/** Whether the command changes which contexts the account has, or what it may do in them. */
export const changesContexts = (command: LifecycleIntent) =>
  command.action === 'respond_transfer'
    ? command.accept
    : ['pause', 'resume', 'close', 'accept_recovery'].includes(command.action);

/** What is said of commands whose effect shows far from the button that sent them. */
export const lifecycleNotices: Partial<Record<LifecycleIntent['action'], string>> = {
  offer_transfer: 'Proposta inviata',
  request_recovery: 'Richiesta inviata',
  review_recovery: 'Decisione registrata',
};

const ok = oneOf(true);
const words = maybe(text());

const withName = (row: Record<string, unknown>) => ({
  ...row,
  name: text(1)(row.name) ? row.name : 'Azienda',
});
const company = {
  id: text(1),
  name: text(),
  state: oneOf('active', 'paused', 'closed'),
  revision: count,
};
const listedCompany = arranged(having({ ...company, role: words }), withName);
const request = having({
  id: text(1),
  kind: oneOf('transfer', 'recovery'),
  company_name: words,
  state: words,
  incoming: maybe(flag),
});
export type ListedCompany = Checked<typeof listedCompany>;
export type OwnershipRequest = Checked<typeof request>;

/** A list that is missing has nothing to show. */
const withLists =
  (...names: readonly string[]) =>
  (reply: Record<string, unknown>) => ({
    ...reply,
    ...Object.fromEntries(
      names.map((name) => [name, Array.isArray(reply[name]) ? reply[name] : []]),
    ),
  });

export const lifecycleList = arranged(
  having({ ok, companies: list(listedCompany), requests: list(request) }),
  withLists('companies', 'requests'),
);

const member = having({ account_id: text(1), name: words, role: words });
export const lifecycleInspection = arranged(
  having({ ok, company: arranged(having(company), withName), members: list(member) }),
  withLists('members'),
);
export type LifecycleInspection = Checked<typeof lifecycleInspection>;

const recovery = having({
  id: text(1),
  company_name: words,
  /** An alias or id, as the person has typed it. */
  requested_company_key: words,
  evidence_reference: words,
});
export const recoveryQueue = arranged(
  having({ ok, requests: list(recovery) }),
  withLists('requests'),
);
export type RecoveryQueue = Checked<typeof recoveryQueue>;

export const lifecycleReceipt = having({ ok });
export type LifecycleReceipt = Checked<typeof lifecycleReceipt>;

export function lifecycleReplyTo({ action }: LifecycleCommand): Rule<LifecycleReceipt> {
  if (action === 'list') return lifecycleList;
  if (action === 'inspect') return lifecycleInspection;
  return action === 'recovery_queue' ? recoveryQueue : lifecycleReceipt;
}
