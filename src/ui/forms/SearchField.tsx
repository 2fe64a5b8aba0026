/*
 * Shows a search input, and below it a list of results where the page passes `results`. Text goes
 * through `change`, which hands it to the page if it fits and otherwise holds it here, so `value`
 * remains the last text that could be searched. The arrow keys and the pointer both move `marked`;
 * Enter and a click both end in `pick`. Focus stays in the input throughout, and
 * `aria-activedescendant` tells a screen reader which option is marked.
 */
import {
  type ComponentProps,
  type KeyboardEvent,
  type ReactNode,
  useId,
  useRef,
  useState,
} from 'react';
import { isTooLong } from '#core/data/textLength.ts';
import { cx } from '#ui/cx.ts';
import { controlLook, type WrittenText } from './FieldFrame.tsx';
import { useTextLimit } from './FieldLine.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { BusyIcon, CloseIcon, SearchIcon } from '#ui/icons.ts';
import { useLayer } from '#ui/overlays/layers.ts';

export interface SearchResult {
  key: string;
  content: ReactNode;
  onPick(): void;
}

interface SearchFieldProps
  extends Pick<WrittenText, 'maxLength' | 'countOf'>,
    Omit<ComponentProps<'input'>, 'results' | 'maxLength'> {
  /** Read to whoever cannot see the magnifying glass. */
  label: string;
  value: string;
  onValueChange(value: string): void;
  busy?: boolean;
  /** Opens a list below the field. Leave it out where the page itself shows what was found. */
  results?: readonly SearchResult[];
  /** Enter takes the first result. Not where any text will do: it would replace what was typed. */
  marksFirst?: boolean;
}

export function SearchField({
  label,
  onValueChange,
  busy,
  results,
  marksFirst = true,
  maxLength = Infinity,
  countOf,
  className,
  value,
  ...props
}: SearchFieldProps) {
  /** What is too long to look for stays in here, and the page at its last search. */
  const [unfit, setUnfit] = useState<{ text: string; over: string } | null>(null);
  // The held text counts only while `value` is still the one it was typed over, so a value newly
  // set by the page wins without an effect. With a limit of 5 and `value` "legno", typing "legno
  // massello" shows all 14 characters; if the page then sets another value, that one is shown.
  const typed = unfit?.over === value ? unfit.text : value;
  const limit = useTextLimit(typed, maxLength, countOf);
  const listId = useId();
  const frame = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  const [marked, setMarked] = useState<number | null>(null);
  // While a search is busy the list is hidden, so Enter cannot pick a result that belongs to the
  // text before. Text of white space alone opens nothing.
  const shown = open && results !== undefined && !busy && typed.trim() !== '';
  useLayer(shown, () => setOpen(false));
  // Worked out at each render, because the list can shrink under the mark: with `marked` 4 and two
  // results it is 1. An empty list gives -1, which matches no option, and so does `marksFirst`
  // false until something is marked.
  const at = Math.min(marked ?? (marksFirst ? 0 : -1), (results?.length ?? 0) - 1);

  function pick(result: SearchResult): void {
    // Closed first, so the list is gone whatever `onPick` goes on to do.
    setOpen(false);
    result.onPick();
  }

  function change(text: string): void {
    const isUnfit = isTooLong(text, maxLength, countOf);
    setUnfit(isUnfit ? { text, over: value } : null);
    if (!isUnfit) onValueChange(text);
  }

  /** The cross goes with the text, and would take the focus and a phone's keyboard along. */
  function clear(): void {
    change('');
    frame.current?.querySelector('input')?.focus();
  }

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>): void {
    props.onKeyDown?.(event);
    // During composition Enter and the arrows belong to the input method, where Enter confirms a
    // word and must not pick a result.
    if (!shown || event.nativeEvent.isComposing) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // With nothing marked, ArrowUp should land on the last result. For three results, 0 - 1 + 3
    // gives 2, while starting from -1 would give 1.
    const from = at === -1 && step === -1 ? 0 : at;
    // Adding the length keeps the sum from going negative, and `Math.max` avoids a remainder by
    // zero, which would be NaN, when the list is empty.
    if (step) setMarked((from + step + results.length) % Math.max(1, results.length));
    else if (event.key === 'Enter' && results[at]) pick(results[at]);
    else if (event.key === 'Escape') setOpen(false);
    else return;
    // Reached only by keys that were used here. It keeps the cursor in place on an arrow, the form
    // unsent on Enter and the text uncleared on Escape. Enter with nothing marked has returned
    // above and acts as usual.
    event.preventDefault();
    event.stopPropagation();
  }

  // Without `results` nothing is spread on the input, which then keeps its native role of a search
  // box.
  const combobox = results && {
    role: 'combobox',
    'aria-expanded': shown,
    'aria-controls': listId,
    'aria-autocomplete': 'list' as const,
    'aria-activedescendant': shown && results[at] ? `${listId}-${at}` : undefined,
  };
  return (
    <div
      ref={frame}
      className={cx('relative min-w-0', className)}
      onBlur={(event) => {
        // Moving to the cross or to an option is no leaving. When focus goes to nothing,
        // `relatedTarget` is null, which is not contained, so the list closes.
        if (!event.currentTarget.contains(event.relatedTarget)) setOpen(false);
      }}
    >
      <div className="relative flex items-center">
        <SearchIcon className="pointer-events-none absolute left-3.5 text-muted" />
        <input
          type="search"
          enterKeyHint="search"
          autoComplete="off"
          aria-label={label}
          {...combobox}
          {...props}
          {...limit.control}
          value={typed}
          onFocus={(event) => {
            // This handler stands after the spread of `props` and replaces the caller's, so that
            // one has to be called by hand.
            props.onFocus?.(event);
            setOpen(true);
          }}
          onChange={(event) => {
            change(event.target.value);
            setOpen(true);
            // Other text brings other results, so the mark returns to its starting place.
            setMarked(null);
          }}
          onKeyDown={onKeyDown}
          className={cx(
            controlLook,
            'ql-search h-11 rounded-full pl-11',
            // Without a button the placeholder may use its place.
            busy || typed !== '' ? 'pr-12' : 'pr-4',
          )}
        />
        <div className="absolute right-0 flex size-11 items-center justify-center">
          {busy && <BusyIcon className="animate-spin text-muted" />}
          {!busy && typed !== '' && (
            <IconButton icon={CloseIcon} label="Cancella ricerca" onClick={clear} />
          )}
        </div>
      </div>
      {limit.line && <div className="mt-1.5 px-4">{limit.line}</div>}
      {shown && (
        <div className="ql-pop absolute inset-x-0 top-full z-overlay mt-1.5 max-h-80 overflow-y-auto rounded-lg border border-line bg-raised p-1.5 shadow-pop">
          {results.length === 0 && <p className="p-3 text-center text-muted">Nessun risultato</p>}
          {/* A native list could hold neither pictures nor two lines. */}
          {/* oxlint-disable-next-line jsx-a11y/prefer-tag-over-role */}
          <div id={listId} role="listbox" aria-label={label}>
            {results.map((result, index) => (
              <button
                key={result.key}
                id={`${listId}-${index}`}
                type="button"
                // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
                role="option"
                tabIndex={-1}
                aria-selected={index === at}
                onPointerMove={() => setMarked(index)}
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => pick(result)}
                className="flex min-h-11 w-full items-center gap-3 rounded-md px-3 py-2 text-left aria-selected:bg-sunken"
              >
                {result.content}
              </button>
            ))}
          </div>
        </div>
      )}
    </div>
  );
}
