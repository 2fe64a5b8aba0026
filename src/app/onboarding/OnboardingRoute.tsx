/*
 * Connects the signed-in account and the backend services to the wizard. It needs a user already
 * present, since user is asserted non-null.
 */
import { useMemo } from 'react';
import type { Services } from '#backend/services.records.ts';
import { useAuth } from '#core/identity/auth.ts';
import { OnboardingWizard } from './OnboardingWizard.tsx';

/** Another account, or the same after signing in again, starts from its own saved steps. */
export function OnboardingRoute({ services }: { services: Services }) {
  const { user, authGeneration, contextService } = useAuth();
  const { aliasChecksService } = services;
  const accountId = user!.id;
  // Memoized so that checkAlias stays the same function between renders until a service or the
  // account changes.
  const runtime = useMemo(
    () => ({
      contextService,
      checkAlias: (alias: string) =>
        aliasChecksService.checkAvailability({ alias, expected_account_id: accountId }),
    }),
    [contextService, aliasChecksService, accountId],
  );
  // A changed key remounts the wizard, which makes its state initializer read storage again.
  const key = JSON.stringify([accountId, authGeneration]);
  return <OnboardingWizard key={key} runtime={runtime} user={user!} />;
}
