/*
 * Renders the form in which a search is named, changed and saved. The editor keeps no field values
 * of its own: an edit goes to the shared `searches` object as a typed part and comes back laid
 * over `initial`, and the two together are what the fields show. Which filter fields appear
 * depends on the search type, and they report just the parts they change. On submit the name and
 * filters are trimmed and checked here, and only content that passes goes on to `searches.submit`.
 */
import { type FormEvent, type ReactNode, useState } from 'react';
import { trimmedTexts } from '#core/data/textLength.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useInSight } from '#ui/states/useInSight.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { CareerAccessSelect, CategorySelect } from '../discovery/FilterSelects.tsx';
import { findWorkPath, workPaths } from '../discovery/workPaths.records.ts';
import {
  type SavedFilters,
  type SavedSearchContent,
  type SearchType,
  usableFilters,
} from './savedSearch.records.ts';
import type { SavedSearches, TypedSearch } from './useSavedSearches.ts';

interface SavedSearchDraftEditorProps {
  /**
   * Holds the draft, the typed parts and the state of the last command, so the typed text does not
   * depend on this component staying mounted.
   */
  searches: SavedSearches;
  /** What the untouched fields show. */
  initial: SavedSearchContent;
  searchType: SearchType;
  /** What became of the last command. */
  children: ReactNode;
}

export function SavedSearchDraftEditor(props: SavedSearchDraftEditorProps) {
  const { searches, searchType } = props;
  const { draft, status, isBusy, isLocked, typed } = searches;
  // Filters are merged on their own because `typed.filters` may hold just one of them. With a
  // saved keyword and only a location typed, spreading `typed` alone would lose the keyword.
  const filters = { ...props.initial.filters, ...typed.filters };
  // `filters` has to come last, or the partial set inside `typed` would replace the merged one.
  const content = { ...props.initial, ...typed, filters };
  // Concerns the local check alone; a refusal of a command that was sent is shown through
  // `children`.
  const [isFaulty, setFaulty] = useState(false);
  const heading = useInSight<HTMLDivElement>();

  // `searches.type` merges at the top level only, so whoever changes filters must pass along those
  // typed before.
  function change(part: TypedSearch): void {
    searches.type(part);
    setFaulty(false);
  }
  const filterFields = {
    filters,
    // The new `filters` object replaces the earlier typed one, hence the spread: after typing a
    // keyword and then a location, both must be in it.
    onChange: (part: Partial<SavedFilters>) => change({ filters: { ...typed.filters, ...part } }),
  };

  function submit(event: FormEvent): void {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const name = content.name.trim();
    const usable = usableFilters(trimmedTexts(filters), searchType);
    // The whole merged content is sent, not just the typed parts, with the trimmed name and
    // checked filters laid over it. A name of blanks trims to an empty text and ends in the error.
    if (name && usable) searches.submit({ ...content, name, filters: usable });
    else setFaulty(true);
  }

  return (
    <Card as="section" aria-label="Bozza ricerca">
      <form className="flex flex-col gap-4" onSubmit={submit}>
        <div ref={heading} className="scroll-mb-64">
          <SectionHeading level={3}>
            {draft?.search_id ? 'Modifica ricerca' : 'Salva ricerca corrente'}
          </SectionHeading>
        </div>
        {draft?.focusOmitted && (
          <Note>Salva soltanto i filtri; il confronto selezionato non viene salvato.</Note>
        )}
        <fieldset disabled={isBusy} className="grid min-w-0 gap-4 sm:grid-cols-2">
          <Field
            label="Nome ricerca"
            maxLength={120}
            value={content.name}
            onChange={({ target }) => change({ name: target.value })}
          />
          {searchType === 'jobs' ? (
            <JobFilterFields {...filterFields} />
          ) : (
            <WorkerFilterFields {...filterFields} />
          )}
          {searches.alertsSupported && <AlertChoices content={content} onChange={change} />}
        </fieldset>
        {isFaulty && <ErrorBox>Verifica nome e filtri della ricerca.</ErrorBox>}
        {props.children}
        {status === 'pending' && <output className="sr-only">Salvataggio in corso…</output>}
        <div className="flex flex-wrap justify-end gap-2">
          <Button disabled={isBusy} onClick={searches.close}>
            Chiudi bozza
          </Button>
          <Button
            type="submit"
            variant="filled"
            busy={status === 'pending'}
            disabled={status !== 'pending' && (isLocked || status === 'conflict')}
          >
            Salva ricerca
          </Button>
        </div>
      </form>
    </Card>
  );
}

