import type { KeptScreen, PlainScreen } from './entries.ts';

export const area: PlainScreen = {};

export const verification: PlainScreen = {};

export const monitor: PlainScreen = {};

export const accountReset: PlainScreen = { loading: 'Preparazione dello strumento…' };

export const payTables: PlainScreen = {};

export const market: KeptScreen = {
  name: 'market-intelligence',
  when: ({ user, services }) => user.role === 'admin' && services.marketService,
};

export const postModeration: KeptScreen = { name: 'post-moderation' };

export const reviewModeration: KeptScreen = {
  name: 'review-moderation',
  loading: 'Apertura moderazione recensioni…',
};
