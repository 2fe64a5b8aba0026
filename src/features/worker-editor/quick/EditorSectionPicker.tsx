/*
 * Offers the editor's sections in a select, under the groups named by the options. The choice is
 * not kept here: a pick is only reported, and the select goes on showing `value`, so the parent
 * can ask first or refuse.
 */
import { Select } from '#ui/forms/Select.tsx';
import { type SectionOption, workerSectionOptions } from './sections.records.ts';

interface EditorSectionPickerProps {
  value: string;
  options?: readonly SectionOption[];
  onValueChange(key: string): void;
  disabled?: boolean;
  className?: string;
}

export function EditorSectionPicker(props: EditorSectionPickerProps) {
  const { value, options = workerSectionOptions, onValueChange, ...rest } = props;
  // A `value` outside the options selects the disabled placeholder instead of passing for the
  // first section.
  const current = options.find(({ key }) => key === value);
  // The set keeps groups in order of first appearance. Options without a group share one entry and
  // are listed outside any `optgroup`.
  const groups = [...new Set(options.map(({ group }) => group))];
  const entriesOf = (name?: string) =>
    options
      .filter(({ group }) => group === name)
      .map(({ key, label }) => (
        <option key={key} value={key}>
          {label}
        </option>
      ));
  return (
    <Select
      {...rest}
      label={<span className="text-xs font-normal text-muted">Cambia sezione</span>}
      aria-label={`Cambia sezione: ${current?.label ?? 'Profilo'}`}
      value={current ? value : ''}
      onChange={({ target }) => target.value !== value && onValueChange(target.value)}
    >
      {!current && (
        <option value="" disabled>
          Sezioni del profilo
        </option>
      )}
      {groups.map((group) =>
        group ? (
          <optgroup key={group} label={group}>
            {entriesOf(group)}
          </optgroup>
        ) : (
          entriesOf(group)
        ),
      )}
    </Select>
  );
}
