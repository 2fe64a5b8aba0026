/*
 * Switches the radar on for some workers and companies, then lets Marco follow two talents on
 * behalf of Ferrero Legno. Consents and needs come first, then the pipeline steps and the signal,
 * and the matches are renewed at the end, when all of that is in place. Pipeline changes carry the
 * revision they expect, so their order is fixed.
 */
import { everyKey, radarMatchingKeys } from '#features/network/consent/radarConsent.records.ts';
import { newId } from '../core/tools.ts';
import { renewMatches } from '../domain/radar/matches.ts';
import { defineSeed } from './world.ts';

const talents = ['sara', 'giulia', 'luca', 'irina', 'ahmed', 'chiara', 'nadia'];
const searching = ['ferrerolegno', 'casa-adige', 'vignedisanluri'];

export default defineSeed(async ({ as, backend, daysAgo, through }) => {
  const consent = (name: string, choices: object = {}) =>
    through(name).act('manage_radar_preferences', {
      action: 'update',
      participation: 'active',
      ...choices,
    });

  daysAgo(7);
  for (const login of talents) {
    // The location key must follow the spread, or the general true would win over Chiara's
    // refusal.
    await consent(login, {
      // Chiara keeps to herself where she lives.
      matching_permissions: { ...everyKey(radarMatchingKeys, true), location: login !== 'chiara' },
      allow_anonymous_signals: login === 'sara' || login === 'chiara',
    });
  }
  for (const alias of searching) {
    await consent(alias);
    // This turns on matching for all needs of the company at once.
    const sql = 'UPDATE company_need SET matching_enabled = 1 WHERE company_id = ?';
    backend.db.run(sql, through(alias).id);
  }

  const about = (talent: string) => ({
    ...through('ferrerolegno').acting,
    opportunity_scope: 'career',
    talent_context_id: through(talent).id,
  });
  const once = () => ({ client_request_id: newId() });
  // A talent not yet in the pipeline is expected at revision 0. Luca's save takes 0, his note 1
  // and his stage change 2, so a step put in between shifts the numbers after it.
  const select = (talent: string, expected_revision: number, change: object) =>
    as('marco').call('manage_company_talent_pipeline', {
      ...about(talent),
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
  // The signal carries no revision, and the stage change below still expects the 2 left by the
  // note.
  await as('marco').call('manage_opportunity_signals', {
    ...about('luca'),
    action: 'send',
    signal_type: 'project_proposal',
    ...once(),
  });
  await select('luca', 2, { action: 'stage', stage: 'contacted' });

  daysAgo(0, '07:00');
  backend.command((tools) => renewMatches(tools, Infinity));
});
