/*
 * Draws a checkbox for each key of labels and keeps no state of its own. A press reports a copy of
 * the whole values record with one key changed, so the owner must store it and pass it back.
 */
import { Check } from '#ui/forms/Check.tsx';

interface PermissionChecksProps<Key extends string> {
  labels: Record<Key, string>;
  /** Said before each label, where the same word stands elsewhere on the screen. */
  prefix?: string;
  values: Record<Key, boolean>;
  onChange(values: Record<Key, boolean>): void;
}

export function PermissionChecks<Key extends string>(props: PermissionChecksProps<Key>) {
  const { labels, prefix = '', values, onChange } = props;
  return (
    <div className="grid grid-cols-2 gap-x-3 sm:grid-cols-3">
      {(Object.keys(labels) as Key[]).map((key) => (
        <Check
          key={key}
          label={labels[key]}
          aria-label={prefix + labels[key]}
          checked={values[key]}
          onCheckedChange={(checked) => onChange({ ...values, [key]: checked })}
        />
      ))}
    </div>
  );
}
