/*
 * A plain screen around a lazily imported page, keyed by `actingKey` so that a change of that key
 * remounts the page and drops its state.
 */
import { lazyView } from '#ui/lazyView.tsx';
import type { PlainScreen } from './entries.ts';

const HelpPage = lazyView(() => import('#app/help/HelpPage.tsx'));

export const help: PlainScreen = {
  loadingHeading: 'Aiuto',
  loading: 'Preparazione delle risposte…',
  render: ({ actingKey, isReady }) => <HelpPage key={actingKey} foreground={isReady} />,
};
