import type { KeptScreen, PlainScreen } from './entries.ts';

export const inbox: PlainScreen = {};

export const settings: PlainScreen = {};

export const plans: KeptScreen = {
  name: 'premium',
  when: ({ services }) => services.premiumService,
  loading: 'Caricamento Premium…',
};
