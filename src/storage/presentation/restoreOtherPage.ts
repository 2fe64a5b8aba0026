/*
 * Picks the rule by which a stored value is checked, according to the domain it was asked under.
 * An unknown domain gives null, which restoreCachedPage() treats like a copy that is not there.
 */
import { restoreMessagesSnapshot } from '#features/chat/sync/savedMessages.records.ts';
import { restoreHubSnapshot } from '#features/jobs/hub/savedHub.records.ts';
import { restoreOwnerProfileSnapshot } from '#features/profile/cached/savedProfile.records.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';
import type { PageRequest } from './presentation.records.ts';

/** Proves the copy of any screen but Home. */
export function restoreOtherPage(
  value: unknown,
  { domain, key }: PageRequest,
  scope: { context_type: string; context_id: string },
): ScreenSnapshot | null {
  switch (domain) {
    case 'messages':
      return restoreMessagesSnapshot(value);
    case 'profile-owner':
    // Both views of one's own profile share a rule; the key tells a worker's from a company's.
    case 'profile-preview-owner':
      return restoreOwnerProfileSnapshot(value, key, scope.context_id);
    case 'work':
      return restoreHubSnapshot(value, 'work', scope);
    case 'company-hub':
      return restoreHubSnapshot(value, 'company', scope);
    default:
      return null;
  }
}
