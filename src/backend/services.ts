/*
 * Joins the service groups into the one flat object that screens use. Each group function takes
 * the same wiring: the client, the start-up options and the live subscription. The groups are
 * spread into one object, so a member name must be unique among them; a later group would silently
 * replace an earlier one's member.
 */
import type { BackendClient } from './client.records.ts';
import { createRealtimeHintChannel } from './hintChannels.ts';
import { accountServices } from './services/account.ts';
import { adminServices } from './services/admin.ts';
import { agendaServices } from './services/agenda.ts';
import { chatServices } from './services/chat.ts';
import { companyServices } from './services/companies.ts';
import { composerServices } from './services/composer.ts';
import { ephemeralServices } from './services/ephemeral.ts';
import { jobServices } from './services/jobs.ts';
import { musicServices } from './services/music.ts';
import { networkServices } from './services/network.ts';
import { notificationServices } from './services/notifications.ts';
import { postServices } from './services/posts.ts';
import { proofServices } from './services/proofs.ts';
import { settingsServices } from './services/settings.ts';
import { workerServices } from './services/workers.ts';
import type { ServiceOptions } from './services/wiring.ts';

/** Builds everything that screens call; nothing here asks the backend for anything. */
export function createSupabaseApplicationServices(client: BackendClient, options: ServiceOptions) {
  // One hint channel is made per call and shared by the company, notification and proof services
  // that spread `live`.
  const live = { subscribeNotificationEvents: createRealtimeHintChannel(client).subscribe };
  const wiring = { client, options, live };
  // Built before the rest because proofServices borrows an operation of radarService. Passing the
  // finished object on avoids building the network group twice.
  const neighbours = { ...companyServices(wiring), ...networkServices(wiring) };
  return {
    ...neighbours,
    ...accountServices(wiring),
    ...adminServices(wiring),
    ...agendaServices(wiring),
    ...chatServices(wiring),
    ...composerServices(wiring),
    ...ephemeralServices(wiring),
    ...jobServices(wiring),
    ...musicServices(wiring),
    ...notificationServices(wiring),
    ...postServices(wiring),
    ...proofServices(wiring, neighbours),
    ...settingsServices(wiring),
    ...workerServices(wiring),
  };
}
