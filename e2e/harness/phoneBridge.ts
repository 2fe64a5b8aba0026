export interface BridgeSetup {
  platform: 'ios' | 'android';
  /** The operations of each plugin. */
  plugins: Record<string, string[]>;
}

export interface BridgeGlobals {
  callShell(plugin: string, operation: string, options: unknown): Promise<ShellAnswer>;
  /** False when nobody listens. */
  emitShellEvent(plugin: string, event: string, detail: unknown): boolean;
}

export type ShellAnswer = { value: unknown } | { error: { message: string; code?: unknown } };

/**
 * What the shell puts into its web view before the first script. This function is sent to the
 * page as text, so it can use nothing from outside itself.
 */
export function installBridge({ platform, plugins }: BridgeSetup): void {
  type Options = { eventName?: string; callbackId?: string };
  const page = globalThis as unknown as BridgeGlobals;
  const listeners = new Map<string, { topic: string; callback: (detail: unknown) => void }>();
  let lastId = 0;

  const Capacitor = {
    PluginHeaders: Object.entries(plugins).map(([name, operations]) => ({
      name,
      methods: [
        { name: 'addListener', rtype: 'callback' },
        ...['removeListener', ...operations].map((one) => ({ name: one, rtype: 'promise' })),
      ],
    })),
    nativeCallback(plugin: string, _operation: string, options: Options, callback: () => void) {
      lastId += 1;
      listeners.set(String(lastId), { topic: `${plugin}.${options.eventName}`, callback });
      return String(lastId);
    },
    async nativePromise(plugin: string, operation: string, options?: Options) {
      if (operation === 'removeListener') return void listeners.delete(options!.callbackId!);
      const answer = await page.callShell(plugin, operation, options ?? {});
      if ('error' in answer) throw Object.assign(new Error(), answer.error);
      return answer.value;
    },
    convertFileSrc: (uri: string) => uri.replace('file://', `${location.origin}/_capacitor_file_`),
  };

  page.emitShellEvent = (plugin, event, detail) => {
    const heard = [...listeners.values()].filter(({ topic }) => topic === `${plugin}.${event}`);
    for (const { callback } of heard) callback(detail);
    return heard.length > 0;
  };
  const port = { postMessage() {} };
  const ports =
    platform === 'ios'
      ? { webkit: { messageHandlers: { bridge: port } } }
      : { androidBridge: port };
  Object.assign(globalThis, ports, { Capacitor });
}
