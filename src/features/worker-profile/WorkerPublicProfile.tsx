import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';

/** The worker exists, but their page cannot be drawn yet. */
export function WorkerPublicProfile(_profile: {
  anonymous: boolean;
  scope: ScopeRef;
  target: ProfileTarget;
  profileService: object;
}) {
  return <UnavailableSection />;
}
