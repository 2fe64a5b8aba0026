import { useMemo } from 'react';
import { OnboardingRoute } from '#app/onboarding/OnboardingRoute.tsx';
import type { Services } from '#backend/services.records.ts';
import { useAuth } from '#core/auth.ts';

/** Gives the first steps what they need to find a free alias and to make the first space. */
export function OnboardingEntry({ services }: { services: Services }) {
  const { user, contextService } = useAuth();
  const { aliasChecksService } = services;
  const accountId = user!.id;
  const runtime = useMemo(
    () => ({
      contextService,
      checkAlias: (alias: string) =>
        aliasChecksService.checkAvailability({ alias, expected_account_id: accountId }),
    }),
    [contextService, aliasChecksService, accountId],
  );
  return <OnboardingRoute runtime={runtime} />;
}
