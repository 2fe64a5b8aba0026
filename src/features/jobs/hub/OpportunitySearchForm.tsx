/*
 * Holds a draft of the search filters and hands it to onSearch only on submit or reset. Fields,
 * selects and path buttons merge their part into that draft through change, so typing or picking
 * does not search by itself. The filter panel lies inside the same form, and its button submits
 * the same draft as the main one.
 */
import { type FormEvent, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { FilterIcon, PlaceIcon, SearchIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import type { DiscoveryFilters } from '../discovery/discovery.records.ts';
import { CareerAccessSelect, categoryLabel, CategorySelect } from '../discovery/FilterSelects.tsx';
import { findWorkPath, type WorkPath } from '../discovery/workPaths.records.ts';
import { WorkPathButtons } from './WorkPathButtons.tsx';

/**
 * Names neither path nor scope, so laying it over a draft clears words, place and filters but
 * keeps the chosen path.
 */
const unfiltered = { category: 'all', search: '', location: '', career_access: 'all' } as const;

interface OpportunitySearchFormProps {
  /** Where the form begins; another `key` begins it afresh. */
  value: Partial<DiscoveryFilters> & Pick<DiscoveryFilters, 'opportunity_scope'>;
  /**
   * Receives the whole draft, path included, and not just what has changed.
   */
  onSearch(value: DiscoveryFilters): void;
}

export function OpportunitySearchForm({ value, onSearch }: OpportunitySearchFormProps) {
  // The defaults go first so that value wins: { location: 'Roma' } starts with that place and
  // empty words. A field that is present but undefined also replaces its default.
  const [search, setSearch] = useState<DiscoveryFilters>({ ...unfiltered, ...value });
  // Closing the panel only hides it. Its filters stay in the draft and are sent with the next
  // search, and a chosen category still shows as a chip.
  const [showsFilters, setShowsFilters] = useState(false);
  // Builds on the draft of the current render, so a second call in the same handler would undo the
  // first. Changes that belong together go into one call, as in choosePath.
  const change = (part: Partial<DiscoveryFilters>) => setSearch({ ...search, ...part });
  // The access filter is shown only for the career scope, so it goes back to 'all' here; otherwise
  // an old choice would be sent unseen with a flash search. The id comes from the list of paths,
  // so the lookup finds it.
  const choosePath = (id: WorkPath['id']) =>
    change({ work_path: id, opportunity_scope: findWorkPath(id)!.scope, career_access: 'all' });

  function submit(event: FormEvent): void {
    // The browser's own submit would load a page and lose the draft.
    event.preventDefault();
    onSearch(search);
  }

  function reset(): void {
    change(unfiltered);
    // The new draft is not in search yet, since state changes with the next render, so the same
    // merge is made again for the caller.
    onSearch({ ...search, ...unfiltered });
  }

  // A draft may have a scope but no path. Flash has a single path, which can then be marked;
  // career has three, so none is.
  return (
    <form aria-label="Cerca opportunità" onSubmit={submit} className="flex flex-col gap-3">
      <WorkPathButtons
        value={search.work_path ?? (search.opportunity_scope === 'flash' ? 'flash' : undefined)}
        onChange={choosePath}
      />
      <Field
        label="Cosa cerchi?"
        icon={SearchIcon}
        placeholder="Es. lavoro junior marketing"
        maxLength={200}
        enterKeyHint="search"
        value={search.search}
        onChange={(event) => change({ search: event.target.value })}
      />
      <div className="flex flex-wrap items-end gap-2">
        <Field
          label="Località"
          icon={PlaceIcon}
          placeholder="Dove"
          maxLength={160}
          enterKeyHint="search"
          className="grow basis-28"
          value={search.location}
          onChange={(event) => change({ location: event.target.value })}
        />
        <Button type="submit" variant="filled">
          Cerca annunci
        </Button>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Button
          size="sm"
          variant="outline"
          icon={FilterIcon}
          aria-expanded={showsFilters}
          onClick={() => setShowsFilters(!showsFilters)}
        >
          Filtri
        </Button>
        {search.category && search.category !== 'all' && (
          <Chip
            tone="sky"
            removeLabel={`Rimuovi ${categoryLabel(search.category)}`}
            onRemove={() => change({ category: 'all' })}
          >
            {categoryLabel(search.category)}
          </Chip>
        )}
        <Button size="sm" variant="plain" className="ml-auto" onClick={reset}>
          Reset
        </Button>
      </div>
      {showsFilters && (
        <div className="grid gap-3 rounded-lg border border-line bg-surface p-4 sm:grid-cols-2">
          <CategorySelect value={search.category} onChange={(category) => change({ category })} />
          {search.opportunity_scope === 'career' && (
            <CareerAccessSelect
              juniorLabel="Aperte a junior"
              value={search.career_access}
              onChange={(career_access) => change({ career_access })}
            />
          )}
          <Button type="submit" className="col-span-full">
            Applica filtri
          </Button>
        </div>
      )}
    </form>
  );
}
