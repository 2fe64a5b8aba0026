/*
 * Shows one saved search as a list row that applies it when pressed, with buttons to edit or
 * archive it for those who may manage searches. The stored filters are checked first, and that
 * result decides what the row offers: unusable filters can be neither applied nor edited, but the
 * search can still be archived. Edit and archive only open a draft in the shared `searches`
 * object.
 */
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { ArchiveIcon, EditIcon, NotificationsIcon, SearchIcon } from '#ui/icons.ts';
import { findWorkPath } from '../discovery/workPaths.records.ts';
import { type SavedFilters, type SavedSearch, usableFilters } from './savedSearch.records.ts';
import type { SavedSearches } from './useSavedSearches.ts';

/**
 * A known path gives its own label. Otherwise the scope decides, and as stored filters are not
 * checked in detail, a scope that is neither `flash` nor `career` gets a label too.
 */
function pathLabel({ work_path, opportunity_scope }: SavedSearch['filters']): string {
  const ofScope = opportunity_scope === 'career' ? 'Carriera' : 'Percorso non compatibile';
  return (
    findWorkPath(work_path)?.label ?? (opportunity_scope === 'flash' ? 'Lavori Flash' : ofScope)
  );
}

interface SavedSearchRowProps {
  search: SavedSearch;
  searches: SavedSearches;
  onApply(filters: SavedFilters): void;
}

export function SavedSearchRow({ search, searches, onApply }: SavedSearchRowProps) {
  const filters = usableFilters(search.filters, search.search_type);
  // There is one draft at a time, so an open one blocks edit and archive in all rows. Applying
  // changes nothing stored and waits only for a busy command.
  const isTaken = searches.isLocked || searches.draft !== null;
  const Sign = search.notify_in_app ? NotificationsIcon : SearchIcon;
  // The path comes from the raw filters, so an unusable search still shows one. Empty parts drop
  // out: a flash search without keyword but with location Roma reads "Lavori Flash · Roma".
  const details = [pathLabel(search.filters), filters?.keyword, filters?.location];
  return (
    <li className="flex items-center pr-1.5">
      <Pressable
        aria-label={`Applica ricerca ${search.name}`}
        disabled={searches.isBusy || !filters}
        className="ql-row flex min-h-14 min-w-0 grow items-center gap-3 py-2.5 pl-4 text-left"
        onClick={() => filters && onApply(filters)}
      >
        <Sign className="shrink-0 text-accent" />
        <span className="min-w-0">
          <span className="block truncate font-semibold">{search.name}</span>
          <span className="block truncate text-xs text-muted">
            {details.filter(Boolean).join(' · ')}
          </span>
          {!filters && (
            <span className="block text-xs">
              Questa ricerca contiene criteri non supportati. Puoi conservarla o archiviarla.
            </span>
          )}
        </span>
      </Pressable>
      {searches.canManage && (
        <>
          <IconButton
            icon={EditIcon}
            label={`Modifica ricerca ${search.name}`}
            disabled={isTaken || !filters}
            onClick={() => searches.edit(search)}
          />
          <IconButton
            icon={ArchiveIcon}
            label={`Archivia ricerca ${search.name}`}
            disabled={isTaken}
            onClick={() => searches.archive(search)}
          />
        </>
      )}
    </li>
  );
}
