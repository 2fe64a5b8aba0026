import { type FormEvent, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { PlaceIcon, SearchIcon } from '#ui/icons.ts';
import { findWorkPath, type WorkPath } from '../discovery/workPaths.records.ts';
import { WorkPathButtons } from './WorkPathButtons.tsx';

interface OpportunitySearch {
  work_path?: WorkPath['id'];
  opportunity_scope: WorkPath['scope'];
  search: string;
  location: string;
}

interface OpportunitySearchFormProps {
  /** Where the form begins; another `key` begins it afresh. */
  value: OpportunitySearch;
  onSearch(value: OpportunitySearch): void;
  disabled?: boolean;
}

export function OpportunitySearchForm({ value, onSearch, disabled }: OpportunitySearchFormProps) {
  const [search, setSearch] = useState(value);
  const change = (part: Partial<OpportunitySearch>) => setSearch({ ...search, ...part });

  function submit(event: FormEvent): void {
    event.preventDefault();
    if (!disabled) onSearch(search);
  }

  return (
    <form aria-label="Cerca opportunità" onSubmit={submit}>
      <fieldset disabled={disabled} className="flex flex-col gap-3">
        <WorkPathButtons
          value={search.work_path}
          onChange={(id) => change({ work_path: id, opportunity_scope: findWorkPath(id)!.scope })}
        />
        <Field
          label="Cosa cerchi?"
          icon={SearchIcon}
          placeholder="Es. lavoro junior marketing"
          maxLength={200}
          value={search.search}
          onChange={(event) => change({ search: event.target.value })}
        />
        <div className="flex items-end gap-2">
          <Field
            label="Località"
            icon={PlaceIcon}
            placeholder="Dove"
            maxLength={160}
            className="grow"
            value={search.location}
            onChange={(event) => change({ location: event.target.value })}
          />
          <Button type="submit" variant="filled">
            Cerca annunci
          </Button>
        </div>
      </fieldset>
    </form>
  );
}
