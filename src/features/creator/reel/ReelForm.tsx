/*
 * Edits the category, title and price of a Reel without holding any of them. Values come in
 * through fields, and each control reports just the key it changed through onChange, so the owner
 * has to merge that part and pass the result back before the control shows it. One fieldset around
 * the controls lets disabled lock them together.
 */
import { jobCategoryOptions } from '#features/job-publication/rules/categories.records.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { longestReelTitle, type ReelFields } from './reelForm.records.ts';

interface ReelFormProps {
  fields: ReelFields;
  disabled: boolean;
  /**
   * Receives one changed key at a time, such as { title: 'Ciao' }. Replacing the fields with it
   * instead of merging would lose the others.
   */
  onChange(changed: Partial<ReelFields>): void;
}

/**
 * `as const` keeps the values as the literals 'hourly' and 'total', so that a chosen item fits
 * priceType without a cast.
 */
const priceTypes = [
  { value: 'hourly', label: 'H' },
  { value: 'total', label: 'TOT' },
] as const;

export function ReelForm({ fields, disabled, onChange }: ReelFormProps) {
  // priceText stays text while it is edited; reelPrice turns it into a number later. priceType
  // also picks the example in the empty price field: 700 for a total, 25 for an hour.
  const { title, category, priceText, priceType } = fields;
  return (
    <Card>
      <fieldset disabled={disabled} className="flex min-w-0 flex-col gap-3">
        <Select
          label="Categoria"
          aria-label="Categoria Reel"
          value={category}
          onChange={({ target }) => onChange({ category: target.value })}
        >
          {jobCategoryOptions.map(({ id, label }) => (
            <option key={id} value={id}>
              {label}
            </option>
          ))}
        </Select>
        <div className="relative">
          <Field
            label="Titolo Reel"
            placeholder="Inserisci un titolo accattivante..."
            maxLength={longestReelTitle}
            autoComplete="off"
            value={title}
            onChange={({ target }) => onChange({ title: target.value })}
          />
          <span className="absolute top-0.5 right-0 text-xs text-muted tabular-nums">
            {title.length} / {longestReelTitle}
          </span>
        </div>
        <div className="flex items-end gap-3">
          <AmountField
            label="Prezzo Reel"
            className="min-w-0 grow"
            placeholder={priceType === 'total' ? '700' : '25'}
            end="€"
            value={priceText}
            onChange={({ target }) => onChange({ priceText: target.value })}
          />
          <Segmented
            label="Prezzo orario o totale"
            className="w-32 shrink-0"
            items={priceTypes}
            value={priceType}
            onValueChange={(chosen) => onChange({ priceType: chosen })}
          />
        </div>
      </fieldset>
    </Card>
  );
}
