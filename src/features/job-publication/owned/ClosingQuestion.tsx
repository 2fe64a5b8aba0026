/*
 * Asks the owner to confirm closing a job and says who is still waiting for an answer. The count
 * is read when a service is given, and the final button stays disabled until that read has ended.
 * Closing itself is left to `onClose`.
 */
import { useResource } from '#core/hooks/useResource.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { JobApplicationsService } from '#features/jobs/adapter/applicationCalls.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { countWaiting, describeWaiting } from './waiting.controller.ts';

interface ClosingQuestionProps {
  jobId: string;
  owner: Acting;
  /** Tells who waits. Without it the question is a general one. */
  applications: JobApplicationsService | undefined;
  busy: boolean;
  onKeep(): void;
  onClose(): void;
}

export function ClosingQuestion(props: ClosingQuestionProps) {
  const { jobId, owner, applications, busy, onKeep, onClose } = props;
  const ref = useInSight<HTMLDivElement>();
  // The key holds owner and job, so another of either gets its own count. Without a service it is
  // null, and the `!` in `read` relies on no read starting then.
  const waiting = useResource({
    key: applications ? JSON.stringify([owner, jobId]) : null,
    read: (assertCurrent) =>
      countWaiting(applications!, { ...owner, job_request_id: jobId }, assertCurrent),
  });
  // Also before the read begins: a longer text that goes again would move the buttons.
  const isCounting =
    applications !== undefined && (waiting.status === 'idle' || waiting.status === 'loading');
  // A failed count falls back to the general sentence and does not block the closing. If
  // `describeWaiting` gives an empty text, no second paragraph is shown.
  const concerned = waiting.value
    ? describeWaiting(waiting.value)
    : 'Le candidature e le proposte ancora in attesa finiscono con l’annuncio.';
  return (
    <Note
      ref={ref}
      role="alert"
      tone="red"
      title="Chiudere questo annuncio?"
      actions={
        <>
          <Button size="sm" variant="outline" disabled={busy} onClick={onKeep}>
            Mantieni aperto
          </Button>
          <Button
            size="sm"
            variant="filled"
            tone="red"
            busy={busy}
            disabled={isCounting}
            onClick={onClose}
          >
            {busy ? 'Chiusura…' : 'Conferma chiusura'}
          </Button>
        </>
      }
    >
      <p>L’annuncio sarà chiuso e non accetterà nuove candidature.</p>
      {isCounting ? <p>Verifica di chi aspetta una risposta…</p> : concerned && <p>{concerned}</p>}
    </Note>
  );
}
