import { plain } from '#core/data/plain.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { DeleteIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { RequirementImportanceToggle } from './RequirementImportanceToggle.tsx';
import {
  appendRequirement,
  maxSpecificRequirements,
  type SpecificRequirement,
} from './requirements.records.ts';

interface CertificationRequirementsProps {
  /** All requirements, not only the certificates. */
  list: SpecificRequirement[];
  onChange(list: SpecificRequirement[]): void;
  suggestions: readonly string[];
  /** The element that says what is wrong, while something is. */
  errorId?: string;
}

export function CertificationRequirements({
  list,
  onChange,
  suggestions,
  errorId,
}: CertificationRequirementsProps) {
  const certifications = list.filter(({ kind }) => kind === 'certification');
  const named = new Set(certifications.map(({ name }) => plain(name)));
  const offered = suggestions.filter((name) => !named.has(plain(name)));
  const atLimit = list.length >= maxSpecificRequirements;
  const add = (name: string) =>
    onChange(appendRequirement(list, { kind: 'certification', name, importance: 'preferred' }));
  const change = (item: SpecificRequirement, to: Partial<SpecificRequirement>) =>
    onChange(list.map((other) => (other === item ? { ...item, ...to } : other)));

  return (
    <div className="flex flex-col gap-3">
      <h3 className="font-semibold">Certificazioni e abilitazioni</h3>
      {certifications.map((item, index) => (
        <div key={index} className="flex flex-col gap-2">
          <div className="flex items-center gap-1">
            <Field
              hideLabel
              label={`Certificazione ${index + 1}`}
              placeholder="Es. HACCP o CQC"
              maxLength={120}
              aria-invalid={errorId ? true : undefined}
              aria-describedby={errorId}
              className="grow"
              value={item.name}
              onChange={({ target }) => change(item, { name: target.value })}
            />
            <IconButton
              icon={DeleteIcon}
              tone="red"
              label={`Rimuovi certificazione ${index + 1}`}
              onClick={() => onChange(list.filter((other) => other !== item))}
            />
          </div>
          <RequirementImportanceToggle
            label={`Importanza certificazione ${index + 1}`}
            value={item.importance}
            onChange={(importance) => change(item, { importance })}
          />
        </div>
      ))}
      <Button size="sm" className="self-start" disabled={atLimit} onClick={() => add('')}>
        + Aggiungi certificazione
      </Button>
      {offered.length > 0 && (
        <div className="flex flex-wrap gap-2">
          <p className="w-full text-xs text-muted">Citati nel testo · aggiungi se pertinenti</p>
          {offered.map((name) => (
            <Chip key={name} disabled={atLimit} onClick={() => add(name)}>{`+ ${name}`}</Chip>
          ))}
        </div>
      )}
    </div>
  );
}
