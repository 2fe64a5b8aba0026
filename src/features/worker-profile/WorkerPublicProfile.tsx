import type { ProfileTarget } from '#core/paths.ts';
import type { ScopeRef } from '#core/scope.ts';
import { UnavailableSection } from '#ui/UnavailableSection.tsx';

/** The worker exists, but their page cannot be drawn yet. */
export function WorkerPublicProfile(_profile: {
  anonymous: boolean;
  scope: ScopeRef;
  target: ProfileTarget;
  profileService: object;
}) {
  return <UnavailableSection />;
}
