/*
 * Takes a place as free text and can look up names for it, on Enter or a button press rather than
 * while typing. Results are stored with an owner object standing for the text, scope, service and
 * disabled state that asked for them. When the owner changes, they are hidden and the running
 * request is aborted. Using a found name or the written text both end in take, which calls onApply
 * or returns the focus to the field.
 */
import { type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from 'react';
import type { LocationSearchService } from '#backend/locationSearch.adapter.ts';
import { codeError, errorStatus } from '#core/data/errors.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { type PostScope, postScopeKey } from '#core/identity/actingScope.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { PlaceIcon } from '#ui/icons.ts';
import { useInSight } from '#ui/states/useInSight.ts';

interface PostPlaceSearchProps {
  value: string;
  onChange(text: string): void;
  /**
   * When given, it adds a button for using the written text, and it runs after a result is taken.
   */
  onApply?(): void;
  /**
   * Null removes the search button and shows the unavailable note; the text can still be edited
   * and used.
   */
  service: LocationSearchService | null;
  scope: PostScope;
  isCurrent(): boolean;
  disabled?: boolean;
}

interface Results {
  /** The text and owner that asked: any other hides them. */
  owner: object;
  /**
   * Also the key of the note shown under the results.
   */
  phase: keyof typeof notes;
  items: { label: string }[];
}

const notes = {
  loading: 'Ricerca indirizzi…',
  empty: 'Nessun luogo trovato. Puoi usare quello scritto.',
  quota: 'Limite di ricerca raggiunto. Puoi usare il luogo scritto.',
  error: 'Ricerca non disponibile. Puoi usare il luogo scritto.',
  ready: null,
};

/**
 * Cancelling mousedown leaves the focus in the field, and the click still fires.
 */
const keepFocus = (event: MouseEvent) => event.preventDefault();

/** The place of a post. What is written is a place already; the search only offers names. */
export function PostPlaceSearch(props: PostPlaceSearchProps) {
  const { value, onChange, onApply, service, scope, disabled = false } = props;
  const panel = useInSight<HTMLDivElement>();
  const field = useRef<HTMLInputElement>(null);
  const request = useRef<AbortController>(null);
  // The object is empty because only its identity matters: it is compared with the owner in the
  // results and restarts the aborting effect.
  const owner = useForParts([postScopeKey(scope, ''), value, disabled, service], () => ({}));
  const [last, setResults] = useState<Results | null>(null);
  // Derived while rendering, so old results disappear in the same render that brings new text.
  const results = last?.owner === owner ? last : null;
  const { isCurrent } = useStable({
    // A disabled field or a hidden page also counts as not current, which blocks searching,
    // editing and taking a result.
    isCurrent: () => !disabled && props.isCurrent() && isDocumentVisible(),
  });
  const { length } = value.trim();
  const isLoading = results?.phase === 'loading';
  // Counted without outer spaces, both limits included: "Rom " has 3 and can be searched, "Ro "
  // has 2 and can't.
  const isSearchable = length >= 3 && length <= 160;

  useEffect(() => field.current?.focus({ preventScroll: true }), []);
  // oxlint-disable-next-line react/exhaustive-effect-dependencies
  useEffect(() => () => request.current?.abort(), [owner]);

  async function search(): Promise<void> {
    // The button is disabled for most of these cases, but Enter calls search directly, so they are
    // checked here too.
    if (!isCurrent() || !service || isLoading || !isSearchable) return;
    request.current?.abort();
    request.current = new AbortController();
    // Held in a constant because request.current may belong to a newer search by the time this one
    // answers.
    const { signal } = request.current;
    const isWanted = () => !signal.aborted && isCurrent();
    const assertCurrent = () => {
      if (!isWanted()) throw codeError('LOCATION_INTENT_RETIRED');
    };
    setResults({ owner, phase: 'loading', items: [] });
    try {
      const { items } = await service.search({ query: value, scope }, { signal, assertCurrent });
      // An answer that is no longer wanted throws here. The catch block then finds isWanted false
      // and leaves the state alone.
      assertCurrent();
      setResults({ owner, phase: items.length ? 'ready' : 'empty', items });
    } catch (error) {
      // 429 is the HTTP status for too many requests, so it gets the quota note; other failures
      // share the general one.
      const phase = errorStatus(error) === 429 ? 'quota' : 'error';
      if (isWanted()) setResults({ owner, phase, items: [] });
    }
  }

  function onKeyDown(event: KeyboardEvent): void {
    // An Enter that confirms an input method's composition must not start a search.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    // Enter is consumed even when the text is too short to search, so it doesn't submit a
    // surrounding form.
    event.preventDefault();
    event.stopPropagation();
    void search();
  }

  // Called without a label to accept the text already written, which then stays unchanged.
  function take(label?: string): void {
    if (!isCurrent()) return;
    if (label) onChange(label);
    // Cleared explicitly, because without a new label the text and its owner stay the same and the
    // results would remain visible.
    setResults(null);
    if (onApply) onApply();
    else field.current?.focus({ preventScroll: true });
  }

  // The live region is rendered even without results, so screen readers already know it when notes
  // and places appear inside it. The attribution shows for "ready" and "empty", the phases in
  // which the service has answered.
  return (
    <div ref={panel} className="flex flex-col gap-2">
      <div className="flex gap-2">
        <Field
          ref={field}
          hideLabel
          label="Luogo del post"
          placeholder="Città, indirizzo o luogo"
          autoComplete="off"
          enterKeyHint="search"
          className="grow"
          value={value}
          disabled={disabled}
          onChange={({ target }) => isCurrent() && onChange(target.value)}
          onKeyDown={onKeyDown}
        />
        {service && (
          <Button
            busy={isLoading}
            disabled={disabled || !isSearchable}
            onMouseDown={keepFocus}
            onClick={search}
          >
            Cerca
          </Button>
        )}
      </div>
      {!service && <p className="text-xs text-muted">{notes.error}</p>}
      {onApply && length > 0 && (
        <Button
          size="sm"
          variant="plain"
          className="self-start"
          disabled={disabled}
          onMouseDown={keepFocus}
          onClick={() => take()}
        >
          Usa il luogo scritto
        </Button>
      )}
      <div aria-live="polite" className="empty:hidden">
        {results && (
          <>
            <div data-composer-place-results className="ql-composer-menu">
              {results.items.map(({ label }, index) => (
                <button
                  key={index}
                  type="button"
                  className="ql-row flex min-h-11 w-full items-center gap-2 rounded-md px-2 text-left hover:bg-sunken"
                  onMouseDown={keepFocus}
                  onClick={() => take(label)}
                >
                  <PlaceIcon className="size-4 shrink-0 text-muted" />
                  <span className="min-w-0 grow wrap-anywhere">{label}</span>
                  <span className="text-xs font-semibold text-accent">Usa</span>
                </button>
              ))}
            </div>
            {notes[results.phase] && <p className="text-xs text-muted">{notes[results.phase]}</p>}
          </>
        )}
      </div>
      {(results?.phase === 'ready' || results?.phase === 'empty') && <Attribution />}
    </div>
  );
}

function Attribution() {
  // With these rel values the opened page gets neither a handle on this window nor a referrer.
  const link = { target: '_blank', rel: 'noopener noreferrer', className: 'underline' };
  // The typeof test comes first because reading an undeclared global directly would throw a
  // ReferenceError.
  if (typeof __LOCAL_BACKEND__ !== 'undefined' && __LOCAL_BACKEND__) {
    return <p className="text-2xs text-muted">Luoghi dall’elenco incluso nell’app.</p>;
  }
  return (
    <p className="text-2xs text-muted">
      Powered by{' '}
      <a href="https://www.geoapify.com/" {...link}>
        Geoapify
      </a>
      {' · © '}
      <a href="https://www.openstreetmap.org/copyright" {...link}>
        OpenStreetMap contributors
      </a>
    </p>
  );
}
