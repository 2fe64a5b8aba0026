import { vi } from 'vitest';

type Handler = (event: unknown) => void;
type PluginDouble = Record<string, (options: never) => unknown>;

/**
 * Puts the page inside a shell with these plugins. As in the real one, a plugin answers every
 * name, and an operation that it lacks fails only when it is called. Any plugin can send events.
 */
export function openShell(platform: 'ios' | 'android', plugins: Record<string, PluginDouble>) {
  const handlers = new Map<string, Set<Handler>>();
  const calls: string[] = [];

  function callPlugin(name: string, operation: string, args: unknown[]): unknown {
    if (operation !== 'addListener') {
      calls.push(`${name}.${operation}`);
      return plugins[name]![operation]!(args[0] as never);
    }
    const [event, handler] = args as [string, Handler];
    const listening = handlers.get(`${name}.${event}`) ?? new Set();
    handlers.set(`${name}.${event}`, listening.add(handler));
    return { remove: async () => void listening.delete(handler) };
  }

  // Modules remember the shell in which they began.
  vi.resetModules();
  vi.doMock('@capacitor/core', () => ({
    Capacitor: {
      convertFileSrc: (uri: string) =>
        uri.replace('file://', 'capacitor://localhost/_capacitor_file_'),
    },
    registerPlugin: (name: string) =>
      new Proxy(
        {},
        {
          get:
            (_plugin, operation: string) =>
            async (...args: unknown[]) =>
              callPlugin(name, operation, args),
        },
      ),
  }));
  if (platform === 'android') vi.stubGlobal('androidBridge', {});
  else vi.stubGlobal('webkit', { messageHandlers: { bridge: {} } });
  return {
    calls,
    send(plugin: string, event: string, detail: unknown = {}) {
      for (const handler of handlers.get(`${plugin}.${event}`) ?? []) handler(detail);
    },
  };
}
