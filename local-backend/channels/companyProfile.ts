import { defineChannel } from '../core/channel.ts';
import { companySightOf } from '../domain/companies/sight.ts';
import { contextsOf } from '../domain/contexts.ts';

/** Something that visitors see on a company's page changed. */
export default defineChannel({
  name: 'quillorant-company-profile',
  event: 'company_profile_changed',
  mayHear: (db, account, companyId) =>
    contextsOf(db, account.id).some((viewer) => companySightOf(db, viewer, companyId) !== null),
});
