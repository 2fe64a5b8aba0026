/*
 * Draws the relation views as a row of toggle buttons, each with its count behind the label. It
 * holds no state: the current view and the counts come from the caller, and a press only reports
 * the wanted view.
 */
import { formatCompactCount, missing } from '#core/display/format.ts';
import { cx } from '#ui/cx.ts';
import type { NetworkSummary, NetworkView } from './networkList.records.ts';

/**
 * View and count have different names: 'received' reads pending_incoming. The order here is the
 * order on screen.
 */
const relations = [
  { view: 'accepted', label: 'Collegamenti', count: 'accepted' },
  { view: 'received', label: 'Ricevute', count: 'pending_incoming' },
  { view: 'sent', label: 'Inviate', count: 'pending_outgoing' },
  { view: 'blocked', label: 'Bloccati', count: 'blocked' },
] as const;

interface RelationViewsProps {
  view: NetworkView;
  /**
   * Without counts each badge shows the missing sign, so unknown is not taken for 0.
   */
  counts: NetworkSummary['counts'];
  disabled: boolean;
  onView(view: NetworkView): void;
}

/**
 * Only the received badge is ever accented: 3 incoming requests light it up, 0 or unknown leave it
 * plain.
 */
export function RelationViews({ view: current, counts, disabled, onView }: RelationViewsProps) {
  return (
    <nav aria-label="Relazioni" className="ql-scroller flex border-b border-line">
      {relations.map(({ view, label, count }) => (
        <button
          key={view}
          type="button"
          aria-pressed={view === current}
          disabled={disabled}
          onClick={() => onView(view)}
          className={cx(
            'flex min-h-11 shrink-0 grow px-1 items-center justify-center gap-1 border-b-2 text-xs font-semibold disabled:opacity-50 sm:text-sm',
            view === current ? 'border-accent text-accent' : 'border-transparent text-muted',
          )}
        >
          {label}{' '}
          <span
            className={cx(
              'min-w-5 rounded-full px-1.5 text-xs leading-5 tabular-nums',
              view === 'received' && counts?.[count] ? 'bg-accent text-on-accent' : 'bg-sunken',
            )}
          >
            {counts ? formatCompactCount(counts[count]) : missing}
          </span>
        </button>
      ))}
    </nav>
  );
}
