import { parseSignalLink } from '#core/routing/notificationLinks.ts';
import { inCompany, type KeptScreen, type PlainScreen } from './entries.ts';

export const companyRadar: KeptScreen = { name: 'company-radar', when: inCompany };

export const matches: KeptScreen = { name: 'secondary-matchesCanPark' };

export const signalCenter: PlainScreen = {
  when: ({ location, scope }) => parseSignalLink(location.pathname, location.search, scope),
};
