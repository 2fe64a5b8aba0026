/*
 * Shows a sheet for choosing one emoji, by category or by a typed description. The query and the
 * category are local state, and both go to searchEmojis on each open render. Choosing an emoji
 * reports it and closes the sheet; choosing a category clears the query.
 */
import { useState } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { vibrate } from '#ui/haptics.ts';
import { CloseIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { emojiStickerCategories } from './emojiCategories.records.ts';
import { searchEmojis } from './emojiSearch.records.ts';

interface StickerPickerProps {
  /** Closed, it keeps its category and query. */
  open: boolean;
  onSelectSticker(emoji: string): void;
  onClose(): void;
}

/**
 * The category table has no entry for all emojis, so that chip is appended here, and its id goes
 * to the search like the others.
 */
const chips = [...emojiStickerCategories, { id: 'all', label: 'Tutte' }];

export function StickerPicker({ open, onSelectSticker, onClose }: StickerPickerProps) {
  // Has to be the id of an entry in emojiStickerCategories, or no chip would be selected at first.
  const [categoryId, setCategoryId] = useState('recent');
  const [query, setQuery] = useState('');
  // Stands after the hooks, since React needs them called in the same order on every render. The
  // component stays mounted while closed, which is how the state survives, and the search is
  // skipped.
  if (!open) return null;
  const emojis = searchEmojis(query, categoryId);

  // The close button comes first: a field that took the focus would cover the emojis with a keyboard.
  const header = (
    <header className="flex shrink-0 flex-row-reverse items-center gap-1 py-2 pr-1.5 pl-4">
      <IconButton icon={CloseIcon} label="Chiudi sticker" onClick={onClose} />
      <SearchField
        label="Cerca emoji"
        placeholder="Descrivi un'emoji"
        autoCorrect="off"
        autoCapitalize="off"
        className="grow"
        value={query}
        onValueChange={setQuery}
      />
    </header>
  );
  // The key on the list remounts it for a new category, so that it starts unscrolled; typing a
  // query keeps the same element. An empty result is announced through the status role. Each emoji
  // is its own React key, so the search result must hold no duplicates.
  return (
    <Sheet title="Sticker" header={header} editor flush onClose={onClose}>
      {emojis.length === 0 ? (
        <p role="status" className="grid h-50 place-items-center text-muted">
          Nessuna emoji trovata
        </p>
      ) : (
        <div
          key={categoryId}
          className="ql-creator-emojis overflow-x-auto overscroll-x-contain px-3"
        >
          {emojis.map((emoji) => (
            <button
              key={emoji}
              type="button"
              className="ql-press rounded-md -outline-offset-2 hover:bg-sunken"
              onClick={() => {
                vibrate('tap');
                onSelectSticker(emoji);
                // Closes after every choice, so adding a second sticker means opening the sheet
                // again.
                onClose();
              }}
            >
              {emoji}
            </button>
          ))}
        </div>
      )}
      <div className="ql-scroller flex gap-2 px-4 pt-3 pb-1 md:flex-wrap">
        {chips.map(({ id, label }) => (
          <Chip
            key={id}
            selected={id === categoryId && !query.trim()}
            onClick={() => {
              vibrate('tap');
              // The query has to go as well: a chip shows as selected only while the query is
              // blank, so a chip pressed during a search would otherwise stay unselected. A query
              // of spaces counts as blank.
              setQuery('');
              setCategoryId(id);
            }}
          >
            {label}
          </Chip>
        ))}
      </div>
    </Sheet>
  );
}
