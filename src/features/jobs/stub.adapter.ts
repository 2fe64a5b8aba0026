/*
 * Fills the place of the agreements adapter with what `unbuiltAdapter` makes from two names.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createAgreementsAdapter = unbuiltAdapter('AGREEMENTS', 'jobs.agreements');
