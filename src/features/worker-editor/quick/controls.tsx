/*
 * Small controls shared by the editor sections, each tying a named form value to a shared UI part.
 * They read the current value from `form.values` and write through `form.change` with just the one
 * field touched, so none holds state. The type of `name` limits each control to fields it can
 * handle.
 */
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Switch } from '#ui/forms/Switch.tsx';
import type { KeptFormState } from '#ui/forms/useKeptForm.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type { FormValues } from './formValues.records.ts';

export interface SectionProps {
  form: KeptFormState<FormValues>;
}

/**
 * Picks the keys whose value type fits `T`. `NameOf<boolean | null>` takes both `available` and
 * the nullable `web_public`, but not the text `bio`.
 */
type NameOf<T> = { [K in keyof FormValues]: FormValues[K] extends T ? K : never }[keyof FormValues];

export function Intro({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <SectionHeading level={3} text={children}>
      {title}
    </SectionHeading>
  );
}

interface SettingSwitchProps extends SectionProps {
  name: NameOf<boolean | null>;
  label: string;
  hint: string;
}

/** Off and disabled while the backend has not told the setting. */
export function SettingSwitch({ form, name, ...texts }: SettingSwitchProps) {
  // Null means unknown. The disabled switch cannot turn it into false, so the value stays null and
  // `visibilityFlagChanges` leaves it out of the patch.
  const value = form.values[name];
  return (
    <Switch
      {...texts}
      checked={value === true}
      disabled={value === null}
      onCheckedChange={(on) => form.change({ [name]: on })}
    />
  );
}

/** An amount with its unit. */
export function SuffixInput({
  unit,
  ...field
}: ComponentProps<typeof AmountField> & { unit: string }) {
  // `end` follows the spread so that the unit wins over an `end` from the caller. Clicks pass
  // through the unit to what lies beneath.
  return (
    <AmountField
      {...field}
      end={<span className="pointer-events-none px-3 text-xs text-muted">{unit}</span>}
    />
  );
}

interface ChipGroupProps extends SectionProps {
  name: NameOf<readonly string[]>;
  label: string;
  options: Readonly<Record<string, string>>;
  columns?: boolean;
}

export function ChipGroup({ form, name, label, options, columns }: ChipGroupProps) {
  const chosen = form.values[name];
  // Builds a new array and leaves the form's own untouched. From [a, b], toggling a gives [b], and
  // toggling it again gives [b, a]: the order is that of the clicks, not of `options`.
  const toggled = (key: string) =>
    chosen.includes(key) ? chosen.filter((other) => other !== key) : [...chosen, key];
  return (
    <fieldset className="min-w-0">
      <legend className="mb-2 text-sm font-semibold">{label}</legend>
      <div className={cx('gap-2', columns ? 'grid grid-cols-3' : 'flex flex-wrap')}>
        {Object.entries(options).map(([key, text]) => (
          <Chip
            key={key}
            className="justify-center"
            selected={chosen.includes(key)}
            onClick={() => form.change({ [name]: toggled(key) })}
          >
            {text}
          </Chip>
        ))}
      </div>
    </fieldset>
  );
}

export function Options({ of }: { of: Readonly<Record<string, string>> }) {
  return Object.entries(of).map(([value, label]) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));
}
