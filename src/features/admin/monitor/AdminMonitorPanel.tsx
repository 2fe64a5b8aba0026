/*
 * Reads the operational overview and shows it with its loading, error and paused states.
 * Everything hangs on one key, which exists only when there is a service, the page is in front and
 * the scope gives a key. With a key the resource can read, and the value goes to the view; without
 * one the refresh button is disabled and a note explains the pause.
 */
import { hasStatus } from '#core/data/refusals.ts';
import { useResource } from '#core/hooks/useResource.ts';
import type { AdminRuntime } from '#features/admin/area/adminRuntime.records.ts';
import { adminScopeKey } from '#features/admin/area/adminScope.records.ts';
import { ListSkeleton } from '#features/admin/area/ListSkeleton.tsx';
import { RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AdminMonitorView } from './AdminMonitorView.tsx';

/** Reads once each time it comes to the front, and otherwise only when asked. */
export function AdminMonitorPanel({ runtime }: { runtime: AdminRuntime }) {
  const { adminMonitorService: service, accountId, foreground } = runtime;
  // Leaving the front makes this null and coming back restores it, which is what ties reading to
  // visibility.
  const key = service && foreground ? adminScopeKey(runtime) : null;
  const { value, status, refreshing, error, refresh } = useResource({
    key,
    // The assertion on service holds because the key is null without a service. assertCurrent goes
    // along so that the call can stop once its result is no longer wanted.
    read: (assertCurrent) =>
      service!.getOverview({ expected_account_id: accountId }, { assertCurrent }),
    // Old counts would pass for the present ones.
    isPassing: () => false,
  });
  // Covers a first read and a later one alike for the button; the skeleton below appears for
  // 'loading' alone.
  const isLoading = status === 'loading' || refreshing;

  // Statuses 401 and 403 point the administrator to the session, since trying again would not help
  // there. Any other failure suggests a retry.
  return (
    <section aria-label="Monitor operativo" className="flex flex-col gap-3">
      <div className="flex flex-col gap-1">
        <SectionHeading
          action={
            <IconButton
              icon={RetryIcon}
              label={isLoading ? 'Aggiornamento…' : 'Aggiorna'}
              busy={isLoading}
              disabled={!key}
              onClick={() => void refresh()}
            />
          }
        >
          Stato operativo
        </SectionHeading>
        <p className="text-pretty text-muted">
          Fotografia delle code e delle configurazioni native. Nessun processo viene avviato da
          questa pagina.
        </p>
      </div>
      {!key && (
        <Note role="status">Monitor in pausa o accesso amministrativo non disponibile.</Note>
      )}
      {status === 'error' && (
        <ErrorBox unasked>
          {hasStatus(401, 403)(error)
            ? 'Accesso amministrativo non disponibile. Verifica la sessione.'
            : 'Monitor temporaneamente non disponibile. Riprova esplicitamente.'}
        </ErrorBox>
      )}
      {status === 'loading' && <ListSkeleton label="Lettura del Monitor…" />}
      {value && <AdminMonitorView overview={value} />}
    </section>
  );
}
