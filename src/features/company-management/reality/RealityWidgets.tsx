/*
 * Building blocks of the card's form: a titled section, a group of chips that switch codes on and
 * off, the line that says what is missing, and chips that add ready sentences. They hold no values
 * of their own; each click is handed to the caller, and the new value comes back as a prop.
 */
import { memo, type ReactNode, useId } from 'react';
import { AddIcon, CheckIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { realityOptions, toggleListValue } from './realityForm.records.ts';

export function EditorSectionCard({
  title,
  description,
  children,
}: {
  title: string;
  description?: string;
  children: ReactNode;
}) {
  return (
    <section aria-label={title} className="flex flex-col gap-4 border-t border-line pt-4">
      <SectionHeading level={3} text={description}>
        {title}
      </SectionHeading>
      {children}
    </section>
  );
}

/**
 * Leaves the fields whose value is a list of codes. The two excluded hold a record of ticks and a
 * single choice, which `toggleListValue` cannot handle.
 */
export type ToggledField = Exclude<
  keyof typeof realityOptions,
  'candidate_commitments' | 'overtime_policy'
>;

interface ToggleGroupProps {
  name: ToggledField;
  label: string;
  description: string;
  /** Why the card could not be published. */
  missing?: string | undefined;
  selected: readonly string[];
  onChange(patch: Partial<Record<ToggledField, string[]>>): void;
}

/** The form has fifty of these chips, and a keystroke elsewhere must not render them. */
export const OptionToggleGroup = memo(function OptionToggleGroup({
  name,
  label,
  description,
  missing,
  selected,
  onChange,
}: ToggleGroupProps) {
  // Ties the group to its own message for screen readers; `useId` keeps the several groups on one
  // page apart.
  const id = useId();
  return (
    <fieldset className="min-w-0" {...(missing && { 'data-missing': '', 'aria-describedby': id })}>
      <legend className="font-semibold">{label}</legend>
      <p className="text-xs text-muted">{description}</p>
      <div className="mt-2.5 flex flex-wrap gap-2">
        {Object.entries(realityOptions[name]).map(([code, text]) => (
          <Chip
            key={code}
            selected={selected.includes(code)}
            icon={selected.includes(code) ? CheckIcon : undefined}
            onClick={() => onChange({ [name]: toggleListValue(selected, code) })}
          >
            {text}
          </Chip>
        ))}
      </div>
      <MissingLine id={id}>{missing}</MissingLine>
    </fieldset>
  );
});

/**
 * Renders no paragraph without a message, so callers can pass an undefined reason straight in.
 */
export const MissingLine = (props: { id?: string; children: string | undefined }) =>
  props.children && (
    <p id={props.id} className="mt-2 text-xs text-danger">
      {props.children}
    </p>
  );

interface SuggestionsProps {
  suggestions: Record<string, string>;
  value: string;
  onAdd(sentence: string): void;
}

/**
 * A chip counts as selected only while its exact sentence is in the text. Changing one letter of
 * it clears the tick, and a click then appends the sentence anew.
 */
export function SuggestionChips({ suggestions, value, onAdd }: SuggestionsProps) {
  return (
    <div className="flex flex-wrap gap-2">
      {Object.entries(suggestions).map(([label, sentence]) => (
        <Chip
          key={label}
          selected={value.includes(sentence)}
          icon={value.includes(sentence) ? CheckIcon : AddIcon}
          onClick={() => onAdd(sentence)}
        >
          {label}
        </Chip>
      ))}
    </div>
  );
}
