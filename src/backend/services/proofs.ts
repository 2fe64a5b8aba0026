/*
 * Wires evidence, endorsements, practical tests and references, each joined with the live
 * subscription so that a screen can follow changes. The adapters are lazy and none has a switch.
 * The network group must be built first, since workerEvidenceService takes one operation from its
 * radarService.
 */
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import type { networkServices } from './network.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const adapters = () => import('#features/proofs/proofs.adapter.ts');
const hints = () => import('#features/proofs/references/referenceHints.adapter.ts');

export function proofServices(
  { client, live }: Wiring,
  { radarService }: ReturnType<typeof networkServices>,
) {
  const evidence = lazy(adapters, (m) => m.createEvidenceAdapter(client));
  const tests = lazy(adapters, (m) => m.createPracticalTestAdapter(client));
  // Only its subscription is passed on, as a ready member of the reference adapter, so hints load
  // apart from references.
  const referenceHints = lazy(hints, (m) => m.createReferenceHints(client));
  const { resolve } = planCapabilities({
    'evidence.endorsements_connections': evidence,
    'evidence.owner_scoped': evidence,
    'evidence.public': evidence,
    'practical.tests': tests,
    'reference.connections': lazy(adapters, (m) => m.createReferenceAdapter(client), {
      subscribePublicReferenceEvents: referenceHints.subscribePublicReferenceEvents,
    }),
  });
  // Taken off its object and shared by two services, so it must work without `this`.
  const managePracticalTest = resolve('practical.tests').manage;
  const endorsements = resolve('evidence.endorsements_connections').manageConnectionEndorsements;
  // `getData` and `manage` are one and the same operation here; the argument decides what is done.
  return {
    endorsementService: Object.freeze({ getData: endorsements, manage: endorsements, ...live }),
    practicalService: Object.freeze({
      managePracticalTest,
      getCompanyManagement: tests.getCompanyManagement,
      ...live,
    }),
    publicEvidenceService: Object.freeze({
      getData: resolve('evidence.public').getVisibleEvidence,
      ...live,
    }),
    referenceService: Object.freeze({ ...resolve('reference.connections'), ...live }),
    workerEvidenceService: Object.freeze({
      ...resolve('evidence.owner_scoped'),
      manageRadarPreferences: radarService.manageRadarPreferences,
      managePracticalTest,
      ...live,
    }),
  };
}
