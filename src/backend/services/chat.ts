import { matchesMigrationContract } from '#core/release/buildEnvironment.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { unbuiltService } from '../unbuilt.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const chat = () => import('#features/chat/stub.adapter.ts');

export function chatServices({ client, options }: Wiring) {
  const messages = lazy(chat, (m) => m.createChatAdapter(client));
  const { when } = planCapabilities(
    {
      'chat.inventory_and_receipts': lazy(chat, (m) => m.createChatSyncAdapter(client)),
      'chat.media_typing_push': messages,
      'chat.message_actions': lazy(chat, (m) => m.createMessageActionsAdapter(client)),
      'chat.message_lifecycle': messages,
      'chat.text': messages,
    },
    { 'chat.message_actions': matchesMigrationContract(options.chatMessageActionsDeployment) },
  );
  return {
    chatService: unbuiltService(),
    chatSyncService: unbuiltService(),
    messageActionsService: when('chat.message_actions', () => unbuiltService()),
  };
}
