import type { KeptScreen } from './entries.ts';

export const agenda: KeptScreen = { name: 'secondary-agendaCanPark' };
