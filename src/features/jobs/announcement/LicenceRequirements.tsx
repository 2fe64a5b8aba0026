import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { CheckIcon, CloseIcon, ExpandIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { RequirementImportanceToggle } from './RequirementImportanceToggle.tsx';
import {
  drivingLicenceCategories,
  maxSpecificRequirements,
  type SpecificRequirement,
  toggleLicenceRequirement,
} from './requirements.records.ts';

interface LicenceRequirementsProps {
  /** All requirements, not only the licences. */
  list: SpecificRequirement[];
  onChange(list: SpecificRequirement[]): void;
}

export function LicenceRequirements({ list, onChange }: LicenceRequirementsProps) {
  const [open, setOpen] = useState(false);
  const opener = useRef<HTMLButtonElement>(null);
  const gridId = useId();
  const licences = list.filter(({ kind }) => kind === 'license');
  const mixed = new Set(licences.map(({ importance }) => importance)).size > 1;

  function closeOnEscape(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    setOpen(false);
    opener.current?.focus();
  }

  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center justify-between gap-3">
        <p className="font-semibold">Patenti</p>
        <Button
          ref={opener}
          size="sm"
          aria-expanded={open}
          aria-controls={gridId}
          onClick={() => setOpen(!open)}
        >
          {licences.length > 0 ? 'Modifica selezione' : 'Seleziona le patenti'}
          <ExpandIcon className={cx('size-4 transition-transform', open && 'rotate-180')} />
        </Button>
      </div>
      <div id={gridId} hidden={!open}>
        <fieldset
          aria-label="Categorie di patente"
          className="grid grid-cols-4 gap-2 sm:grid-cols-5"
        >
          {drivingLicenceCategories.map((category) => {
            const selected = licences.some(({ name }) => name === category);
            return (
              <Chip
                key={category}
                role="checkbox"
                aria-label={`Patente ${category}`}
                aria-checked={selected}
                aria-pressed={undefined}
                selected={selected}
                icon={selected ? CheckIcon : undefined}
                disabled={!selected && list.length >= maxSpecificRequirements}
                className="justify-center px-0!"
                onKeyDown={closeOnEscape}
                onClick={() => onChange(toggleLicenceRequirement(list, category))}
              >
                {category}
              </Chip>
            );
          })}
        </fieldset>
        <p className="mt-2 text-xs text-muted">Puoi selezionare più categorie.</p>
      </div>
      {licences.length > 0 && (
        <>
          <div className="flex flex-wrap gap-2">
            {licences.map(({ name, importance }) => (
              <Button
                key={name}
                size="sm"
                variant="outline"
                aria-label={`Rimuovi patente ${name}`}
                onClick={() =>
                  onChange(list.filter((item) => item.kind !== 'license' || item.name !== name))
                }
              >
                {name}
                {mixed && ` · ${importance === 'required' ? 'Richiesta' : 'Preferibile'}`}
                <CloseIcon className="size-4" />
              </Button>
            ))}
          </div>
          <RequirementImportanceToggle
            plural
            label="Importanza delle patenti selezionate"
            value={mixed ? null : licences[0]?.importance}
            onChange={(importance) =>
              onChange(
                list.map((item) => (item.kind === 'license' ? { ...item, importance } : item)),
              )
            }
          />
          {mixed && (
            <p className="text-xs text-muted">
              Importanze diverse conservate dalla bozza. Scegli qui per uniformarle.
            </p>
          )}
        </>
      )}
    </div>
  );
}
