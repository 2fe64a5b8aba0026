import { offlineText } from '#core/data/refusals.ts';
import { useOwnerChrome } from '#core/page/layoutContexts.ts';
import { Button } from '#ui/commands/Button.tsx';
import { OfflineIcon, PersonIcon } from '#ui/icons.ts';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { ProfileReconnection } from '#features/profile/page/ProfileNotices.tsx';
import type { EditorStatus } from './useOwnerEditorResource.ts';

interface EditorNoticeProps {
  editor: EditorStatus;
  /** The form's own message, in place of the editor's. The empty text hides both. */
  error?: string | null;
}

/** How the last save ended, unless it ended well. It stands in the form that saved. */
export function EditorNotice({ editor, error }: EditorNoticeProps) {
  if (editor.phase === 'uncertain') {
    return (
      <CommandNotice
        retryLabel="Aggiorna profilo"
        busy={editor.rechecking}
        onRetry={() => void editor.verify()}
      >
        Il salvataggio non è confermato. Aggiorna il profilo per verificare i dati prima di
        modificarli ancora.
      </CommandNotice>
    );
  }
  const message = error ?? editor.error;
  return message && <ErrorBox>{message}</ErrorBox>;
}

/** The same while no dialog is open. It floats: the form may be anywhere on a long page. */
export function PageNotice({ editor }: { editor: EditorStatus }) {
  const { phase, error, rechecking, refresh } = editor;
  if (phase !== 'uncertain' && !error) {
    const retry = () => void refresh();
    return editor.transportInterrupted && <ProfileReconnection busy={rechecking} onRetry={retry} />;
  }
  return (
    <div className="ql-profile-reconnection">
      {phase === 'uncertain' ? (
        <EditorNotice editor={editor} />
      ) : (
        <ErrorBox unasked onDevice retryLabel="Chiudi avviso" onRetry={editor.dismissError}>
          {error}
        </ErrorBox>
      )}
    </div>
  );
}

/** The layout draws no header on an owner's page, so every state of it must. */
export function ChromeBar() {
  const chrome = useOwnerChrome();
  return chrome && <div className="relative">{chrome}</div>;
}

export function EditorUnavailable(props: { editor: EditorStatus; onClose?: () => void }) {
  const { rechecking, refresh } = props.editor;
  return (
    <section role="alert" data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <Empty
        isPage
        icon={navigator.onLine ? PersonIcon : OfflineIcon}
        title="Modifica del profilo non disponibile"
        text={navigator.onLine ? 'Riprova tra poco.' : offlineText}
        action={
          <div className="flex flex-wrap justify-center gap-2">
            <Button data-retry variant="filled" busy={rechecking} onClick={() => void refresh()}>
              Aggiorna profilo
            </Button>
            {props.onClose && <Button onClick={props.onClose}>Chiudi editor</Button>}
          </div>
        }
      />
    </section>
  );
}
