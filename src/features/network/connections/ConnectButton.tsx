import { useQuery } from '@tanstack/react-query';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { asTarget, type ConnectionStatus } from './connection.records.ts';
import type { NetworkRuntime } from './networkPage.records.ts';

const standings: Partial<Record<ConnectionStatus['status'], string>> = {
  accepted: 'Già collegato',
  pending_incoming: 'Richiesta in attesa',
  pending_outgoing: 'Richiesta in attesa',
};

interface ConnectButtonProps {
  runtime: Pick<NetworkRuntime, 'acting' | 'networkService'>;
  target: ProfileTarget & { name: string };
  disabled: boolean;
  onClick(): void;
}

/** Offers a request to whoever is neither connected nor asked. */
export function ConnectButton({ runtime, target, disabled, onClick }: ConnectButtonProps) {
  const { acting, networkService } = runtime;
  const { context_type, context_id, name } = target;
  const { data: status, isPending } = useQuery({
    queryKey: ['network-standing', acting, context_type, context_id],
    // Asked for each pair: the list of connections comes in pages, and its search knows only names.
    queryFn: async () =>
      (await networkService.getConnectionStatus({ ...acting, ...asTarget(target) })).status,
    gcTime: 0,
    retry: false,
  });
  const standing = status && standings[status];
  if (standing) return <span className="text-xs text-muted">{standing}</span>;
  return (
    <Button
      size="sm"
      aria-label={`Collega ${name}`}
      disabled={disabled}
      // Not before the answer: it must not turn into something else under a finger.
      className={isPending ? 'invisible' : undefined}
      onClick={onClick}
    >
      Collega
    </Button>
  );
}
