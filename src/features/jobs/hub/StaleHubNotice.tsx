import { ErrorBox } from '#ui/states/ErrorBox.tsx';

/** Above a hub that stays on screen, out of reach, after a re-read has failed. */
export function StaleHubNotice({ busy, onRetry }: { busy: boolean; onRetry(): void }) {
  return (
    <div className="mx-auto w-full max-w-170 px-3 pt-4 sm:px-5">
      <ErrorBox retryLabel="Riprova aggiornamento" busy={busy} onRetry={onRetry}>
        Non è stato possibile aggiornare le attività.
      </ErrorBox>
    </div>
  );
}
