import { type ContextService, useAuth } from '#core/auth.ts';
import { OnboardingWizard } from './OnboardingWizard.tsx';

export interface OnboardingRuntime {
  contextService: ContextService;
  checkAlias(alias: string): Promise<unknown>;
}

/** Another account, or the same after signing in again, starts from its own saved steps. */
export function OnboardingRoute({ runtime }: { runtime: OnboardingRuntime }) {
  const { user, authGeneration } = useAuth();
  const key = JSON.stringify([user!.id, authGeneration]);
  return <OnboardingWizard key={key} runtime={runtime} user={user!} />;
}
