import { expect } from '@playwright/test';
import type { PhoneShell } from './phoneShell.ts';

interface BarState {
  lease: string;
  selected: string;
  selectionRevision: number;
  visible: boolean;
  enabled: boolean;
  unread: boolean;
  avatar: string;
}

/**
 * The tab bar that an iPhone draws over the page, for `openPhoneShell('ios', { VeskNativeTabBar:
 * bar.operations })`. A choice shows at once, and stays until the page answers it: perhaps with the tab
 * that was chosen before.
 */
export function openTabBar() {
  let lease = '';
  let leases = 0;
  let revision = 0;
  let state: BarState | null = null;
  let chosen = '';

  return {
    operations: {
      open() {
        lease = `bar-${(leases += 1)}`;
        revision = 0;
        state = null;
        return { supported: true, lease };
      },
      update(next: BarState) {
        if (next.lease !== lease) return { applied: false };
        state = next;
        if (next.selectionRevision === revision) chosen = next.selected;
        return { applied: true };
      },
      close({ lease: closed }: { lease: string }) {
        if (closed === lease) state = null;
      },
    },
    selected: () => chosen,
    /** Whether it marks the messages. */
    isMarked: () => state?.unread,
    /** The portrait or logo on the profile's tab, as a PNG in Base64. */
    avatar: () => state?.avatar,
    /** Waits until the bar can be seen, as a finger would. */
    async choose(shell: PhoneShell, tab: string): Promise<void> {
      await expect.poll(() => state?.visible && state.enabled).toBe(true);
      revision += 1;
      chosen = tab;
      await shell.emit('VeskNativeTabBar', 'select', { lease, tab, selectionRevision: revision });
    },
  };
}
