import { useState } from 'react';
import type { ScopeBinding, ScopeRef } from '#core/identity/scope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type {
  ApplicationChatService,
  ApplicationsService,
} from '../adapter/applicationCalls.records.ts';
import { offerText } from '../announcement/terms.records.ts';
import { ApplicationDetailDialog } from './ApplicationDetailDialog.tsx';
import type { JobApplication } from './jobApplication.records.ts';
import { useApplicationChat } from './useApplicationChat.ts';
import type { ApplicationSelection } from './useApplicationList.ts';
import { useApplicationSend } from './useApplicationSend.ts';

/** Where an application leads. */
export interface ApplicationLinks {
  chatService?: ApplicationChatService | null;
  onChat?(conversationId: string, applicationId: string): void;
  onProfile?(path: string, applicationId: string): void;
}

interface ApplicationDecisionPanelProps extends ScopeBinding<ScopeRef>, ApplicationLinks {
  service: ApplicationsService;
  selected: ApplicationSelection;
  onClose(): void;
  onReload(): void;
  onDenied(): void;
}

/** What somebody is about to answer stays as they read it, until they ask for the news. */
function useShown(latest: JobApplication | null) {
  const [first, setFirst] = useState(latest);
  if (!first && latest) setFirst(latest);
  const isKept = first?.can_decide === true;
  const hasChanged =
    isKept &&
    latest !== null &&
    (!latest.can_decide || offerText(latest.job) !== offerText(first.job));
  return { shown: isKept ? first : latest, hasChanged };
}

export function ApplicationDecisionPanel(props: ApplicationDecisionPanelProps) {
  const { accountId, scope, service, selected, chatService, onReload, onDenied } = props;
  const { onChat, onProfile } = props;
  const acting = { accountId, scope, onDenied };
  const targetId = selected.id;
  const decision = useApplicationSend({ ...acting, service, action: 'decide', targetId });
  const chat = useApplicationChat({
    ...acting,
    service: chatService,
    applicationId: targetId,
    onOpened: (conversationId) => onChat?.(conversationId, targetId),
  });
  const latest = selected.application;
  const { shown, hasChanged } = useShown(latest);
  const answered = decision.application;
  const isOutdated = hasChanged && !answered;
  // What was read after the answer is newer than its reply.
  const known = answered ? (latest?.revision === 2 ? latest : answered) : shown;
  const hasChat = Boolean(chatService && onChat);
  const app = known && { ...known, can_open_chat: known.can_open_chat && hasChat };
  const isStale = decision.phase === 'stale';
  const isUnsettled = decision.attempt !== null || decision.storageError || isStale;

  const commandNotice = (
    <>
      {chat.message && <ErrorBox>{chat.message}</ErrorBox>}
      {decision.storageError && (
        <ErrorBox>
          Impossibile recuperare la risposta salvata. Verifica la candidatura prima di rispondere.
        </ErrorBox>
      )}
      {decision.message && <ErrorBox>{decision.message}</ErrorBox>}
      {decision.attempt && (
        <Button
          variant="outline"
          icon={RetryIcon}
          busy={decision.busy}
          onClick={() => void decision.send()}
        >
          Verifica la stessa risposta
        </Button>
      )}
      {isOutdated && !decision.message && (
        <Note role="status" tone="amber">
          L’opportunità è cambiata mentre la leggevi.
        </Note>
      )}
      {(isStale || isOutdated) && (
        <Button variant="outline" icon={RetryIcon} onClick={onReload}>
          Aggiorna candidatura
        </Button>
      )}
    </>
  );

  return (
    <ApplicationDetailDialog
      app={app}
      error={selected.phase === 'error' ? 'Candidatura non disponibile per questo profilo.' : null}
      busy={chat.busy || decision.busy}
      locked={isUnsettled}
      commandNotice={commandNotice}
      onClose={props.onClose}
      onRetry={onReload}
      onDecision={(status) =>
        void decision.send({ expected_revision: app!.revision, status }, offerText(app!.job))
      }
      onChat={chat.open}
      onProfile={onProfile && ((path) => onProfile(path, targetId))}
    />
  );
}
