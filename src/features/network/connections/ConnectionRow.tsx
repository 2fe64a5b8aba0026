/*
 * Draws one connection: the other party, a pill while an outgoing request waits, and the buttons
 * its state permits. Accept, reject, remove and cancel follow row.allowed_actions, while chat and
 * block are worked out here from status, path and rights. Commands go to the shared actions object
 * with the row as argument, so one set of handlers serves the whole list and memo can skip rows
 * whose props stayed the same.
 */
import { memo } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import {
  BlockIcon,
  CheckIcon,
  CloseIcon,
  DisconnectIcon,
  MessagesIcon,
  TimeIcon,
} from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { connectionProfilePath } from './identityCard.records.ts';
import type { NetworkConnection } from './networkList.records.ts';
import { IdentityButton, NetworkRow } from './NetworkPieces.tsx';
import type { NetworkPageState } from './useNetworkPage.ts';

/**
 * Looked up for each allowed action except cancel, which has a text button, and request, which
 * gets none. A further action needs an entry here.
 */
const iconButtons = {
  accept: { label: 'Accetta collegamento', icon: CheckIcon, variant: 'filled' },
  reject: { label: 'Rifiuta collegamento', icon: CloseIcon, variant: 'soft' },
  remove: { label: 'Rimuovi collegamento', icon: DisconnectIcon, className: 'text-muted' },
} as const;

interface ConnectionRowProps {
  row: NetworkConnection;
  busy: boolean;
  /** What is being done with this very row. */
  working: string | null;
  /**
   * Without it the commands are disabled, yet the chat button stays for a row that already has a
   * conversation.
   */
  canManage: boolean;
  compact: boolean;
  actions: NetworkPageState['rowActions'];
}

export const ConnectionRow = memo(function ConnectionRow(props: ConnectionRowProps) {
  const { row, busy, working, canManage, compact, actions } = props;
  // A null path takes away the chat and block buttons, and IdentityButton then hides who it is.
  const path = connectionProfilePath(row);
  // Props common to the command buttons. The one at work shows busy and is not disabled, while the
  // others lock: with working at 'accept', accept is busy and reject is disabled.
  const command = (action: Parameters<typeof actions.onAction>[1]) => ({
    // The next row moves into the place of one that goes.
    final: true,
    busy: working === action,
    disabled: (busy || !canManage) && working !== action,
    onClick: () => void actions.onAction(row, action),
  });

  return (
    <NetworkRow>
      <IdentityButton
        card={row.other}
        type={row.other_context_type}
        path={path}
        onProfile={actions.onProfile}
      >
        {row.status === 'pending' && row.direction === 'outgoing' && (
          <StatusPill tone="amber" icon={TimeIcon} className="mt-1">
            In attesa
          </StatusPill>
        )}
      </IdentityButton>
      <div className="flex shrink-0 items-center sm:gap-1">
        {row.allowed_actions.map((action) =>
          action === 'cancel' ? (
            <Button key={action} size="sm" aria-label="Annulla richiesta" {...command(action)}>
              Annulla
            </Button>
          ) : (
            action !== 'request' && (
              <IconButton key={action} {...iconButtons[action]} {...command(action)} />
            )
          ),
        )}
        {row.status === 'accepted' && path && (canManage || row.conversation_id) && (
          <IconButton
            icon={MessagesIcon}
            label="Apri messaggi"
            variant="soft"
            busy={working === 'chat'}
            disabled={busy}
            onClick={() => void actions.onChat(row)}
          />
        )}
        {!compact && path && row.status === 'blocked' && (
          <Button size="sm" aria-label="Sblocca profilo" {...command('unblock')}>
            Sblocca
          </Button>
        )}
        {!compact && path && row.status !== 'blocked' && (
          <IconButton
            icon={BlockIcon}
            label="Blocca profilo"
            className="text-muted"
            {...command('block')}
          />
        )}
      </div>
    </NetworkRow>
  );
});
