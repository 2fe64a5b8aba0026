import { useEffect, useEffectEvent } from 'react';
import type { CompanyProfileRuntime } from './runtime.records.ts';

/** Reports a visit for each `readKey`; the backend counts one in half an hour. Null: none yet. */
export function useCompanyProfileViewTracking(
  { accountId, scope, target, insightService }: CompanyProfileRuntime,
  readKey: string | null,
): void {
  const report = useEffectEvent(() => {
    const visit = {
      companyId: target.context_id,
      eventType: 'profile_view',
      targetType: 'company',
      actorContextType: scope.context_type!,
      actorContextId: scope.context_id!,
      expected_account_id: accountId,
    } as const;
    insightService?.trackInsightEvent(visit).catch(() => {});
  });
  useEffect(() => {
    if (readKey !== null) report();
  }, [readKey]);
}
