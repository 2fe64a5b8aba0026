import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createMessageActionsAdapter = unbuiltAdapter(
  'MESSAGE_ACTIONS',
  'chat.message_actions',
);
