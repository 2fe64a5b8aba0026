import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { plain } from '#core/data/plain.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { CloseIcon, SearchIcon } from '#ui/icons.ts';
import type { ChatMessage } from '../sync/chat.records.ts';
import { scrollToMessage } from './useMessageScroll.ts';

interface SearchProps {
  messages: readonly ChatMessage[];
  area: RefObject<HTMLElement | null>;
  text: string;
  onChange(text: string): void;
  onClose(): void;
}

/** Searches the messages that are loaded. */
export function ConversationSearch({ messages, area, text, onChange, onClose }: SearchProps) {
  const field = useRef<HTMLInputElement>(null);
  const term = plain(text);
  const matches = messages.filter(({ content }) => term && plain(content).includes(term));
  // By its id, so that a re-read does not throw the reader back to the first match.
  const [chosen, setChosen] = useState<string>();
  const index = Math.max(
    0,
    matches.findIndex(({ id }) => id === chosen),
  );
  const currentId = matches[index]?.id;

  useEffect(() => field.current?.focus({ preventScroll: true }), []);
  useEffect(() => {
    if (term) scrollToMessage(area.current, currentId);
  }, [area, currentId, term]);

  function onKeyDown({ key, shiftKey }: KeyboardEvent): void {
    if (key === 'Escape') onClose();
    if (key === 'Enter') setChosen(matches.at((index + (shiftKey ? -1 : 1)) % matches.length)?.id);
  }

  return (
    <search className="flex shrink-0 items-center gap-1 border-b border-line py-2 pr-1.5 pl-3">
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
        onChange={({ target }) => {
          setChosen(undefined);
          onChange(target.value);
        }}
        onKeyDown={onKeyDown}
      />
      <IconButton icon={CloseIcon} label="Chiudi ricerca" onClick={onClose} />
    </search>
  );
}
