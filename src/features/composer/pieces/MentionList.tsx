/*
 * Shows the profiles offered for a mention as a listbox, or a line of status text when there are
 * none. The parent holds the highlight and the search state; this component scrolls the
 * highlighted option into view and reports a click through onPick.
 */
import { useEffect } from 'react';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { cx } from '#ui/cx.ts';
import { useInSight } from '#ui/states/useInSight.ts';
import type { PostMentionCandidate } from './useMentionSearch.ts';

/**
 * Keyed by status and used when there are no items. A status without an entry falls back to
 * "Attendi…".
 */
const notes: Partial<Record<string, string>> = {
  loading: 'Ricerca…',
  type: 'Scrivi il nome o l’alias.',
  empty: 'Nessun profilo disponibile.',
  error: 'Menzioni non disponibili. Il testo resta nella bozza.',
  limit: 'Puoi menzionare fino a 20 profili.',
};

interface MentionListProps {
  /** Its options are `${id}-0`, `${id}-1`, … */
  id: string;
  status: string;
  items: readonly PostMentionCandidate[];
  /**
   * An index into items, moved by the parent's key handling.
   */
  highlighted: number;
  /** Under the text, in the flow of the composer; otherwise it floats. */
  integrated?: boolean;
  onPick(candidate: PostMentionCandidate): void;
}

/** The focus stays in the text, which moves the highlight. */
export function MentionList(props: MentionListProps) {
  const { id, status, items, highlighted, integrated, onPick } = props;
  const list = useInSight<HTMLDivElement>();
  useEffect(() => {
    // The children are the options in the order of items, so the index finds the right one.
    // "nearest" doesn't scroll when the option is already in view, and the optional call covers
    // DOM implementations that lack scrollIntoView.
    list.current?.children[highlighted]?.scrollIntoView?.({ block: 'nearest' });
  }, [list, highlighted]);
  // Cancelling mousedown stops a press on an option from blurring the textarea. PostMentionInput
  // drops its mention on blur, which would remove this list before the click could pick anything.
  return (
    <div
      ref={list}
      id={id}
      role="listbox"
      aria-label="Profili da menzionare"
      tabIndex={-1}
      data-composer-mention-menu
      className={cx(
        'ql-composer-menu py-1',
        integrated
          ? 'border-t border-line'
          : 'absolute inset-x-0 top-full rounded-md border border-line bg-raised shadow-pop',
      )}
      onMouseDown={(event) => event.preventDefault()}
    >
      {items.map((candidate, index) => {
        // Any context type other than "company" is labelled "Lavoratore".
        const isCompany = candidate.context_type === 'company';
        // The id must keep the form id-index, since the textarea names the highlighted option by
        // it in aria-activedescendant. The alias serves as key, so it has to be unique within the
        // items.
        return (
          <button
            key={candidate.alias}
            id={`${id}-${index}`}
            type="button"
            role="option"
            tabIndex={-1}
            aria-selected={index === highlighted}
            className="ql-row flex min-h-11 w-full items-center gap-3 rounded-md px-2 py-1 text-left aria-selected:bg-sunken"
            onClick={() => onPick(candidate)}
          >
            <AvatarImage
              identity={candidate}
              src={candidate.avatar}
              name={candidate.name}
              label=""
              size={32}
            />
            <span className="min-w-0">
              <span className="block truncate font-semibold">{candidate.name}</span>
              <span className="block truncate text-xs text-muted">
                @{candidate.alias} · {isCompany ? 'Azienda' : 'Lavoratore'}
              </span>
            </span>
          </button>
        );
      })}
      {items.length === 0 && (
        <output className="block p-2 text-xs text-muted">{notes[status] ?? 'Attendi…'}</output>
      )}
    </div>
  );
}
