import { everyKey, radarMatchingKeys } from '#features/network/consent/radarConsent.records.ts';
import { ownerOfAlias } from '../domain/aliases.ts';
import { renewMatches } from '../domain/radar/matches.ts';
import { companies, workers } from './people.ts';
import { defineSeed } from './world.ts';

const talents = ['sara', 'giulia', 'luca', 'irina', 'ahmed', 'chiara', 'nadia'];
const searching = ['ferrerolegno', 'casa-adige', 'vignedisanluri'];

export default defineSeed(async ({ as, backend, daysAgo }) => {
  const contextOf = (name: string) => {
    const alias = workers.find(({ login }) => login === name)?.alias ?? name;
    const { context_type, context_id } = ownerOfAlias(backend.db, alias)!;
    return { context_type, context_id };
  };
  const consent = (login: string, name: string, choices: object = {}) =>
    as(login).call('manage_radar_preferences', {
      ...contextOf(name),
      action: 'update',
      participation: 'active',
      ...choices,
    });

  daysAgo(7);
  for (const login of talents) {
    await consent(login, login, {
      // Chiara keeps to herself where she lives.
      matching_permissions: { ...everyKey(radarMatchingKeys, true), location: login !== 'chiara' },
      allow_anonymous_signals: login === 'sara' || login === 'chiara',
    });
  }
  for (const { owner, alias } of companies) {
    if (!searching.includes(alias)) continue;
    await consent(owner, alias);
    const sql = 'UPDATE company_need SET matching_enabled = 1 WHERE company_id = ?';
    backend.db.run(sql, contextOf(alias).context_id);
  }

  const about = (company: string, talent: string) => ({
    ...contextOf(company),
    opportunity_scope: 'career',
    talent_context_id: contextOf(talent).context_id,
  });
  const once = () => ({ client_request_id: crypto.randomUUID() });
  const select = (talent: string, expected_revision: number, change: object) =>
    as('marco').call('manage_company_talent_pipeline', {
      ...about('ferrerolegno', talent),
      expected_revision,
      ...change,
    });

  daysAgo(4, '11:20');
  await select('luca', 0, { action: 'save', source: 'radar', ...once() });
  await select('chiara', 0, { action: 'save', source: 'radar', ...once() });
  await select('luca', 1, {
    action: 'note',
    note: 'Belle le sue foto di interni: può essere la persona giusta per il catalogo di primavera.',
    visibility: 'team',
    note_type: 'general',
    ...once(),
  });

  daysAgo(3, '15:05');
  await as('marco').call('manage_opportunity_signals', {
    ...about('ferrerolegno', 'luca'),
    action: 'send',
    signal_type: 'project_proposal',
    ...once(),
  });
  await select('luca', 2, { action: 'stage', stage: 'contacted' });

  daysAgo(0, '07:00');
  backend.command(renewMatches);
});
