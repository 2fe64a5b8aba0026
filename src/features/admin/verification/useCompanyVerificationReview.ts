/*
 * Holds the state behind the verification screen: it reads the list of the current tab, sends one
 * decision at a time and folds both into a single phase. List and decision share a key made of
 * scope, tab and a reload count, so a change of any of these reaches both. A decision that
 * succeeds is answered with a list, which replaces the shown one without another read.
 */
import { useState } from 'react';
import { hasStatus } from '#core/data/refusals.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useResource } from '#core/hooks/useResource.ts';
import { contextScopeKey, type ScopeBinding } from '#core/identity/scope.ts';
import { useEntryState } from '#core/routing/useEntryState.ts';
import type { CompanyOperations } from '#features/company-management/adapter/companyCalls.records.ts';
import type {
  VerificationReviewList,
  VerificationReviewTab,
} from '#features/company-management/verification/review.records.ts';
import {
  type DecisionCommand,
  decisionCommand,
  type DecisionIntent,
  phaseAfterFailedDecision,
  staleReviewText,
} from './decisions.records.ts';

export interface VerificationReviewOptions extends ScopeBinding {
  isPlatformAdmin: boolean;
  service: Pick<CompanyOperations, 'manageVerification'>;
}

export function useCompanyVerificationReview(options: VerificationReviewOptions) {
  const { accountId: expected_account_id, scope, isPlatformAdmin, service } = options;
  // The screen goes with a look at a company or at another window; its reader comes back to the list.
  const [tab, setTab] = useEntryState<VerificationReviewTab>('tab', 'pending');
  const [reloads, setReloads] = useState(0);
  const scopeKey = contextScopeKey(expected_account_id, scope);
  // Null without a scope or the administrator's right; `currentPhase` then answers before it looks
  // at the list, and tab changes and refreshes do nothing.
  const key = scopeKey && isPlatformAdmin ? JSON.stringify([scopeKey, tab, reloads]) : null;

  const action = tab === 'pending' ? 'list_pending' : 'list_verified';
  const list = useResource<VerificationReviewList>({
    key,
    read: () => service.manageVerification({ action, expected_account_id }),
  });
  const decision = useHeldCommand<
    { intent: DecisionIntent; command: DecisionCommand },
    VerificationReviewList
  >({
    key: key ?? '',
    // The account is added at sending, as `decisionCommand` knows only the list and the intent.
    send: ({ command }) => service.manageVerification({ ...command, expected_account_id }),
    // A decision has no id and is never sent again: a fresh list shows what became of it.
    isRefusal: () => true,
    onSettled: (outcome) => outcome.end === 'done' && list.update(() => outcome.reply),
  });

  function currentPhase() {
    if (!scopeKey) return 'waiting';
    if (!isPlatformAdmin) return 'forbidden';
    // Comes before the list's own status: the list may still be ready, yet after a conflict or an
    // unclear outcome its rows are no longer fit to decide on.
    if (decision.status === 'refused') return phaseAfterFailedDecision(decision.error);
    if (list.status === 'error') return hasStatus(401, 403)(list.error) ? 'forbidden' : 'error';
    return list.status === 'ready' ? 'ready' : 'loading';
  }
  const phase = currentPhase();
  // Null in every phase but `ready`, which also makes `mutate` refuse a decision on rows that are
  // not shown.
  const data = phase === 'ready' ? list.value : null;
  const saving = decision.isLocked;

  return {
    phase,
    data,
    tab,
    saving,
    error: data && decision.status === 'refused' ? 'Controlla i dati e la motivazione.' : '',
    pendingAction: decision.held?.intent,
    changeTab(next: VerificationReviewTab) {
      if (key && !saving) setTab(next);
    },
    refresh() {
      // A new count changes the key, and the list is read again under it.
      if (key && !saving) setReloads(reloads + 1);
    },
    /** Throws what keeps the decision from being sent; what becomes of it shows in the state. */
    async mutate(intent: DecisionIntent): Promise<void> {
      if (!data) throw new Error(staleReviewText);
      if (saving) throw new Error('Operazione già in corso.');
      // `decisionCommand` runs first and may throw, and then nothing is handed over for sending.
      await decision.give({ intent, command: decisionCommand(data, intent) });
    },
  } as const;
}

export type VerificationReviewState = ReturnType<typeof useCompanyVerificationReview>;
