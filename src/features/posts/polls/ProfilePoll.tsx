/*
 * Shows the poll of a profile from the snapshots of a binding, which does the reading and voting.
 * The binding is open while the document is visible and closed when it is hidden or the component
 * goes away. Each snapshot leads to nothing, to a loading or error message, or to a PollView with
 * a notice about a troubled vote.
 */
import { useEffect, useSyncExternalStore } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { ProfilePollBinding } from '../interactions/profileInteraction.records.ts';
import { PollView } from './PollView.tsx';

/** The poll of a visitor on a profile: open while the page is in sight. */
export function ProfilePoll({ binding }: { binding: ProfilePollBinding }) {
  const snapshot = useSyncExternalStore(binding.subscribe, binding.getSnapshot);
  const { status, mutation_status: voting, poll, results_visible } = snapshot;

  useEffect(() => {
    const follow = () => (document.hidden ? binding.close() : binding.open());
    // The event tells only of changes, so the present visibility has to be applied once by hand.
    follow();
    document.addEventListener('visibilitychange', follow);
    return () => {
      document.removeEventListener('visibilitychange', follow);
      // Runs for the old binding before a new one is opened. If the page was hidden, this is a
      // second close in a row.
      binding.close();
    };
  }, [binding]);

  if (voting === 'forbidden') return null;
  if (!poll || status !== 'ready') {
    return (
      <div role="status" className="text-muted">
        {status === 'error' ? (
          <>
            <p>Sondaggio temporaneamente non disponibile</p>
            <Button size="sm" variant="outline" className="mt-2" onClick={() => binding.refresh()}>
              Riprova sondaggio
            </Button>
          </>
        ) : (
          'Caricamento sondaggio…'
        )}
      </div>
    );
  }
  // An uncertain vote may have arrived, so only the same choice can be retried; after a conflict
  // the poll is loaded again instead.
  const notice =
    voting === 'uncertain' ? (
      <CommandNotice retryLabel="Riprova voto" onRetry={() => binding.retry()}>
        Voto non confermato. Riprova la stessa scelta.
      </CommandNotice>
    ) : (
      voting === 'conflict' && (
        <ErrorBox unasked retryLabel="Ricarica sondaggio" onRetry={() => binding.refresh()}>
          Il sondaggio è cambiato.
        </ErrorBox>
      )
    );
  return (
    <PollView
      poll={poll}
      counts={(results_visible && snapshot.counts) || []}
      totalVotes={snapshot.total ?? 0}
      viewerOption={snapshot.viewer_option}
      showResults={results_visible}
      disabled={voting !== 'idle' || !snapshot.can_vote}
      canChange={snapshot.can_vote}
      onVote={(index) => void binding.requestDesired(index)}
      actions={notice}
    />
  );
}
