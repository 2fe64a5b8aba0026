import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, render } from '@testing-library/react';
import type { ReactNode } from 'react';
import { MemoryRouter, useLocation } from 'react-router';
import { vi } from 'vitest';
import { createNetworkServiceFacade } from '#backend/facades/network.ts';
import type { HintOptions } from '#backend/hintChannels.records.ts';
import { replying } from '#backend/operation.fixtures.ts';
import type { Services } from '#backend/services.records.ts';
import { createBackendError } from '#core/data/errors.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import {
  type ConnectionCommand,
  type ConnectionStatus,
} from '#features/network/connections/connection.records.ts';
import { connectionCalls } from '#features/network/connections/connectionCalls.records.ts';
import { createEphemeralRuntime } from './ephemeralRuntime.controller.ts';
import type { EphemeralMedia, EphemeralRuntime } from './ephemeralRuntime.records.ts';
import { EphemeralRuntimeContext } from './useEphemeralRuntime.ts';

export const worker = (context_id: string) => ({ context_type: 'worker', context_id }) as const;

/** What the backend says of a pair. */
export function statusReply(status: ConnectionStatus['status'], canManage = true) {
  const id = status === 'none' ? null : 'connection';
  const connection = id && {
    id,
    status: status.replace(/_.*/, ''),
    direction: status === 'pending_incoming' ? 'incoming' : 'outgoing',
    conversation_id: null,
    revision: 3,
  };
  return {
    success: true,
    status,
    connection,
    can_message: status === 'accepted',
    revision: 3,
    connection_id: id,
    write_access: { can_manage: canManage, version: 'a'.repeat(64) },
  };
}

/** A network in which people stand to each other as `standing` says, and whose hints a test gives. */
export function fakeNetwork(standing: Record<string, ConnectionStatus['status']> = {}) {
  const listeners = new Set<(hint: { reason?: string }) => void>();
  const closings: HintOptions['onClose'][] = [];
  const getStatus = vi.fn(async (command: { target_context_id: string }) => ({
    data: statusReply(standing[command.target_context_id] ?? 'none') as unknown,
  }));
  const manage = vi.fn(async (command: ConnectionCommand): Promise<{ data: unknown }> => {
    if (command.action !== 'request') throw createBackendError(400);
    standing[command.target_context_id] = 'pending_outgoing';
    const { context_type, context_id, mutation_id } = command;
    return {
      data: {
        ok: true,
        context_type,
        context_id,
        connection_id: 'connection',
        status: 'pending',
        revision: command.expected_revision + 1,
        mutation_id,
        already_applied: false,
        write_access: { can_manage: true, version: 'a'.repeat(64) },
      },
    };
  });
  const search = vi.fn();
  const unused = vi.fn();
  const network = {
    getContextNetwork: unused,
    getPublicConnections: unused,
    manageFollowRadar: unused,
    manageRadarVisibility: unused,
    getRadarNetwork: unused,
    getNetworkCommands: unused,
    updateContextBlock: unused,
    searchPublicIdentities: replying(connectionCalls.searchPublicIdentities, search),
    getNetworkCommandStatus: replying(connectionCalls.getNetworkCommandStatus, getStatus),
    manageNetworkCommand: replying(connectionCalls.manageNetworkCommand, manage),
  };
  const services = {
    networkService: createNetworkServiceFacade(network),
    notificationService: {
      subscribeNotificationEvents(
        listener: (hint: { reason?: string }) => void,
        options: HintOptions,
      ) {
        listeners.add(listener);
        closings.push(options.onClose);
        return () => listeners.delete(listener);
      },
    },
  } as unknown as Services;
  const hint = (reason?: string) => {
    for (const listener of listeners) listener({ reason });
  };
  const closeStream = () => {
    listeners.clear();
    for (const onClose of closings.splice(0)) onClose?.(undefined);
  };
  return { standing, getStatus, manage, search, services, listeners, hint, closeStream };
}

export function fakeRuntime(
  services: Services,
  context: ProfileTarget = worker('me'),
  media: EphemeralMedia | null = null,
): EphemeralRuntime {
  const actingKey = JSON.stringify(context);
  const { runtime } = createEphemeralRuntime({
    services,
    accountId: 'account',
    context,
    actingKey,
  });
  return { ...runtime, media, foreground: true, mediaEnabled: true, mediaEpoch: '0' };
}

/** Shows something to whoever acts through the runtime, and tells where they were led. */
export function showWith(runtime: EphemeralRuntime, children: ReactNode) {
  const client = new QueryClient();
  const led = { to: '', state: null as unknown };
  function Place() {
    const { pathname, search, state } = useLocation();
    Object.assign(led, { to: pathname + search, state });
    return null;
  }
  const wrap = (runtime: EphemeralRuntime, shown: ReactNode) => (
    <QueryClientProvider client={client}>
      <MemoryRouter>
        <EphemeralRuntimeContext value={runtime}>{shown}</EphemeralRuntimeContext>
        <Place />
      </MemoryRouter>
    </QueryClientProvider>
  );
  const { rerender, unmount } = render(wrap(runtime, children));
  const show = (next: EphemeralRuntime, shown = children) => rerender(wrap(next, shown));
  return { client, led, show, unmount };
}

/** Some turns of the page instead of some time, so that a busy machine changes nothing. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 10; turn += 1) {
    await act(() => new Promise((done) => setTimeout(done)));
  }
}
