import { lazyView } from '#ui/lazyView.tsx';
import type { PlainScreen } from './entries.ts';

const HelpPage = lazyView(() => import('#app/help/HelpPage.tsx'));

export const help: PlainScreen = {
  loadingHeading: 'Aiuto',
  loading: 'Preparazione delle risposte…',
  render: ({ rightsKey, isReady }) => <HelpPage key={rightsKey} foreground={isReady} />,
};
