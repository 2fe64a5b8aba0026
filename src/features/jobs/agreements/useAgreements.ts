import { useEffect } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import type { Hints } from '#core/data/hintSubscription.ts';
import { useController } from '#core/hooks/useController.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { onComeback } from '#core/page/windowEvents.ts';
import {
  type AgreementsController,
  type AgreementsSnapshot,
  createAgreementsController,
} from './agreements.controller.ts';
import type { AgreementService } from './agreementService.adapter.ts';

export interface AgreementsRuntime
  extends Pick<ScreenRuntime, 'accountId' | 'scope' | 'presentationCache'> {
  authGeneration: number;
  service: AgreementService;
  /** Tell that the other side or a colleague has taken a step. */
  notices?: NotificationEvents;
  foreground: boolean;
  routeActive: boolean;
  canParkRef?: ParkRef;
  isInteractive(): boolean;
}

export function useAgreements(runtime: AgreementsRuntime) {
  const { accountId, scope, service, authGeneration, routeActive, foreground } = runtime;
  const test = () => routeActive && foreground && runtime.isInteractive();
  const { isInteractive } = useStable({ isInteractive: test });
  const hints: Hints = (onHint, watch) =>
    runtime.notices?.subscribeNotificationEvents(onHint, { ...actingOf(runtime), ...watch }) ??
    null;
  const [snapshot, controller] = useController<AgreementsSnapshot, AgreementsController>(
    () => createAgreementsController({ accountId, scope, service, hints, isInteractive }),
    `${contextScopeKey(accountId, scope)} ${authGeneration}`,
  );
  const interactive = test();
  useEffect(() => {
    if (!interactive) return;
    controller.reconcile();
    return onComeback(controller.reconcile);
  }, [controller, interactive]);
  useParkable(runtime.canParkRef, controller.canPark);

  const { phase, uncertain, cursors } = snapshot;
  const blocked = !interactive || uncertain || phase !== 'ready';
  return { ...snapshot, page: cursors.length, interactive, blocked, controller };
}

export type Agreements = ReturnType<typeof useAgreements>;
