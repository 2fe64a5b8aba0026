import { vi } from 'vitest';

type Handler = (event: unknown) => void;
type PluginDouble = Record<string, (options: never) => unknown>;

interface Bridge {
  PluginHeaders: { name: string; methods: { name: string; rtype: 'promise' | 'callback' }[] }[];
  nativePromise(plugin: string, operation: string, options: unknown): Promise<unknown>;
  nativeCallback(plugin: string, operation: string, of: unknown, handler: Handler): unknown;
}

/**
 * Puts the page inside a shell that speaks the real bridge's protocol; the bridge's own code runs
 * on top of it. Operations of a plugin are plain functions; every plugin can send events.
 */
export function openShell(platform: 'ios' | 'android', plugins: Record<string, PluginDouble>) {
  const handlers = new Map<string, Handler>();
  const calls: string[] = [];
  const bridge: Bridge = {
    PluginHeaders: Object.entries(plugins).map(([name, double]) => ({
      name,
      methods: [
        ...Object.keys(double).map((operation) => ({ name: operation, rtype: 'promise' as const })),
        { name: 'addListener', rtype: 'callback' },
        { name: 'removeListener', rtype: 'callback' },
      ],
    })),
    async nativePromise(plugin, operation, options) {
      calls.push(`${plugin}.${operation}`);
      return plugins[plugin]![operation]!(options as never);
    },
    nativeCallback(plugin, operation, of, handler) {
      const { eventName, callbackId } = of as { eventName: string; callbackId?: string };
      const id = `${plugin}.${eventName}`;
      if (operation === 'addListener') handlers.set(id, handler);
      else handlers.delete(callbackId ?? id);
      return Promise.resolve(id);
    },
  };
  vi.stubGlobal('Capacitor', bridge);
  if (platform === 'android') vi.stubGlobal('androidBridge', {});
  else vi.stubGlobal('webkit', { messageHandlers: { bridge: {} } });
  return {
    calls,
    listens: (plugin: string, event: string) => handlers.has(`${plugin}.${event}`),
    send: (plugin: string, event: string, detail: unknown = {}) =>
      handlers.get(`${plugin}.${event}`)?.(detail),
  };
}
