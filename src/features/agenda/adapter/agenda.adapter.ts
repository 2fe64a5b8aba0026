/*
 * Joins the agenda's calls and its live hints into one frozen object around a single client.
 * Requests go through the operations built from agendaCalls, while hints come over one channel
 * made once for each adapter.
 */
import {
  contextHints,
  hintChannels,
  type HintOptions,
  type RealtimeHintEvent,
} from '#backend/hintChannels.records.ts';
import { createRealtimeHintChannel, type HintClient } from '#backend/hintChannels.ts';
import { createOperations } from '#backend/operations.ts';
import { agendaCalls } from './agendaCalls.records.ts';

export function createAgendaAdapter(client: HintClient) {
  // The page and the card on the profile share it: neither ends the other's subscription.
  const channel = createRealtimeHintChannel(client, {
    resolve: (options) => contextHints(hintChannels.agenda, options),
  });
  return Object.freeze({
    ...createOperations(client, agendaCalls),
    subscribeAgendaEvents: (onChange: (hint: RealtimeHintEvent) => void, options: HintOptions) =>
      channel.subscribe((hint) => {
        // Hints whose reason is 'online' stop here; every other reason reaches onChange.
        if (hint.reason !== 'online') onChange(hint);
      }, options),
    stopAgendaEvents: channel.stop,
  });
}

export type AgendaService = Pick<
  ReturnType<typeof createAgendaAdapter>,
  'getAgenda' | 'createEvent' | 'manageAgenda' | 'subscribeAgendaEvents'
>;
