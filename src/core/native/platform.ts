export type NativePlatform = 'ios' | 'android' | 'web';

interface ShellPorts {
  androidBridge?: unknown;
  webkit?: { messageHandlers?: { bridge?: unknown } };
}

/**
 * The shell opens its message port before the page's first script, so this needs no bridge code:
 * a browser can ask it without downloading anything.
 */
export function nativePlatform(): NativePlatform {
  const ports = globalThis as ShellPorts;
  if (ports.androidBridge) return 'android';
  return ports.webkit?.messageHandlers?.bridge ? 'ios' : 'web';
}

export function isNativePlatform(): boolean {
  return nativePlatform() !== 'web';
}
