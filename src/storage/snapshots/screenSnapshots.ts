export { restoreMessagesSnapshot } from '#features/chat/sync/savedMessages.records.ts';
export { restoreHubSnapshot } from '#features/jobs/hub/savedHub.records.ts';
export { restoreOwnerProfileSnapshot } from '#features/worker-profile/cached/savedProfile.records.ts';
