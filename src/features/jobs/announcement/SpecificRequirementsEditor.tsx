import { type Ref, useEffect, useId, useMemo, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { Switch } from '#ui/forms/Switch.tsx';
import { ExpandIcon } from '#ui/icons.ts';
import { CertificationRequirements } from './CertificationRequirements.tsx';
import { LicenceRequirements } from './LicenceRequirements.tsx';
import { RequirementImportanceToggle } from './RequirementImportanceToggle.tsx';
import {
  compactRequirementDrafts,
  dedupeRequirements,
  maxSpecificRequirements,
  ownVehicleName,
  type SpecificRequirement,
  toggleOwnVehicleRequirement,
} from './requirements.records.ts';

interface SpecificRequirementsEditorProps {
  /** A restored draft can hold anything. */
  value?: unknown;
  onChange(list: SpecificRequirement[]): void;
  /** For a form that checks a field once it is left. The publication checks with each step. */
  onBlur?(): void;
  /** For a form that moves the focus by references. The publication finds its fields by their names. */
  inputRef?: Ref<HTMLButtonElement>;
  error?: string | null;
  /** Certificates that the announcement's text names. */
  suggestions?: readonly string[];
}

const none: never[] = [];

export function SpecificRequirementsEditor({
  value = none,
  onChange,
  onBlur,
  inputRef,
  error,
  suggestions = none,
}: SpecificRequirementsEditorProps) {
  const list = useMemo(() => compactRequirementDrafts(value), [value]);
  const [expanded, setExpanded] = useState(list.length > 0 || Boolean(error));
  const [seenError, setSeenError] = useState(error);
  if (error !== seenError) {
    setSeenError(error);
    if (error) setExpanded(true);
  }

  // The form must hold what is shown, or it would refuse duplicates that nobody can see.
  useEffect(() => {
    if (JSON.stringify(list) !== JSON.stringify(value)) onChange(list);
  }, [list, value, onChange]);

  const id = useId();
  const errorId = error ? `${id}-error` : undefined;
  const invalid = error ? { 'aria-invalid': true, 'aria-describedby': errorId } : {};
  const vehicle = list.find(({ kind }) => kind === 'vehicle');
  const count = dedupeRequirements(list).length;
  const atLimit = list.length >= maxSpecificRequirements;

  return (
    <div
      data-publication-field="specific_requirements"
      className="flex flex-col gap-1.5"
      onBlur={onBlur}
    >
      <section
        className={cx(
          'rounded-md border bg-surface px-3 pb-3',
          error ? 'border-danger' : 'border-line',
        )}
      >
        <button
          ref={inputRef}
          type="button"
          name="specific_requirements"
          aria-expanded={expanded}
          aria-controls={id}
          {...invalid}
          className="flex min-h-11 w-full items-center justify-between gap-3 text-left font-semibold"
          onClick={() => setExpanded(!expanded)}
        >
          Requisiti specifici{count > 0 && ` (${count})`}
          <ExpandIcon className={cx('text-muted transition-transform', expanded && 'rotate-180')} />
        </button>
        <p className="-mt-1.5 text-xs text-muted">
          Facoltativo · Indica solo ciò che serve per il lavoro.
        </p>
        <div id={id} hidden={!expanded} className="mt-4 flex flex-col gap-4">
          <LicenceRequirements list={list} onChange={onChange} />
          <div className="border-y border-line">
            <Switch
              label={ownVehicleName}
              checked={Boolean(vehicle)}
              disabled={atLimit && !vehicle}
              onCheckedChange={(on) => onChange(toggleOwnVehicleRequirement(list, on))}
            />
            {vehicle && (
              <div className="pb-4">
                <RequirementImportanceToggle
                  label="Importanza del mezzo proprio"
                  value={vehicle.importance}
                  onChange={(importance) =>
                    onChange(
                      list.map((item) => (item === vehicle ? { ...item, importance } : item)),
                    )
                  }
                />
              </div>
            )}
          </div>
          <CertificationRequirements {...{ list, onChange, suggestions, errorId }} />
          {atLimit && (
            <p role="status" className="text-xs text-amber-ink">
              Limite di 12 requisiti raggiunto. Rimuovine uno per aggiungerne un altro.
            </p>
          )}
          <p className="text-xs text-muted">
            Patenti e mezzo proprio sono distinti. Non inserire numeri di documenti o dati
            personali.
          </p>
        </div>
      </section>
      {error && (
        <p id={errorId} role="alert" className="text-xs text-danger">
          {error}
        </p>
      )}
    </div>
  );
}
