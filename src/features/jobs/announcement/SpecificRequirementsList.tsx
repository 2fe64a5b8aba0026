/*
 * Shows the licences, certificates and vehicle that a job asks for as a list, or nothing when the
 * stored value yields no item that can be shown.
 */
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { dedupeRequirements } from './requirements.records.ts';

export function SpecificRequirementsList({ value }: { value: unknown }) {
  // Each pair of kind and name is unique after this, which the `key` of the list items relies on.
  const items = dedupeRequirements(value);
  if (items.length === 0) return null;
  return (
    <section aria-label="Requisiti specifici" className="flex flex-col gap-2">
      <SectionHeading level={3}>Requisiti specifici</SectionHeading>
      <ul className="flex flex-col gap-1.5">
        {items.map(({ kind, name, importance }) => (
          <li key={`${kind}:${name}`} className="wrap-anywhere">
            {kind === 'license' ? `Patente ${name}` : name}{' '}
            <b className="font-semibold">
              · {importance === 'required' ? 'Obbligatorio' : 'Preferibile'}
            </b>
          </li>
        ))}
      </ul>
    </section>
  );
}
