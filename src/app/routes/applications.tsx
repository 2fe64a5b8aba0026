import type { KeptScreen, PlainScreen } from './entries.ts';

export const applications: PlainScreen = { loading: 'Preparazione candidature…' };

export const agreements: KeptScreen = {
  name: 'agreements',
  when: ({ services }) => services.agreementService,
};
