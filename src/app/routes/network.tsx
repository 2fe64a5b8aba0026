import type { KeptScreen } from './entries.ts';

export const connections: KeptScreen = {
  name: 'network',
  identity: ({ selfIdentities }) => JSON.stringify(selfIdentities),
};

export const directory: KeptScreen = { name: 'secondary-directoryCanPark' };
