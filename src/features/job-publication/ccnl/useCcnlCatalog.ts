/*
 * Reads a company's agreements, then the levels of the chosen one, and keeps the author's choice
 * in step with what was found. The second read waits until the first has shown the chosen
 * agreement among the offered rows. Results are returned for display and also reported through the
 * callbacks, from effects: a choice found again is passed on as a hydration, and one that has
 * vanished is cleared with null. No callback is called once isCurrent says no.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import type { IsCurrent } from '#core/data/currency.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';
import type { CcnlAgreementRow, CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';
import type { JobCatalogService } from '#features/jobs/adapter/jobCalls.records.ts';
import { readCatalogPage, readCatalogPages } from './catalogPages.controller.ts';
import {
  type CcnlCatalogState,
  ccnlEffectiveDate,
  isOfferedAgreement,
  isOfferedLevel,
} from './catalogState.records.ts';

/** The row was only read again; the author chose nothing. */
export type Hydration = { hydrate: true };

export interface CcnlCatalogOptions {
  service: JobCatalogService;
  accountId: string;
  runtimeKey: string;
  isCurrent: IsCurrent;
  /**
   * Part of both query keys, so a new number starts new reads. It also goes into the reported
   * state, where ccnlSnapshotRevisions compares it.
   */
  refreshVersion: number;
  actorType: unknown;
  companyId: string | null;
  employmentRegime: string;
  /** The job's start date, as typed. */
  effectiveDate: string;
  contextReady: boolean;
  /**
   * Empty while no agreement is chosen, and then never counted as gone.
   */
  collectiveAgreementId: string;
  levelId: string;
  onCatalogState(state: CcnlCatalogState): void;
  onAgreementChange(agreement: CcnlAgreementRow | null, options?: Hydration): void;
  onLevelChange(level: CcnlLevelRow | null, options?: Hydration): void;
}

/** Minimums from an earlier visit must never be published, and a re-read must not surprise. */
const freshOnce = {
  staleTime: 0,
  retry: false,
  networkMode: 'always',
  refetchOnMount: 'always',
  refetchOnWindowFocus: false,
  refetchOnReconnect: false,
} as const;

/** The company's agreements and the levels of the chosen one; the choice is kept in step with them. */
export function useCcnlCatalog(options: CcnlCatalogOptions) {
  const { service, accountId, companyId, isCurrent, refreshVersion, levelId } = options;
  const { collectiveAgreementId: agreementId } = options;
  // Null for a start date that is not valid, which keeps both reads off.
  const date = ccnlEffectiveDate(options.effectiveDate);
  const isSubordinate = options.employmentRegime === 'subordinate';
  const enabled =
    options.contextReady &&
    isSubordinate &&
    options.actorType === 'company' &&
    !!date &&
    !!companyId;
  // Belongs to both query keys, so that an answer read for another account, runtime or refresh is
  // not taken for this one.
  const owner = ['supabase', accountId, options.runtimeKey, refreshVersion];
  const filters = {
    expected_account_id: accountId,
    company_id: companyId ?? undefined,
    current_only: true,
    effective_date: date ?? undefined,
  };

  const agreementsRead = useQuery({
    ...freshOnce,
    enabled,
    queryKey: ['ccnl-company-catalog', ...owner, companyId ?? 'none', date],
    queryFn: () =>
      withWriteTimeout(() =>
        readCatalogPages(service, { ...filters, company_only: true }, isCurrent),
      ),
  });
  // Filtering makes a new array on each render, but the rows in it stay the same objects, so
  // effects that depend on a row do not run again for that.
  const agreements = agreementsRead.data?.agreements.filter(isOfferedAgreement) ?? [];
  const chosen = agreements.find(({ id }) => id === agreementId) ?? null;

  const levelFilters = {
    ...filters,
    collective_agreement_id: agreementId,
    include_levels: true,
    limit: 1,
  };
  // An agreement that is no longer offered has no levels read for it.
  const levelsRead = useQuery({
    ...freshOnce,
    enabled: enabled && chosen !== null,
    queryKey: [
      'ccnl-levels',
      ...owner,
      'company',
      companyId ?? 'none',
      agreementId || 'none',
      date,
    ],
    queryFn: () => withWriteTimeout(() => readCatalogPage(service, levelFilters, isCurrent)),
  });
  const levels = levelsRead.data?.levels_by_agreement?.[agreementId]?.filter(isOfferedLevel) ?? [];
  const level = levels.find(({ id }) => id === levelId) ?? null;
  // Taken from the levels' answer and not from the list, so that the reported agreement and level
  // come from one read.
  const agreement = levelsRead.data?.agreements.find(({ id }) => id === agreementId) ?? null;

  // During a repeated read the old data stays and isSuccess remains true, so isFetching has to be
  // checked as well.
  const hasAgreements = enabled && agreementsRead.isSuccess && !agreementsRead.isFetching;
  const hasLevels = enabled && levelsRead.isSuccess && !levelsRead.isFetching;
  const ready = hasAgreements && hasLevels;
  // While the list is loading, or after it failed, a missing row proves nothing and the choice is
  // kept. A change of regime clears it at once.
  const isAgreementGone = agreementId !== '' && (!isSubordinate || (hasAgreements && !chosen));
  // Once the agreement is gone the levels are no longer read, so hasLevels could not tell that the
  // level went with it.
  const isLevelGone =
    levelId !== '' && (!isSubordinate || isAgreementGone || (hasLevels && !level));

  // An effect event sees the options of the latest render, so callbacks that are new on each
  // render do not set off the effects below.
  const report = useEffectEvent((tell: (to: CcnlCatalogOptions) => void) => {
    if (isCurrent()) tell(options);
  });
  // Sent while not ready too, so that the receiver stops relying on an earlier ready state.
  useEffect(() => {
    report((to) => to.onCatalogState({ date, refreshVersion, ready, agreement, level }));
  }, [date, refreshVersion, ready, agreement, level]);
  useEffect(() => {
    if (ready && agreement) report((to) => to.onAgreementChange(agreement, { hydrate: true }));
  }, [ready, agreement]);
  useEffect(() => {
    if (level) report((to) => to.onLevelChange(level, { hydrate: true }));
  }, [level]);
  // The agreement is cleared before its level. The flags are the dependencies, so this runs when
  // one changes and not on each render.
  useEffect(() => {
    if (isAgreementGone) report((to) => to.onAgreementChange(null));
    if (isLevelGone) report((to) => to.onLevelChange(null));
  }, [isAgreementGone, isLevelGone]);

  return { date, enabled, agreementsRead, agreements, chosen, levelsRead, levels, level };
}
