/*
 * Wraps the agreement calls so that other views hear of writes made through this service. Commands
 * go to the adapter unchanged, and after a successful write the subscribers are told its context.
 */
import type { CallGuard, Operations } from '#backend/call.records.ts';
import { createListeners } from '#core/data/listeners.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { AgreementPage } from './agreement.records.ts';
import type {
  agreementCalls,
  AgreementCommand,
  AgreementDetail,
  AgreementListing,
} from './agreementCalls.records.ts';

type Reply<Command> = Command extends AgreementListing ? AgreementPage : AgreementDetail;

/** Tells whoever shows a context's agreements when this page has changed one. */
export function createAgreementService(adapter: Operations<typeof agreementCalls>) {
  const writes = createListeners<ProfileTarget>('agreements');
  return Object.freeze({
    async manageAgreements<Command extends AgreementCommand>(command: Command, guard?: CallGuard) {
      const reply = await adapter.manageAgreements(command, guard);
      const { context_type, context_id } = command;
      // Reached only if the call did not throw, so a failed write is not announced. Listeners get
      // the context alone and have to read again for themselves.
      if ('mutation_id' in command) writes.tell({ context_type, context_id });
      // The cast ties the reply to the command: a listing gives a page, anything else one
      // agreement or receipt.
      return reply as Reply<Command>;
    },
    subscribe: writes.subscribe,
  });
}

export type AgreementService = ReturnType<typeof createAgreementService>;
