import { Segmented } from '#ui/choices/Segmented.tsx';
import type { SpecificRequirement } from './requirements.records.ts';

type Importance = SpecificRequirement['importance'];

interface RequirementImportanceToggleProps {
  /** None where the requirements differ. */
  value: Importance | null | undefined;
  onChange(importance: Importance): void;
  label: string;
  plural?: boolean;
}

export function RequirementImportanceToggle({
  value,
  onChange,
  label,
  plural,
}: RequirementImportanceToggleProps) {
  return (
    <Segmented<Importance | ''>
      label={label}
      value={value ?? ''}
      onValueChange={(chosen) => chosen && onChange(chosen)}
      items={[
        { value: 'preferred', label: plural ? 'Preferibili' : 'Preferibile' },
        { value: 'required', label: plural ? 'Richieste' : 'Richiesto' },
      ]}
    />
  );
}
