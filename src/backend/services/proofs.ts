import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import type { companyServices } from './companies.ts';
import type { networkServices } from './network.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const adapters = () => import('#features/proofs/stub.adapter.ts');
const hints = () => import('#features/proofs/references/referenceHints.adapter.ts');

type Neighbours = ReturnType<typeof companyServices> & ReturnType<typeof networkServices>;

export function proofServices(
  { client, live }: Wiring,
  { companyEditorService, radarService }: Neighbours,
) {
  const evidence = lazy(adapters, (m) => m.createEvidenceAdapter(client));
  const referenceHints = lazy(hints, (m) => m.createReferenceHints(client));
  const { resolve, when } = planCapabilities(
    {
      'evidence.endorsements_connections': evidence,
      'evidence.owner_scoped': evidence,
      'evidence.public': evidence,
      'practical.tests': lazy(adapters, (m) => m.createPracticalTestAdapter(client)),
      'reference.connections': lazy(adapters, (m) => m.createReferenceAdapter(client), {
        subscribePublicReferenceEvents: referenceHints.subscribePublicReferenceEvents,
      }),
    },
    // Not built yet. Profile pages do without these services, but not with ones that only fail.
    {
      'evidence.endorsements_connections': false,
      'evidence.public': false,
    },
  );
  const managePracticalTest = resolve('practical.tests').manage;
  return {
    endorsementService: when(
      'evidence.endorsements_connections',
      ({ manageConnectionEndorsements: manage }) =>
        Object.freeze({ getData: manage, manage, ...live }),
    ),
    practicalService: Object.freeze({
      managePracticalTest,
      getCompanyManagement: companyEditorService.getManagement,
      ...live,
    }),
    publicEvidenceService: when('evidence.public', ({ getVisibleEvidence }) =>
      Object.freeze({ getData: getVisibleEvidence, ...live }),
    ),
    referenceService: when('reference.connections', (references) =>
      Object.freeze({ ...references, ...live }),
    ),
    workerEvidenceService: Object.freeze({
      ...resolve('evidence.owner_scoped'),
      manageRadarPreferences: radarService.manageRadarPreferences,
      managePracticalTest,
      ...live,
    }),
  };
}
