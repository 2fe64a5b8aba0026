/*
 * Lets the user type a city, pick a suggestion or ask the device for one, and hands the text to
 * the parent, which owns the value. All three ways end in change, which also calls off a position
 * still being looked up. The field itself keeps only the busy mark and the error of that lookup.
 */
import { useId, useState } from 'react';
import { createLatest } from '#core/data/currency.ts';
import { plain } from '#core/data/plain.ts';
import { FieldFrame } from '#ui/forms/FieldFrame.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { LocateIcon } from '#ui/icons.ts';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { searchCities } from './italianCities.ts';
import { canLocateCity, locateCity } from './locateCity.ts';

interface CityFieldProps {
  value: string;
  onValueChange(city: string): void;
}

/** Any text is a city; the larger Italian ones are suggested, and the device may know where it is. */
export function CityField({ value, onValueChange }: CityFieldProps) {
  const id = useId();
  const [{ busy, error }, setState] = useState({ busy: false, error: '' });
  // Created once in the state's initialiser, so that all renders share the same record of which
  // request is the latest.
  const [requests] = useState(() => createLatest());
  // Without the exact match, a city just picked is not offered again; if nothing else fits, the
  // list closes.
  const cities = searchCities(value).filter((city) => city !== value);

  function change(city: string) {
    // A position that arrives later must not replace what was typed.
    requests.retire();
    // Busy must be cleared here, because a retired lookup no longer touches the state when it
    // ends.
    setState({ busy: false, error: '' });
    onValueChange(city);
  }

  async function locate() {
    const isWanted = requests.begin();
    setState({ busy: true, error: '' });
    try {
      const city = await locateCity();
      // Going through change clears the busy mark and the error along with passing the city on.
      if (isWanted()) change(city);
    } catch (failure) {
      // A failure that comes after the user has typed is dropped, so no error appears beside a
      // city entered by hand.
      if (isWanted()) setState({ busy: false, error: (failure as Error).message });
    }
  }

  // The first suggestion is marked only when the typed text reaches up to its comma: "Milano"
  // would mark "Milano, Italia", "Mila" would not.
  return (
    <FieldFrame
      id={id}
      label="Città"
      hint="Dove ti trovi? Utile per lavori vicino a te."
      error={error}
    >
      <div className="flex gap-2">
        <SearchField
          id={id}
          label="Città"
          placeholder="Milano, Italia"
          className="grow"
          autoComplete="address-level2"
          enterKeyHint="done"
          maxLength={160}
          aria-describedby={`${id}-text`}
          aria-invalid={error !== '' || undefined}
          value={value}
          // By itself such a field empties at Escape, which closes the suggestions.
          onKeyDown={(event) => event.key === 'Escape' && event.preventDefault()}
          onValueChange={change}
          marksFirst={plain(cities[0] ?? '').startsWith(`${plain(value)},`)}
          results={
            cities.length > 0
              ? cities.map((city) => ({ key: city, content: city, onPick: () => change(city) }))
              : undefined
          }
        />
        {canLocateCity && (
          <IconButton
            icon={LocateIcon}
            label="Usa posizione attuale"
            variant="soft"
            busy={busy}
            onClick={() => void locate()}
          />
        )}
      </div>
    </FieldFrame>
  );
}
