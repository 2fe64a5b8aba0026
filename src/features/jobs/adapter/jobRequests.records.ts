import { capabilityManifest } from '#backend/manifest.ts';
import { notMigrated, type OperationChoice } from '#backend/operation.records.ts';
import { activityRequests } from './activity.records.ts';
import { applicationRequests } from './applications.records.ts';
import { catalog } from './catalog.records.ts';
import { discoveryRequests } from './discovery.records.ts';
import { publicationRequests } from './publication.records.ts';
import { manageSavedSearches } from './savedSearches.records.ts';

/** Everything about announcements but the agreements, which have an adapter of their own. */
export const jobRequests = {
  ...publicationRequests,
  catalog,
  ...discoveryRequests,
  ...applicationRequests,
  ...activityRequests,
  manageSavedSearches,
  ...notMigrated(
    capabilityManifest['jobs.remaining'].operations,
    () => 'JOB_CAPABILITY_NOT_MIGRATED',
  ),
} satisfies Record<string, OperationChoice>;
