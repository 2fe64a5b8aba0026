import type { ContextService } from '#core/auth.ts';
import { StatusScreen } from '#ui/StatusScreen.tsx';

export interface OnboardingRuntime {
  contextService: ContextService;
  checkAlias(alias: string): Promise<unknown>;
}

/** Will make the first worker or company space; new accounts cannot go on yet. */
export function OnboardingRoute(_props: { runtime: OnboardingRuntime }) {
  return <StatusScreen>La creazione del primo profilo non è ancora disponibile.</StatusScreen>;
}
