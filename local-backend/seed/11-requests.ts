/*
 * Sends connection requests between demo people and leaves them unanswered. For each pair the
 * asker first reads the status of the connection, then sends the request with the revision and
 * write version found there.
 */
import type { ConnectionStatus } from '#features/network/connections/connection.records.ts';
import { newId } from '../core/tools.ts';
import { defineSeed } from './world.ts';

/** Who waits for whose answer, and since how many days. */
const requests: readonly [string, string, number][] = [
  ['davide', 'giulia', 2],
  ['giulia', 'elena', 1],
  ['tommaso', 'sara', 1],
  ['nadia', 'marco', 3],
];

export default defineSeed(async ({ daysAgo, through }) => {
  for (const [asker, asked, days] of requests) {
    daysAgo(days, '17:30');
    const { act } = through(asker);
    const { type, id } = through(asked);
    const target = { target_context_type: type, target_context_id: id };
    // Read just before the request, which has to name the state it expects to change.
    const { revision, write_access } = await act<ConnectionStatus>('get_network_commands', {
      ...target,
      action: 'status',
    });
    await act('manage_network_command', {
      ...target,
      action: 'request',
      expected_revision: revision,
      expected_write_version: write_access.version,
      mutation_id: newId(),
    });
  }
});
