/*
 * Wires the personal network, the company radar, the talent pipeline and opportunity signals. No
 * capability here has a switch, so no service is null. radarService joins two adapters: discovery
 * from the talents module and preferences from the connections one. The proof services later take
 * manageRadarPreferences from it.
 */
import { createNetworkServiceFacade } from '../facades/network.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const connections = () => import('#features/network/network.adapter.ts');
const talents = () => import('#features/network/talents.adapter.ts');

export function networkServices({ client }: Wiring) {
  const people = lazy(connections, (m) => m.createNetworkAdapter(client));
  const radar = lazy(talents, (m) => m.createCompanyRadarAdapter(client));
  const { resolve } = planCapabilities({
    'company.radar_discovery': radar,
    'company.talent_pipeline': radar,
    'network.opportunity_signals': lazy(talents, (m) => m.createOpportunitySignalsAdapter(client)),
    'network.radar_preferences': people,
  });
  return {
    networkService: createNetworkServiceFacade(people),
    pipelineService: resolve('company.talent_pipeline'),
    radarService: Object.freeze({
      ...resolve('company.radar_discovery'),
      ...resolve('network.radar_preferences'),
    }),
    signalsService: resolve('network.opportunity_signals'),
  };
}