interface FilterFieldsProps {
  filters: SavedFilters;
  /**
   * Takes only the changed filters; the editor adds the others.
   */
  onChange(part: Partial<SavedFilters>): void;
}

function JobFilterFields({ filters, onChange }: FilterFieldsProps) {
  // Read from the scope, not the path, since an older search can have a scope and no path. It
  // words the empty option and disables the access choice.
  const isFlash = filters.opportunity_scope === 'flash';
  function choosePath(id: string): void {
    const path = findWorkPath(id);
    // An id without a known path leaves the filters as they were.
    if (!path) return;
    // The access choice is disabled for flash, so a leftover value could not be corrected by hand.
    // Going from a career path with `junior` to a flash path therefore resets it to `all`.
    const career_access = path.scope === 'flash' ? 'all' : filters.career_access;
    // Path, scope and access change in one step, so that the draft never holds a path with the
    // scope of another.
    onChange({ work_path: path.id, opportunity_scope: path.scope, career_access });
  }
  return (
    <>
      <Select
        label="Percorso"
        value={filters.work_path ?? ''}
        onChange={({ target }) => choosePath(target.value)}
      >
        {!filters.work_path && (
          <option value="">
            {isFlash ? 'Flash — ricerca precedente' : 'Carriera — ricerca precedente'}
          </option>
        )}
        {workPaths.map(({ id, label }) => (
          <option key={id} value={id}>
            {label}
          </option>
        ))}
      </Select>
      <CategorySelect value={filters.category} onChange={(category) => onChange({ category })} />
      <Field
        label="Parole chiave"
        maxLength={200}
        value={filters.keyword}
        onChange={({ target }) => onChange({ keyword: target.value })}
      />
      <Field
        label="Località"
        maxLength={160}
        value={filters.location}
        onChange={({ target }) => onChange({ location: target.value })}
      />
      <CareerAccessSelect
        juniorLabel="Junior"
        disabled={isFlash}
        value={filters.career_access ?? 'all'}
        onChange={(career_access) => onChange({ career_access })}
      />
    </>
  );
}

/**
 * A worker search has no path, location or access level. Its select writes the scope directly, any
 * value but `flash` counting as `career`, and the category is free text here.
 */
function WorkerFilterFields({ filters, onChange }: FilterFieldsProps) {
  return (
    <>
      <Select
        label="Percorso"
        value={filters.opportunity_scope}
        onChange={({ target }) =>
          onChange({ opportunity_scope: target.value === 'flash' ? 'flash' : 'career' })
        }
      >
        <option value="flash">Lavori Flash</option>
        <option value="career">Carriera</option>
      </Select>
      <Field
        label="Categoria"
        maxLength={120}
        value={filters.category}
        onChange={({ target }) => onChange({ category: target.value })}
      />
      <Field
        label="Parole chiave"
        maxLength={120}
        value={filters.keyword}
        onChange={({ target }) => onChange({ keyword: target.value })}
      />
    </>
  );
}

interface AlertChoicesProps {
  content: SavedSearchContent;
  /**
   * Unlike the filters, the two channels lie at the top level of the content, so a part can go to
   * `change` as it is.
   */
  onChange(part: Partial<SavedSearchContent>): void;
}

function AlertChoices({ content, onChange }: AlertChoicesProps) {
  return (
    <fieldset className="col-span-full">
      <legend className="font-semibold">Avvisi sui nuovi annunci</legend>
      <Check
        label="Ricevi avvisi nell’app"
        checked={content.notify_in_app}
        onCheckedChange={(notify_in_app) => onChange({ notify_in_app })}
      />
      <Check
        label="Ricevi avvisi via email"
        checked={content.notify_email}
        onCheckedChange={(notify_email) => onChange({ notify_email })}
      />
      <p className="text-xs text-muted">
        Riepilogo fino a una volta ogni sei ore, solo per annunci pubblicati dopo l’attivazione.
        Puoi disattivare ciascun canale modificando la ricerca. Le email automatiche saranno
        attivate con il nuovo sito Quillorant.
      </p>
    </fieldset>
  );
}
