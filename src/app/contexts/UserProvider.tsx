import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useAuth } from '#core/identity/auth.ts';
import { codeError } from '#core/data/errors.ts';
import type { Flights } from '#core/data/keyedRuns.ts';
import { useController } from '#core/hooks/useController.ts';
import { UserContext, type UserContextValue } from '#core/identity/userContext.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { onComeback, onWindowEvent } from '#core/page/windowEvents.ts';
import {
  type ContextsController,
  type ContextsOptions,
  type ContextsState,
  createContextsController,
} from './contexts.controller.ts';
import { toast } from '#ui/overlays/toast.tsx';

/** Decides through which worker profile or company the account acts, and lets it be switched. */
export function UserProvider({ children }: { children: ReactNode }) {
  const auth = useAuth();
  const { user, isLoadingAuth, isResumingSession, authGeneration, sessionContinuity } = auth;
  const service = auth.contextService;
  if (!service) throw codeError('CONTEXT_RUNTIME_REQUIRED');
  if (!service.bootstrap) throw codeError('CONTEXT_SERVICE_REQUIRED');

  const accountId = auth.isAuthenticated ? (user?.id ?? null) : null;
  const [queue] = useState<Flights>(() => ({ flights: new Map() }));
  /** What the person did themselves needs no telling, also once their session was checked anew. */
  const givenUp = useRef<string | null>(null);
  useEffect(
    () =>
      onWindowEvent('vesk:company-given-up', ({ company_id }) => {
        givenUp.current = company_id;
      }),
    [],
  );
  const tellRemoval: ContextsOptions['onRemoved'] = ({ id, name }, goesOnAs) => {
    const text = removalText(name, goesOnAs);
    if (id !== givenUp.current) toast(text, { id: 'company-left', duration: 15_000 });
    // Whoever is taken back may be removed by others later.
    givenUp.current = null;
  };
  const [contexts, controller] = useController<ContextsState, ContextsController>(
    () => createContextsController({ accountId, service, queue, onRemoved: tellRemoval }),
    JSON.stringify([authGeneration, accountId]),
  );

  const refresh = useCallback(
    () => (isLoadingAuth ? undefined : controller.refresh()),
    [controller, isLoadingAuth],
  );
  useEffect(() => void refresh(), [refresh]);
  useEffect(() => followRepairs(controller), [controller]);
  useEffect(() => onComeback(() => void controller.recheck()), [controller]);
  const hasFailed = contexts.error !== null;
  useNetworkBack(hasFailed, controller.retry);

  const { activeContext } = contexts;
  const onConfirmedProfilePolicy = useCallback<UserContextValue['onConfirmedProfilePolicy']>(
    (result, options) =>
      !isResumingSession &&
      sessionContinuity?.isCurrent(authGeneration) === true &&
      controller.confirmPolicy(activeContext, result, options),
    [controller, activeContext, isResumingSession, sessionContinuity, authGeneration],
  );

  const value = useMemo(
    () => ({
      user,
      ...contexts,
      switchContext: controller.switchContext,
      recheck: controller.recheck,
      refresh,
      onConfirmedProfilePolicy,
    }),
    [user, contexts, controller, refresh, onConfirmedProfilePolicy],
  );
  return <UserContext value={value}>{children}</UserContext>;
}

const removalText = (companyName: string, goesOnAs: string | null) =>
  `Non puoi più agire per ${companyName}: non fai più parte del team o l’azienda è stata chiusa.${
    goesOnAs ? ` Continui come ${goesOnAs}.` : ''
  }`;

/** The phone's shell reports when the backend had to correct the context that it held. */
function followRepairs(controller: ContextsController) {
  return onWindowEvent('vesk:canonical-context-resolved', (detail) => {
    if (detail?.repaired !== true || !detail.context_id) return;
    const { context_type: type, context_id: id } = detail;
    const known = type === 'company' || controller.getSnapshot().workerProfile?.id === id;
    if (known) void controller.switchContext(type, id);
  });
}
