import type { ConnectionStatus } from '#features/network/connections/connection.records.ts';
import { newId } from '../core/tools.ts';
import { contextsOf } from '../domain/contexts.ts';
import { defineSeed } from './world.ts';

/** Who waits for whose answer, and since how many days. */
const requests: readonly [string, string, number][] = [
  ['davide', 'giulia', 2],
  ['giulia', 'elena', 1],
  ['tommaso', 'sara', 1],
  ['nadia', 'marco', 3],
];

export default defineSeed(async ({ as, backend, daysAgo }) => {
  const ownProfile = (login: string) => contextsOf(backend.db, as(login).accountId)[0]!;
  for (const [asker, asked, days] of requests) {
    daysAgo(days, '17:30');
    const { call } = as(asker);
    const [by, to] = [ownProfile(asker), ownProfile(asked)];
    const pair = {
      context_type: by.type,
      context_id: by.id,
      target_context_type: to.type,
      target_context_id: to.id,
    };
    const question = { ...pair, action: 'status' };
    const { revision, write_access } = await call<ConnectionStatus>(
      'get_network_commands',
      question,
    );
    await call('manage_network_command', {
      ...pair,
      action: 'request',
      expected_revision: revision,
      expected_write_version: write_access.version,
      mutation_id: newId(),
    });
  }
});
