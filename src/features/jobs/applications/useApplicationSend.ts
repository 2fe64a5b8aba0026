/*
 * Sends one command for an application (apply, offer or decide) through a controller and returns
 * the controller's state to the component. The controller receives the intent, the storage and the
 * callbacks kept by `useStable`. Its state is merged with what `stored()` reports, and `busy`
 * follows the sending phase.
 */
import { getLocalStore } from '#core/data/versionedDraft.ts';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey, type ScopeBinding, type ScopeRef } from '#core/identity/scope.ts';
import type {
  ApplicationsService,
  ApplyService,
  OfferService,
} from '../adapter/applicationCalls.records.ts';
import type { ApplicationCommand, ApplicationIntent } from './attempt.records.ts';
import { assertSameOffer } from './answer.controller.ts';
import type { JobApplication } from './jobApplication.records.ts';
import { type ApplicationSendState, createApplicationSend } from './send.controller.ts';

interface Inputs extends ScopeBinding<ScopeRef>, Omit<ApplicationIntent, 'acting'> {
  /** Has the operation of the action. */
  service: Partial<ApplyService & OfferService & ApplicationsService>;
  /** Another number forgets the last outcome; a stored command stays. */
  epoch?: number;
  storage?: Storage | null;
  onSuccess?(application: JobApplication): void;
  onDenied?(): void;
}

const operationOf = { apply: 'apply', offer: 'offer', decide: 'updateApplication' } as const;

export function useApplicationSend(inputs: Inputs) {
  const { service, action, targetId, recipientId = null, epoch = 0 } = inputs;
  // The default applies only when `storage` is undefined; an explicit null is passed on as null.
  const { storage = getLocalStore() } = inputs;
  const origin = contextScopeKey(inputs.accountId, inputs.scope);
  const calls = useStable({
    async call(command: ApplicationCommand, shown?: string) {
      // A decision made on an offer that was shown is checked first. If the check rejects, the
      // operation below is never called.
      if (action === 'decide' && shown !== undefined) {
        const asked = { ...actingOf(inputs), application_id: targetId };
        await assertSameOffer(service as ApplicationsService, asked, shown);
      }
      // TypeScript can't pair the action with its own command type, hence `never`. The `!` relies
      // on the caller passing a service that has the operation of this action.
      return service[operationOf[action]]!(command as never);
    },
    onSuccess: (application: JobApplication) => inputs.onSuccess?.(application),
    onDenied: () => inputs.onDenied?.(),
  });
  // Without an origin the intent is null, and the controller is still created with it.
  const intent = origin ? { acting: actingOf(inputs), action, targetId, recipientId } : null;
  // The key is the intent's content, not its identity, so the object rebuilt on each render gives
  // the same key until a value in it changes. Moving `epoch` from 0 to 1 changes it too; another
  // `storage` alone does not.
  const [state, { stored, send }] = useController<
    ApplicationSendState,
    ReturnType<typeof createApplicationSend>
  >(() => createApplicationSend({ ...calls, intent, storage }), JSON.stringify([intent, epoch]));
  return { ...state, ...stored(), busy: state.phase === 'sending', send };
}
