/*
 * Shows the two notices for a failed profile read: one in place of a profile that cannot be
 * opened, one beside a profile already on screen. Both keep no state and leave the retry to the
 * caller through `onRetry` and `busy`. They read `navigator.onLine` while rendering, so a change
 * of connection shows only at the next render.
 */
import { hasStatus, offlineText } from '#core/data/refusals.ts';
import { Button } from '#ui/commands/Button.tsx';
import { OfflineIcon, PersonIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { RetryNote } from '#ui/states/RetryNote.tsx';

interface ProfileUnavailableProps {
  error: unknown;
  busy: boolean;
  onRetry(): void;
}

export function ProfileUnavailable({ error, busy, onRetry }: ProfileUnavailableProps) {
  // 403 and 404 share one text, so the visitor cannot tell a private profile from a missing one.
  const isClosed = hasStatus(403, 404)(error);
  return (
    <section role="alert" data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <Empty
        isPage
        icon={navigator.onLine ? PersonIcon : OfflineIcon}
        title="Profilo non disponibile"
        text={
          isClosed
            ? 'Questo profilo non è pubblico oppure non esiste più.'
            : 'Non è possibile aprire questo profilo. Puoi riprovare tra poco.'
        }
        action={
          <Button data-retry busy={busy} onClick={onRetry}>
            Riprova profilo
          </Button>
        }
      />
    </section>
  );
}

/** The profile on screen could not be read again. It floats, so that nothing under a finger moves. */
export function ProfileReconnection({ busy, onRetry }: { busy: boolean; onRetry: () => void }) {
  // While `busy`, the progress text replaces this one.
  const failure = navigator.onLine ? 'Il profilo potrebbe non essere aggiornato.' : offlineText;
  return (
    <section aria-label="Riconnessione profilo" className="ql-profile-reconnection">
      <RetryNote
        role="status"
        tone="amber"
        icon={OfflineIcon}
        retryLabel="Riprova profilo"
        busy={busy}
        onRetry={onRetry}
      >
        {busy ? 'Verifica profilo…' : failure}
      </RetryNote>
    </section>
  );
}
