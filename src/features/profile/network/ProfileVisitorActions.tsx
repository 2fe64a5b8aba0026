/*
 * Offers a visitor four actions on a profile: connect, message, radar and share. The outer
 * component decides whether there is anything to offer, and gives the bar a key so that it starts
 * afresh for another account or profile. The bar draws its state from a controller and sends each
 * press back to it. Answers to an existing connection take a detour through a dialog, whereas a
 * first request goes out directly.
 */
import { useEffect, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import type { ConnectionAction } from '#features/network/connections/connection.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import {
  BlockIcon,
  CommentIcon,
  ConnectedIcon,
  ConnectIcon,
  PeopleIcon,
  RadarIcon,
  ShareIcon,
  TimeIcon,
} from '#ui/icons.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import { ProfileActionButton } from './ProfileActionButton.tsx';
import {
  createVisitorActions,
  noticeText,
  type VisitorActions,
  type VisitorActionsState,
} from './visitorActions.controller.ts';
import { mayManage, mayMessage, type VisitorRuntime } from './visitorActions.records.ts';

const ConnectionDialog = lazyOverlay(() => import('./ConnectionDialog.tsx'));

/**
 * The keys double as the list of statuses that the bar can show; with any other status nothing is
 * drawn.
 */
const connectionButtons = {
  none: { label: 'Collegati', icon: ConnectIcon, primary: true },
  pending_incoming: { label: 'Rispondi', icon: PeopleIcon },
  pending_outgoing: { label: 'In attesa', icon: TimeIcon },
  accepted: { label: 'Collegato', icon: ConnectedIcon },
  blocked: { label: 'Non disponibile', icon: BlockIcon },
};

/** What a signed-in visitor can do with a worker or a company; nothing on their own page. */
export function ProfileVisitorActions({ runtime }: { runtime: VisitorRuntime }) {
  const { accountId, authGeneration, scope, target, relationship } = runtime;
  const { available, is_self, connection_status: status } = relationship ?? {};
  // Compared strictly, so a relationship that is not loaded, or says nothing about `is_self`,
  // hides the bar instead of passing for a stranger's.
  const isKnown = available === true && is_self === false && status && status in connectionButtons;
  if (!isKnown || !accountId || !scope.isReady || !runtime.networkService) return null;
  // A change in any of the four parts remounts the bar, which drops its controller, its notice and
  // an open dialog. Writing them as JSON keeps the borders between them, so that different parts
  // cannot join into the same key.
  const key = JSON.stringify([accountId, authGeneration, scope.context_id, target.context_id]);
  return <VisitorActionBar key={key} runtime={runtime} status={status} />;
}

interface BarProps {
  runtime: VisitorRuntime;
  status: keyof typeof connectionButtons;
}

function VisitorActionBar({ runtime, status }: BarProps) {
  // The controller is created with one runtime, while props go on changing; `latest` is there to
  // give it the current one.
  const { latest } = useStable({ latest: () => runtime });
  const [state, actions] = useController<VisitorActionsState, VisitorActions>(
    () => createVisitorActions(runtime, latest),
    '',
  );
  // oxlint-disable-next-line react/exhaustive-effect-dependencies -- each new key is a new read
  useEffect(() => actions.onRead(), [actions, runtime.resourceKey]);

  // The dialog asks about one state of things, and goes when the other side changes it.
  const [asked, setAsked] = useState({ status, isOpen: false });
  // If the dialog opened on `pending_incoming` and the other side withdraws, `status` becomes
  // `none` and the dialog closes. It is given `asked.status`, so its question does not change on
  // the way out.
  if (asked.isOpen && asked.status !== status) setAsked({ ...asked, isOpen: false });
  const close = () => setAsked({ ...asked, isOpen: false });
  // Closes the dialog before the action starts, so progress shows on the button in the bar. A
  // first request comes here too, with no dialog open.
  function act(action: ConnectionAction): void {
    close();
    void actions.act(action);
  }

  const { running, notice } = state;
  // One running action switches off all four buttons, not just its own.
  const isOff = running !== null || !runtime.interactive;
  // Applies to connection and radar. Messages depend on `mayMessage` and a chat service instead,
  // and sharing only on `isOff`.
  const isReadOnly = isOff || !mayManage(runtime);
  // After an `uncertain` notice the connection button stays off, and the extra button below calls
  // `onChanged` so that the parent can find out how things stand.
  return (
    <div data-worker-visitor-actions="" className="flex flex-col items-center">
      <div className="grid w-full max-w-96 grid-cols-4">
        <ProfileActionButton
          {...connectionButtons[status]}
          disabled={isReadOnly || status === 'blocked' || notice === 'uncertain'}
          spinning={running === 'connection'}
          onClick={() => (status === 'none' ? act('request') : setAsked({ status, isOpen: true }))}
        />
        <ProfileActionButton
          label="Messaggio"
          icon={CommentIcon}
          disabled={isOff || !mayMessage(runtime) || !runtime.chatService?.openContextConversation}
          spinning={running === 'message'}
          onClick={() => void actions.openChat()}
        />
        <ProfileActionButton
          label={runtime.relationship?.is_in_radar === true ? 'Nel Radar' : 'Radar'}
          icon={RadarIcon}
          disabled={isReadOnly}
          spinning={running === 'radar'}
          onClick={() => void actions.toggleRadar()}
        />
        <ProfileActionButton
          label="Condividi"
          icon={ShareIcon}
          disabled={isOff}
          spinning={running === 'share'}
          onClick={() => void actions.share()}
        />
      </div>
      <output className="text-center text-xs not-empty:mt-3">{noticeText(state)}</output>
      {notice === 'uncertain' && (
        <Button data-retry size="sm" className="mt-2" onClick={() => runtime.onChanged()}>
          Verifica collegamento
        </Button>
      )}
      <ConnectionDialog
        open={asked.isOpen && runtime.active}
        onClose={close}
        status={asked.status}
        name={runtime.name}
        disabled={isOff}
        onAction={act}
      />
    </div>
  );
}
