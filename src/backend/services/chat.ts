/*
 * Wires chat messages, their synchronisation and the actions on a message from three lazy
 * adapters. Messages and synchronisation go through facades and are there on each page. Message
 * actions are null unless the deployment named in the options matches the migration contract of
 * this build.
 */
import { matchesMigrationContract } from '#core/release/buildEnvironment.ts';
import { createChatServiceFacade, createChatSyncFacade } from '../facades/chat.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const chat = () => import('#features/chat/sync/chat.adapter.ts');
const sync = () => import('#features/chat/sync/chatSync.adapter.ts');
const actions = () => import('#features/chat/actions/messageActions.adapter.ts');

export function chatServices({ client, options }: Wiring) {
  const messages = lazy(chat, (m) => m.createChatAdapter(client));
  const inventory = lazy(sync, (m) => m.createChatSyncAdapter(client));
  const messageActions = lazy(actions, (m) => m.createMessageActionsAdapter(client));
  // Only message actions have a switch. It is no plain boolean: a deployment marker is compared
  // with the contract, so the client does not offer actions for a different one.
  const { when } = planCapabilities(
    {
      'chat.inventory_and_receipts': inventory,
      'chat.media_typing_push': messages,
      'chat.message_actions': messageActions,
      'chat.message_lifecycle': messages,
      'chat.text': messages,
    },
    { 'chat.message_actions': matchesMigrationContract(options.chatMessageActionsDeployment) },
  );
  return {
    chatService: createChatServiceFacade(messages),
    chatSyncService: createChatSyncFacade(inventory),
    messageActionsService: when('chat.message_actions', () => messageActions),
  };
}
