/*
 * Shows where the viewer stands with a Reel's author and sends a connection request on a press.
 * The status is read only for the Reel that is current, so the others in the viewer cost no call.
 * Sending does not write the status itself: it invalidates the query, and the fresh reply changes
 * the button.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { validateAuthorConnection } from '#features/posts/author/author.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { ConnectedIcon, ConnectIcon } from '#ui/icons.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { useContentRuntime } from '../runtime/useEphemeralRuntime.ts';

/**
 * A status listed here disables the button and becomes its label. Any other status, or none
 * because the first read failed, leaves "Contatta" ready to press.
 */
const settledTexts: Record<string, string> = {
  accepted: 'Collegato',
  pending_outgoing: 'Richiesta inviata',
  // Answered among the requests, where one sees who it is.
  pending_incoming: 'Ti ha già chiesto il collegamento',
};

/** Asks a Reel's author to connect. */
export function ReelContactButton(props: { author: ProfileTarget; isCurrent: boolean }) {
  const { author, isCurrent } = props;
  const { binding, lifetimeKey, networkService, connectionRequests } = useContentRuntime();
  const client = useQueryClient();
  const target = { target_context_type: author.context_type, target_context_id: author.context_id };
  const { data: status } = useQuery({
    queryKey: ['reel-connection-status', lifetimeKey, author.context_type, author.context_id],
    // Validation happens inside the query, so a malformed reply that makes it throw counts as a
    // failed read and is not cached as a status.
    queryFn: async () => {
      const reply = await networkService.getConnectionStatus({ ...actingOf(binding), ...target });
      return validateAuthorConnection(reply).status;
    },
    enabled: isCurrent,
    staleTime: 60_000,
    refetchOnWindowFocus: false,
    retry: false,
  });
  const [isSending, setSending] = useState(false);
  async function send() {
    setSending(true);
    // A rejection becomes false, so a request that threw and one that was turned down end in the
    // same message.
    const wasSent = await connectionRequests.request(author).catch(() => false);
    if (wasSent) toast.success('Richiesta di collegamento inviata');
    else toast.error('Richiesta non riuscita');
    // The short key matches by prefix, whatever the lifetime or author. Waiting for the refetch
    // keeps the button busy, so it does not fall back to "Contatta" between "Invio..." and the new
    // status. It also runs after a failure, when the status may have changed elsewhere.
    await client.invalidateQueries({ queryKey: ['reel-connection-status'] });
    setSending(false);
  }
  const settled = status && settledTexts[status];
  return (
    <Button
      size="sm"
      variant={settled ? 'soft' : 'filled'}
      icon={settled ? ConnectedIcon : ConnectIcon}
      busy={isSending}
      disabled={Boolean(settled)}
      className="pointer-events-auto disabled:opacity-90"
      onClick={send}
    >
      {isSending ? 'Invio...' : settled || 'Contatta'}
    </Button>
  );
}
