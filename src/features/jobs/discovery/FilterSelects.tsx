/*
 * Offers the two drop-downs of a job search, one for the category and one for career access. Both
 * are controlled: the caller holds the value and hears of a change through `onChange`, which
 * receives the value and not the event.
 */
import type { ComponentProps } from 'react';
import { jobCategories } from '#features/job-publication/rules/sectors.records.ts';
import { Select } from '#ui/forms/Select.tsx';
import { careerAccess, type DiscoveryFilters } from './discovery.records.ts';

type Choice<T> = Pick<ComponentProps<'select'>, 'disabled'> & {
  value: T;
  onChange(value: T): void;
};

/**
 * An id that is not in the table is shown as it is, so an option is never blank for it.
 */
export const categoryLabel = (id: string) =>
  jobCategories.find((one) => one.id === id)?.label ?? id;

export function CategorySelect({ value, onChange, ...props }: Choice<string>) {
  // A saved search may name a category that the table no longer has.
  const ids = new Set(['all', ...jobCategories.map(({ id }) => id), value || 'all']);
  // The set drops repeats: a known category or `all` adds nothing, while an unknown one is
  // appended and stays selectable. An empty value counts as `all`.
  return (
    <Select
      {...props}
      label="Categoria"
      value={value || 'all'}
      onChange={({ target }) => onChange(target.value)}
    >
      {[...ids].map((id) => (
        <option key={id} value={id}>
          {id === 'all' ? 'Tutte le categorie' : categoryLabel(id)}
        </option>
      ))}
    </Select>
  );
}

type AccessProps = Choice<DiscoveryFilters['career_access']> & { juniorLabel: string };

/**
 * `value` and `disabled` reach the select through `props`. The check in `onChange` narrows the
 * plain string of the DOM to the allowed values before it is passed on.
 */
export function CareerAccessSelect({ onChange, juniorLabel, ...props }: AccessProps) {
  return (
    <Select
      {...props}
      label="Accesso al percorso"
      onChange={({ target: { value } }) => careerAccess(value) && onChange(value)}
    >
      <option value="all">Tutte le opportunità</option>
      <option value="junior">{juniorLabel}</option>
      <option value="career_switcher">Cambio di settore</option>
      <option value="accessible">Junior o cambio di settore</option>
    </Select>
  );
}
