import type { ApplicationServices } from '#backend/services.records.ts';

type EphemeralServices = Pick<ApplicationServices, 'storyService' | 'reelService'>;

export const createEphemeralServices = (..._wiring: unknown[]): EphemeralServices | null => null;
