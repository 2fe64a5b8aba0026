/*
 * Connects the connections page and the directory search, both kept screens, to the shell. The
 * connections page gets its props from two places: `networkRuntime` supplies services and
 * callbacks and is exported for other pages too, while `networkView` decides on which tab and view
 * it starts. That second part is remembered in a map shared by the whole module, which is written
 * during a render while the screen is active.
 */
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';
import type {
  NetworkPageProps,
  NetworkRuntime,
} from '#features/network/connections/networkPage.records.ts';
import type { DirectoryRuntime } from '#features/network/directory/DirectorySearchScreen.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import type { KeptScreen } from './entries.ts';
import { mainPages } from './mainPages.ts';

const NetworkPage = lazyView(mainPages['/Network']);
const DirectorySearchScreen = lazyView(mainPages['/Cerca']);

export const connections: KeptScreen = {
  name: 'network',
  loading: 'Caricamento Network…',
  // Compared as text, so a new array with the same content is still the same screen, while one
  // identity more or less makes it another.
  identity: ({ selfIdentities }) => JSON.stringify(selfIdentities),
  render: (shell, slot) => (
    <NetworkPage
      {...networkRuntime(shell)}
      {...networkView(shell, slot)}
      routeActive={slot.active}
      canParkRef={slot.canParkRef}
    />
  ),
};

export const directory: KeptScreen = {
  name: 'secondary-directoryCanPark',
  render: (shell, slot) => <DirectorySearchScreen runtime={directoryRuntime(shell, slot)} />,
};

/** Also for the owners' pages, which show the Network page in a sheet. */
export function networkRuntime(shell: Shell): NetworkRuntime {
  const { networkService, chatService, notificationService } = shell.services;
  return {
    ...shell.runtime,
    selfIdentities: shell.selfIdentities,
    isInteractive: shell.isInteractive,
    networkService,
    chatService,
    notificationService,
    onProfile: shell.chat.onProfile,
    onChat: shell.chat.onSelected,
    // Both addresses name a `tab` and a `view`, so `networkView` treats them as a fresh choice and
    // replaces the remembered one.
    onManage: (kind) =>
      void shell.navigate(
        kind === 'radar'
          ? '/Network?tab=radar&view=inbound'
          : '/Network?tab=connections&view=accepted',
      ),
  };
}

/**
 * `resourceKey` is the key of the history entry that last named a tab or view. It stays the same
 * while later addresses name neither, so those do not look like a new request.
 */
type ViewMemory = Pick<NetworkPageProps, 'initialTab' | 'initialView' | 'resourceKey'>;
/** By the shell's identity: another person or context starts at the usual view. */
const lastViews = new WeakMap<object, ViewMemory>();

/** An address without `tab` or `view` leads back to the last one that had them. */
function networkView({ identity, location }: Shell, { active }: KeptSlot): ViewMemory {
  // Only an active slot may write: while the screen is hidden, the location belongs to another
  // page, whose `tab` or `view` would otherwise be remembered here. Unknown values fall back, so
  // `?view=sent` is stored as `connections` with `sent`, and `?tab=radar` as `radar` with
  // `accepted`.
  const query = new URLSearchParams(location.search);
  if (active && (query.has('tab') || query.has('view'))) {
    const view = query.get('view');
    lastViews.set(identity, {
      initialTab: query.get('tab') === 'radar' ? 'radar' : 'connections',
      initialView: view === 'received' || view === 'sent' || view === 'blocked' ? view : 'accepted',
      resourceKey: location.key,
    });
  }
  // Before any choice was stored the result is empty, and the page receives none of the three
  // props.
  return lastViews.get(identity) ?? {};
}

function directoryRuntime(shell: Shell, { active, canParkRef }: KeptSlot): DirectoryRuntime {
  return {
    ...shell.runtime,
    selfIdentities: shell.selfIdentities,
    service: shell.services.networkService,
    foreground: shell.foreground,
    routeActive: active,
    canParkRef,
    onProfile: shell.chat.onProfile,
  };
}
