import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen } from './entries.ts';

const MessagesPage = lazyView(() => import('#features/chat/messages/MessagesPage.tsx'));

export const messages: KeptScreen = {
  name: 'messages',
  render: (_shell, { presentationKey, onPresentationReady }) => (
    <MessagesPage runtime={{ presentationKey, onPresentationReady }} />
  ),
};
