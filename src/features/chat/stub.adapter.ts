import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createChatAdapter = unbuiltAdapter(
  'CHAT',
  'chat.text',
  'chat.message_lifecycle',
  'chat.media_typing_push',
);
export const createChatSyncAdapter = unbuiltAdapter('CHAT_SYNC', 'chat.inventory_and_receipts');
export const createMessageActionsAdapter = unbuiltAdapter(
  'MESSAGE_ACTIONS',
  'chat.message_actions',
);
