import { anyId } from '#backend/commandParts.records.ts';
import { byAction, needed, type Part, rpc } from '#backend/operation.records.ts';
import { contextType, oneOf } from '#core/data/exact.ts';

const fault = 'INVALID_CONTEXT';
/** Members that say nothing to the backend are left out. */
const members = 'any';

const subject = (name: string, ...parts: readonly Part[]) =>
  rpc(
    name,
    fault,
    [needed('context_type', contextType, fault), anyId('context_id', fault), ...parts],
    { members },
  );
const requestId = anyId('request_id', 'REQUEST_ID_REQUIRED');
const review = (...parts: readonly Part[]) =>
  rpc('manage_privacy_admin_request', fault, parts, { members });

/**
 * What people ask about their own data, and what administrators look at before they answer. None of
 * it deletes anything.
 */
export const managePrivacyRequest = byAction(
  {
    list: subject('manage_privacy_subject_request'),
    request: subject(
      'manage_privacy_subject_request',
      needed('request_type', oneOf('export', 'deletion'), 'INVALID_REQUEST_TYPE'),
    ),
    cancel: subject('manage_privacy_subject_request', requestId),
    export_data: subject('export_privacy_subject_data', requestId),
    admin_queue: review(),
    admin_inventory: review(requestId),
    admin_plan: review(requestId),
  },
  'PRIVACY_CAPABILITY_NOT_MIGRATED',
  { usual: 'list', status: 501 },
);
