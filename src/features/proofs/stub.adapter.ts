/*
 * Makes three adapter factories with `unbuiltAdapter`, each from one upper-case name and the
 * dotted names that follow it.
 */
import { unbuiltAdapter } from '#backend/unbuilt.ts';

export const createPracticalTestAdapter = unbuiltAdapter('PRACTICAL_TEST', 'practical.tests');
export const createReferenceAdapter = unbuiltAdapter('REFERENCE', 'reference.connections');
export const createEvidenceAdapter = unbuiltAdapter(
  'EVIDENCE',
  'evidence.owner_scoped',
  'evidence.public',
  'evidence.endorsements_connections',
);
