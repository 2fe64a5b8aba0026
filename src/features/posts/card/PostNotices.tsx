/*
 * Draws what a card has to say about its commands: a failure, the answer to a report, and a
 * removal's question or its failure. Without any of these it draws nothing. The removal's state
 * decides which of its two parts is mounted, and the timer and buttons inside them call back into
 * the same removal, so nothing is stored here.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import type { useReportPost } from '../media/useReportPost.ts';
import type { PostRemoval } from './useRemoval.ts';
import { useWhenHidden } from './useWhenHidden.ts';

interface PostNoticesProps {
  failure: string | null;
  report: ReturnType<typeof useReportPost>;
  removal: PostRemoval;
}

/** What a card has to say about a command, below its head. */
export function PostNotices({ failure, report, removal }: PostNoticesProps) {
  const isWrong = report.status === 'error';
  const isAsked = removal.state === 'failed' || removal.state === 'confirming';
  const ref = useInSight<HTMLDivElement>();
  // Stands below the hook, because hooks have to run in the same order at every render, also when
  // there is nothing to draw.
  if (!failure && !report.message && !isAsked) return null;
  return (
    <div ref={ref} className="ql-post-content flex flex-col gap-2 pb-3">
      {failure && (
        <p role="alert" className="text-danger">
          {failure}
        </p>
      )}
      {report.message && (
        <p role={isWrong ? 'alert' : 'status'} className={isWrong ? 'text-danger' : 'text-muted'}>
          {report.message}
        </p>
      )}
      {removal.state === 'failed' && <RemovalFailed onEnd={removal.rest} />}
      {removal.state === 'confirming' && <RemovalQuestion {...removal} />}
    </div>
  );
}

function RemovalFailed({ onEnd }: { onEnd(): void }) {
  // Lets the timer call the latest `onEnd` while the effect runs once: a card drawn again within
  // the three seconds does not start the wait anew.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const timer = setTimeout(end, 3000);
    return () => clearTimeout(timer);
  }, []);
  return (
    <p role="alert" className="font-semibold text-danger">
      Errore eliminazione
    </p>
  );
}

function RemovalQuestion({ askOrRemove, rest, cancel }: PostRemoval) {
  useWhenHidden(rest);
  // The focus starts on "Annulla", so Enter pressed straight away cancels instead of deleting.
  const no = useRef<HTMLButtonElement>(null);
  // The menu that asked lies at the other end of the card, perhaps a whole picture away.
  useEffect(() => no.current?.focus(), []);
  return (
    <Note
      role="group"
      tone="red"
      data-interactive
      aria-label="Eliminare questo post?"
      title="Eliminare questo post?"
      actions={
        <>
          <Button size="sm" variant="filled" tone="red" onClick={askOrRemove}>
            Sì
          </Button>
          <Button ref={no} size="sm" variant="outline" onClick={cancel}>
            Annulla
          </Button>
        </>
      }
    >
      L’azione è definitiva.
    </Note>
  );
}
