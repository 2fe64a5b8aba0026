import { type ComponentProps, useState } from 'react';
import { useForParts } from '#core/hooks/useForParts.ts';
import { ConnectIcon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { NetworkStoreSnapshot } from './networkStore.records.ts';
import { PublicProfileSearch } from './PublicProfileSearch.tsx';

interface FindConnectionsProps extends Omit<ComponentProps<typeof PublicProfileSearch>, 'missed'> {
  list: NetworkStoreSnapshot;
  hasNobody: boolean;
}

/** Opens for whoever knows nobody yet, or looks for a stranger in the field of their own network. */
export function FindConnections({ list, hasNobody, ...search }: FindConnectionsProps) {
  const { status, items } = list;
  const missed = useForParts<string>([status, items, list.search], (last = '') =>
    status === 'ready' ? (items.length === 0 ? list.search : '') : last,
  );
  const call = missed ? 'missed' : hasNobody && 'nobody';
  const [isOpen, setOpen] = useState(Boolean(call));
  // Together with the answer: opened a moment later, it would close under whoever presses it.
  const [lastCall, setLastCall] = useState(call);
  if (lastCall !== call) {
    setLastCall(call);
    if (call) setOpen(true);
  }
  return (
    <Card flush>
      <Disclosure
        icon={ConnectIcon}
        title="Trovare nuovi collegamenti"
        open={isOpen}
        onToggle={({ currentTarget }) => setOpen(currentTarget.open)}
      >
        <PublicProfileSearch
          key={JSON.stringify([list.view, list.search])}
          {...search}
          missed={missed}
        />
      </Disclosure>
    </Card>
  );
}
