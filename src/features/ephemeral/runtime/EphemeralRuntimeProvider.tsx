import { type ReactNode, useMemo } from 'react';
import type { Services } from '#backend/services.records.ts';
import { toActiveIdentity } from '#core/identity/identity.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { createEphemeralRuntime } from './ephemeralRuntime.controller.ts';
import { EphemeralRuntimeContext } from './useEphemeralRuntime.ts';

interface EphemeralRuntimeProviderProps {
  services: Services;
  accountId: string;
  scope: ActiveContext;
  /** Another text for another sign-in, context or role. */
  rightsKey: string;
  foreground: boolean;
  children: ReactNode;
}

export function EphemeralRuntimeProvider(props: EphemeralRuntimeProviderProps) {
  const { services, accountId, scope, rightsKey, foreground, children } = props;
  const { networkService, notificationService } = services;
  const runtime = useForParts(
    [rightsKey, scope.isReady, networkService, notificationService],
    () => {
      const context = scope.isReady ? toActiveIdentity(scope) : null;
      return context && createEphemeralRuntime({ services, accountId, context, rightsKey });
    },
  );
  const value = useMemo(() => runtime && { ...runtime, foreground }, [runtime, foreground]);
  return <EphemeralRuntimeContext value={value}>{children}</EphemeralRuntimeContext>;
}
