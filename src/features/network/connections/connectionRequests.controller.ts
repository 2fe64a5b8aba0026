import { createSnapshot } from '#core/data/snapshot.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { lazyStore } from '#core/page/lazyStore.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ConnectionRequests, ConnectionRequestState } from './connection.records.ts';
import type { NetworkStore } from './networkStore.controller.ts';
import type { NetworkStoreOptions } from './networkStore.records.ts';

const idle: ConnectionRequestState = { mutation_status: 'idle', mutation_target: null };

/** Asks people and companies to connect, one at a time for the whole page. */
export function createConnectionRequests(
  service: NetworkStoreOptions['service'],
  acting: Acting,
): ConnectionRequests {
  const state = createSnapshot(idle);
  const show = (store: NetworkStore | null) => {
    const { mutation_status, mutation_target } = store?.getSnapshot() ?? idle;
    const isOpen = mutation_status === 'pending' || mutation_status === 'uncertain';
    state.publish(isOpen ? { mutation_status, mutation_target } : idle);
  };
  const lazy = lazyStore(
    () => import('./networkStore.controller.ts'),
    ({ createNetworkStore }) => {
      const store = createNetworkStore({
        service,
        acting,
        // No list is shown: the buttons hear of the change from the service.
        onMutationSettled() {},
      });
      store.subscribe(() => show(store));
      return store;
    },
  );
  // The first press must not wait for the code.
  void afterFirstPage.then(lazy.load).catch(() => {});

  return Object.freeze<ConnectionRequests>({
    subscribe: state.subscribe,
    getSnapshot: state.getSnapshot,
    async request(target) {
      // The press shows at once, also where its code is still on its way.
      if (state.getSnapshot() === idle) {
        state.publish({ mutation_status: 'pending', mutation_target: target });
      }
      try {
        return await send(await lazy.load(), target);
      } finally {
        // A request that was not sent changes nothing in the store, which then says nothing either.
        show(lazy.peek());
      }
    },
  });
}

function send(store: NetworkStore, target: ProfileTarget): Promise<boolean> {
  const { mutation_status } = store.getSnapshot();
  if (mutation_status === 'uncertain') return store.retry(target);
  if (mutation_status === 'conflict' || mutation_status === 'forbidden') {
    // That was about one author, and must not lock the buttons of all others.
    store.setActive(false);
    store.setActive(true);
  }
  return store.requestTarget(target);
}
