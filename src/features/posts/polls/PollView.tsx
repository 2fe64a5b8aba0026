/*
 * Draws a poll as one button per option, with a bar and a percentage when results are shown, and a
 * status line underneath. It holds no state and sends nothing itself: ProfilePoll and VotablePoll
 * pass in counts, flags and a handler, and a press hands back the index of the option.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { BusyIcon } from '#ui/icons.ts';

interface PollViewProps {
  poll: { question: string; options: readonly string[] };
  /** Votes per option; empty while they are not known. */
  counts: readonly number[];
  totalVotes: number;
  viewerOption: number | null;
  showResults: boolean;
  /** The vote on its way. */
  pendingOption?: number | null;
  /** What is being loaded. */
  loading?: string | false;
  error?: boolean;
  disabled: boolean;
  canChange: boolean;
  onVote(index: number): void;
  /** What went wrong with a vote, and the way out. */
  actions?: ReactNode;
}

/** Halves round up; floating point alone would lose some of them. */
const percentOf = (votes: number, total: number) =>
  total && Math.floor((200 * votes + total) / (2 * total));

export function PollView(props: PollViewProps) {
  // The default matters: VotablePoll passes undefined when it holds no vote, and aria-busy below
  // would take that for a vote on its way.
  const { poll, counts, totalVotes, viewerOption, showResults, pendingOption = null } = props;
  return (
    <section aria-label="Sondaggio" data-interactive className="flex flex-col gap-2">
      <p className="font-semibold text-pretty">{poll.question}</p>
      {poll.options.map((option, index) => {
        // A missing count reads as 0, and a total of 0 gives 0 percent. One vote of 8 gives
        // floor(208 / 16) = 13, where the exact share is 12.5.
        const percent = percentOf(counts[index] ?? 0, totalVotes);
        // A pending vote wins over the recorded one, so the border moves at once while
        // aria-pressed stays with the recorded option.
        const isChosen = index === (pendingOption ?? viewerOption);
        return (
          <button
            // Two options may say the same.
            // oxlint-disable-next-line react/no-array-index-key
            key={index}
            type="button"
            aria-pressed={index === viewerOption}
            aria-busy={Boolean(props.loading) || pendingOption !== null}
            disabled={props.disabled}
            className={cx(
              'relative flex min-h-11 items-center gap-3 overflow-hidden rounded-md border px-3 py-2 text-left',
              isChosen ? 'border-accent' : 'border-line',
            )}
            onClick={(event) => {
              // Handlers on elements around the poll must not take this press as theirs.
              event.stopPropagation();
              props.onVote(index);
            }}
          >
            <span
              aria-hidden
              className="absolute inset-y-0 left-0 bg-sky-tint transition-[width] duration-400"
              style={{ width: showResults ? `${percent}%` : 0 }}
            />
            <span className="relative min-w-0 grow wrap-anywhere">{option}</span>{' '}
            {showResults && (
              <span className="relative shrink-0 font-semibold tabular-nums">{percent}%</span>
            )}
          </button>
        );
      })}
      {props.actions}
      <PollStatus {...props} />
    </section>
  );
}

/** Always one line, so that nothing below the poll moves. */
function PollStatus(props: PollViewProps) {
  // Loading comes before an error, and an error before the total.
  const { loading, error, showResults, totalVotes, canChange } = props;
  return (
    <p role="status" className="flex min-h-4 items-center gap-1.5 text-xs text-muted">
      {loading ? (
        <>
          <BusyIcon className="size-3.5 animate-spin" /> {loading}
        </>
      ) : error ? (
        'Sondaggio temporaneamente non disponibile'
      ) : (
        showResults && `${totalVotes} voti${canChange ? ' · Puoi cambiare scelta' : ''}`
      )}
    </p>
  );
}
