import type { ProfileTarget } from '#core/routing/paths.ts';
import type { PrivacyOperations } from '#features/settings/privacy/privacy.records.ts';
import type { CallGuard } from '../call.records.ts';

/** A person's requests about their data, and the administrators' review. Nothing here deletes. */
export const createPrivacyFacade = ({ manageRequest: manage }: PrivacyOperations) =>
  Object.freeze({
    listRequests: (scope: ProfileTarget, guard: CallGuard) =>
      manage({ ...scope, action: 'list' }, guard),
    requestExport: (scope: ProfileTarget, guard: CallGuard) =>
      manage({ ...scope, action: 'request', request_type: 'export' }, guard),
    requestDeletion: (scope: ProfileTarget, guard: CallGuard) =>
      manage({ ...scope, action: 'request', request_type: 'deletion' }, guard),
    cancelRequest: (scope: ProfileTarget, request_id: string, guard: CallGuard) =>
      manage({ ...scope, action: 'cancel', request_id }, guard),
    exportData: (scope: ProfileTarget, request_id: string, guard: CallGuard) =>
      manage({ ...scope, action: 'export_data', request_id }, guard),
    listAdminRequests: (guard: CallGuard) => manage({ action: 'admin_queue' }, guard),
    inspectRequest: (request_id: string, guard: CallGuard) =>
      manage({ action: 'admin_inventory', request_id }, guard),
    prepareDeletionPlan: (request_id: string, guard: CallGuard) =>
      manage({ action: 'admin_plan', request_id }, guard),
  });

export type PrivacyService = ReturnType<typeof createPrivacyFacade>;
