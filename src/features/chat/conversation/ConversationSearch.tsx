/*
 * Finds a text in the loaded messages, shows the position among the matches and steps through them
 * with Enter. The matches are computed at each render from the history and the text, which the
 * caller holds; only the chosen id and the state of the further search live here. When the current
 * match changes, an effect asks the caller to show it. Searching older messages goes through the
 * find function of the history, and typing, closing or a newer press makes a running search give
 * way.
 */
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { createLatest } from '#core/data/currency.ts';
import { plain } from '#core/data/plain.ts';
import { formatNumber } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { CloseIcon, SearchIcon } from '#ui/icons.ts';
import { useLayer } from '#ui/overlays/layers.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import type { MessageHistory } from './useMessageHistory.ts';

interface SearchProps {
  history: MessageHistory;
  text: string;
  showMessage(id: string | undefined): unknown;
  onChange(text: string): void;
  onClose(): void;
}

/** Searches the messages that are loaded, and says so. On request it reads on until it finds another. */
export function ConversationSearch({ history, text, ...props }: SearchProps) {
  const { messages, hasMore, find, giveUp } = history;
  const field = useRef<HTMLInputElement>(null);
  useLayer(true, props.onClose);
  // Both sides go through plain, so term and content are compared in the same form. An empty term
  // is contained in every string, hence the check before filtering.
  const term = plain(text);
  const isMatch = ({ content }: ChatMessage) => plain(content).includes(term);
  const matches = term ? messages.filter(isMatch) : [];
  // By its id, so that a re-read does not throw the reader back to the first match.
  const [chosen, setChosen] = useState<string>();
  // findIndex gives -1 when nothing is chosen or the chosen message no longer matches; the maximum
  // turns that into the first match.
  const index = Math.max(
    0,
    matches.findIndex(({ id }) => id === chosen),
  );
  const currentId = matches[index]?.id;
  const [further, setFurther] = useState<'busy' | 'failed' | null>(null);
  // Made once and kept for the life of the component. Each press of the search button begins a new
  // turn, and a result is used only if its turn is still the latest.
  const [presses] = useState(() => createLatest());

  useEffect(() => field.current?.focus({ preventScroll: true }), []);
  // Lets the effect below call the current showMessage without depending on it. A new function
  // from the caller would otherwise scroll the reader back to the match at each render.
  const show = useEffectEvent(props.showMessage);
  useEffect(() => {
    if (term) show(currentId);
  }, [currentId, term]);
  // Returned as the cleanup, so a search still reading older messages is given up when the field
  // is closed.
  useEffect(() => giveUp, [giveUp]);

  async function searchFurther(): Promise<void> {
    const isLatest = presses.begin();
    // Taken before any older message arrives. find must stop at a match that was not loaded at the
    // press, not at one the reader can already step to.
    const searched = new Set(messages.map(({ id }) => id));
    // The reader stays where they are until there is something to see.
    setChosen(currentId);
    setFurther('busy');
    const end = await find((message) => !searched.has(message.id) && isMatch(message));
    // Also when a press on a quote has led the reader elsewhere: the button is free again.
    if (!isLatest()) return;
    // A failure stays, to be told beside the button; any other end clears the busy state. When a
    // message was found, it becomes the chosen match.
    setFurther(end === 'failed' ? end : null);
    if (typeof end === 'object') setChosen(end.id);
  }

  // A running search looks for the old term, so its turn is retired and the reading given up
  // before the new text goes out. Forgetting the chosen id starts again at the first match.
  function change(typed: string): void {
    presses.retire();
    giveUp();
    setFurther(null);
    setChosen(undefined);
    props.onChange(typed);
  }

  function onKeyDown({ key, shiftKey }: KeyboardEvent): void {
    if (key === 'Escape') props.onClose();
    // Wraps at both ends. With 3 matches, Enter on the last gives 3 % 3 = 0, the first;
    // Shift+Enter on the first gives -1, which at() reads as the last. Without matches the
    // remainder is NaN, at() finds nothing and no message is chosen.
    if (key === 'Enter') setChosen(matches.at((index + (shiftKey ? -1 : 1)) % matches.length)?.id);
  }

  return (
    <search className="shrink-0 border-b border-line py-2 pr-1.5 pl-3">
      <div className="flex items-center gap-1">
        <Field
          ref={field}
          hideLabel
          label="Cerca nei messaggi"
          placeholder="Cerca nei messaggi"
          enterKeyHint="search"
          icon={SearchIcon}
          value={text}
          className="min-w-0 grow"
          end={
            <output className="text-xs text-muted tabular-nums">
              {text && (matches.length > 0 ? `${index + 1}/${matches.length}` : '0')}
            </output>
          }
          onChange={({ target }) => change(target.value)}
          onKeyDown={onKeyDown}
        />
        <IconButton icon={CloseIcon} label="Chiudi ricerca" onClick={props.onClose} />
      </div>
      {term && (
        <div className="flex flex-wrap items-center justify-between gap-x-3 pl-1 text-xs text-muted">
          <output className="py-2">
            {further === 'failed' && 'Messaggi precedenti non caricati. '}
            {hasMore
              ? `Cercato negli ultimi ${formatNumber(messages.length)} messaggi.`
              : 'Cercato in tutta la conversazione.'}
          </output>
          {hasMore && (
            <Button
              variant="plain"
              size="sm"
              busy={further === 'busy'}
              onClick={() => void searchFurther()}
            >
              Cerca nei precedenti
            </Button>
          )}
        </div>
      )}
    </search>
  );
}
