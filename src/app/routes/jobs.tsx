import { inCompany, type KeptScreen } from './entries.ts';

export const workHub: KeptScreen = { name: 'work' };

export const companyHub: KeptScreen = { name: 'company-hub', when: inCompany };

export const search: KeptScreen = { name: 'secondary-discoveryCanPark' };
