import { inCompany, type KeptScreen, type PlainScreen } from './entries.ts';

export const owner: KeptScreen = { name: 'company-owner', when: inCompany };

export const intelligence: KeptScreen = {
  name: 'company-intelligence',
  when: (shell) => inCompany(shell) && shell.services.companyIntelligenceService,
  loading: 'Preparazione del riepilogo aziendale…',
};

export const analytics: PlainScreen = { when: inCompany };
