/*
 * Search field and fold-out filters for the owner's announcements. Every value shown comes from
 * `owned.filters` and every edit goes straight back through setFilter, with no submit step. Local
 * state covers just whether the panel is open, so folding it away leaves the filters in force.
 */
import { useState } from 'react';
import { jobCategories } from '#features/job-publication/rules/sectors.records.ts';
import type { OwnedJobsFilters } from '#features/jobs/adapter/ownedJobs.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { FilterIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { ownedJobStatusFilters } from './ownedJobLabels.records.ts';
import { activeFilterCount } from './ownedState.records.ts';
import type { OwnedJobs } from './useOwnedJobs.ts';

/**
 * 'all' goes first as the chip that lifts the status filter; the rest follow the order of the
 * shared status table. `as const` keeps 'all' a literal, so the union of statuses can be passed to
 * setFilter without a cast.
 */
const statuses = [{ status: 'all', label: 'Tutti' }, ...ownedJobStatusFilters] as const;

/**
 * The inputs are controlled: if setFilter does not change `owned.filters`, the old value stays on
 * screen.
 */
export function OwnedJobsFilterBar({
  owned: { filters, setFilter, resetFilters },
}: {
  owned: OwnedJobs;
}) {
  const [isOpen, setIsOpen] = useState(false);
  // Drives three things: the filled look of the filter button, its badge, and whether the reset
  // button is offered. With the panel closed and two filters counted, the button stays filled, so
  // the narrowing remains noticeable.
  const count = activeFilterCount(filters);
  return (
    <div role="search" aria-label="Cerca e filtra annunci" className="flex flex-col gap-3">
      <div className="flex gap-2">
        <SearchField
          className="grow"
          label="Cerca per titolo, luogo o descrizione"
          placeholder="Cerca nei tuoi annunci"
          maxLength={200}
          value={filters.search}
          onValueChange={(search) => setFilter('search', search)}
        />
        <IconButton
          icon={FilterIcon}
          label="Altri filtri"
          variant={isOpen || count > 0 ? 'filled' : 'soft'}
          aria-expanded={isOpen}
          badge={
            <CountBadge
              count={count}
              className="translate-x-1.5 -translate-y-1.5 ring-2 ring-page"
            />
          }
          onClick={() => setIsOpen(!isOpen)}
        />
      </div>
      {isOpen && (
        <Card className="flex flex-col gap-4">
          <div className="flex flex-wrap gap-2">
            {statuses.map(({ status, label }) => (
              <Chip
                key={status}
                selected={status === filters.status}
                onClick={() => setFilter('status', status)}
              >
                {label}
              </Chip>
            ))}
          </div>
          <div className="grid grid-cols-2 gap-3">
            <Select
              label="Percorso"
              value={filters.scope}
              onChange={({ target }) =>
                setFilter('scope', target.value as OwnedJobsFilters['scope'])
              }
            >
              <option value="all">Tutti</option>
              <option value="flash">Flash</option>
              <option value="career">Carriera</option>
            </Select>
            <Select
              label="Categoria"
              value={filters.category}
              onChange={({ target }) => setFilter('category', target.value)}
            >
              <option value="all">Tutte</option>
              {jobCategories.map(({ id, fullLabel }) => (
                <option key={id} value={id}>
                  {fullLabel}
                </option>
              ))}
            </Select>
          </div>
          {count > 0 && (
            <Button size="sm" className="self-start" onClick={resetFilters}>
              Azzera filtri
            </Button>
          )}
        </Card>
      )}
    </div>
  );
}
