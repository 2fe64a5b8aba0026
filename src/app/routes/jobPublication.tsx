import type { PlainScreen } from './entries.ts';

export const publication: PlainScreen = {};

export const ownedJobs: PlainScreen = { loading: 'Caricamento annunci…' };
