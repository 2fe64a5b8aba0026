import { useState } from 'react';
import type { Acting } from '#core/identity/actingScope.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import type { NetworkConnection } from './networkList.records.ts';
import type { NetworkRuntime } from './networkPage.records.ts';

type Service = NetworkRuntime['networkService'];

const texts: Partial<Record<NetworkConnection['status'], string>> = {
  accepted: 'Già collegato',
  pending: 'Richiesta in attesa',
};

/** All connections and requests, or of more than a page those with that name too. */
async function readTies(service: Service, acting: Acting, name: string) {
  const question = { ...acting, view: 'active', limit: 50 } as const;
  const { items, pagination } = await service.getNetworkCommands(question);
  if (!pagination.has_more) return items;
  const named = await service.getNetworkCommands({ ...question, search: name.slice(0, 80) });
  return [...items, ...named.items];
}

/** A search for people that also learns who of them is known already. */
export function useStandings(service: Service) {
  const [ties, setTies] = useState<readonly NetworkConnection[]>([]);
  /** Both answers together: a button must not turn into something else under a finger. */
  const searchPublicIdentities: Service['searchPublicIdentities'] = async (command) => {
    const { context_type, context_id, expected_account_id } = command;
    const acting = { context_type, context_id, expected_account_id } as Acting;
    const [found, known] = await Promise.all([
      service.searchPublicIdentities(command),
      // Without them, a request to somebody who is connected is refused.
      readTies(service, acting, command.query ?? '').catch(() => []),
    ]);
    setTies(known);
    return found;
  };
  function standingOf(party: ProfileTarget): string | undefined {
    const tie = ties.find(({ other_context_type: context_type, other_context_id: context_id }) =>
      isSameContext({ context_type, context_id }, party),
    );
    return tie && texts[tie.status];
  }
  return { searchPublicIdentities, standingOf };
}
