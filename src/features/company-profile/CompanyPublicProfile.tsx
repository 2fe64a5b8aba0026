import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { UnavailableSection } from '#ui/states/UnavailableSection.tsx';

/** The company exists, but its page cannot be drawn yet. */
export function CompanyPublicProfile(_profile: {
  anonymous: boolean;
  scope: ScopeRef;
  target: ProfileTarget;
  profileService: object;
  mediaService: object;
}) {
  return <UnavailableSection />;
}
