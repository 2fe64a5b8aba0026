import { codeError } from '#core/data/errors.ts';
import type { CreatePage } from '../tabs/createEntries.ts';
import { type TabName, tabs } from '../tabs/tabs.ts';

export type NativeTab = TabName | CreatePage;

export function isMainTab(tab: NativeTab): tab is TabName {
  return tabs.some(({ name }) => name === tab);
}

/** What the shell's bar shows. The shell reads the members in this order. */
interface NativeBarState {
  selected: TabName | '';
  compact: boolean;
  visible: boolean;
  enabled: boolean;
  /** A PNG of 78 by 78 pixels as Base64 text; empty for none. */
  avatar: string;
  dark: boolean;
  unread: boolean;
  canCreateEphemeral: boolean;
  canPublishWork: boolean;
}

/** Names one choice made on the shell's bar, so that both sides agree on the selected tab. */
export interface NativeSelection {
  lease: string;
  selectionRevision: number;
}

export interface NativeSelectEvent extends NativeSelection {
  kind?: string;
  tab: NativeTab;
}

export interface NativeTabBarPlugin {
  addListener(
    event: 'select',
    handler: (event: NativeSelectEvent) => void,
  ): Promise<{ remove(): Promise<unknown> }>;
  open(): Promise<{ supported: boolean; lease: string }>;
  update(state: NativeBarState & NativeSelection): Promise<{ applied: boolean }>;
  close(of: { lease: string }): Promise<unknown>;
}

export interface HostState extends NativeBarState {
  navigationKey: string;
  navigationType: string;
  /** What the current navigation says about the choice that caused it; anything may stand there. */
  nativeSelection: unknown;
}

function isRevision(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}

/**
 * Speaks with the shell's bar: one lease per host, one update in flight, the newest state last.
 * Each choice raises the shell's revision; a state answers the revision it was made for, so the
 * bar can tell an answer to its latest choice from an older one.
 */
export function createNativeTabBarController({
  plugin,
  onSelect,
  onIntent = () => {},
  onReady,
  onFailure,
}: {
  plugin: NativeTabBarPlugin;
  /** False refuses the choice: the bar then goes back to the tab it had. */
  onSelect: (tab: NativeTab, selection: NativeSelection) => boolean;
  onIntent?: () => void;
  onReady: () => void;
  onFailure: () => void;
}) {
  let alive = true;
  let lease: string | null = null;
  let removeListener = () => {};
  let current: HostState | null = null;
  let wanted: string | null = null;
  let sent: string | null = null;
  let isSending = false;
  let acceptedRevision = 0;
  let outgoingRevision = 0;

  const close = (of: string) => void plugin.close({ lease: of }).catch(() => {});

  function dispose() {
    if (!alive) return;
    alive = false;
    current = null;
    wanted = null;
    removeListener();
    if (lease !== null) close(lease);
  }

  function fail() {
    if (!alive) return;
    onFailure();
    dispose();
  }

  async function start() {
    const listener = await plugin.addListener('select', select);
    removeListener = () => void listener.remove().catch(() => {});
    if (!alive) return removeListener();
    const opened = await plugin.open();
    if (opened.supported !== true || typeof opened.lease !== 'string') return fail();
    if (!alive) return close(opened.lease);
    lease = opened.lease;
    await send();
  }

  function schedule() {
    if (!current) return;
    const { navigationKey: _key, navigationType: _type, nativeSelection: _by, ...bar } = current;
    wanted = JSON.stringify({ ...bar, selectionRevision: outgoingRevision });
    void send();
  }

  async function send() {
    if (!alive || lease === null || isSending || wanted === null || wanted === sent) return;
    sent = wanted;
    const state = JSON.parse(wanted) as NativeBarState & { selectionRevision: number };
    isSending = true;
    try {
      const { applied } = await plugin.update({ ...state, lease });
      if (!alive) return;
      if (applied !== true) throw codeError('NATIVE_TAB_RETIRED');
      if (state.visible && current?.visible && wanted === sent) onReady();
    } catch {
      fail();
    } finally {
      isSending = false;
    }
    await send();
  }

  function select({ lease: from, kind, tab, selectionRevision }: NativeSelectEvent) {
    if (!alive || lease === null || from !== lease || !current) return;
    if (kind === 'intent') return onIntent();
    if (!isRevision(selectionRevision)) return;
    const advances = selectionRevision > acceptedRevision;
    if (isMainTab(tab) ? !advances : selectionRevision !== acceptedRevision) return;
    acceptedRevision = selectionRevision;
    const handedOn =
      current.visible && current.enabled && onSelect(tab, { lease, selectionRevision });
    if (handedOn || !isMainTab(tab)) return;
    outgoingRevision = acceptedRevision;
    schedule();
  }

  /** A navigation that came from the bar answers its choice; any other answers the latest one. */
  function revisionOf({ navigationType, nativeSelection }: HostState): number {
    const by = nativeSelection as Partial<NativeSelection> | null | undefined;
    const answers =
      navigationType === 'PUSH' &&
      lease !== null &&
      by?.lease === lease &&
      isRevision(by.selectionRevision) &&
      by.selectionRevision <= acceptedRevision;
    return answers ? by.selectionRevision! : acceptedRevision;
  }

  void start().catch(fail);
  return Object.freeze({
    update(state: HostState) {
      if (!alive) return;
      if (current?.navigationKey !== state.navigationKey) outgoingRevision = revisionOf(state);
      current = state;
      schedule();
    },
    dispose,
  });
}
