import { showField } from './showField.ts';

/**
 * For a form that the browser doesn't check. 31/02, or a date of which a part is missing, has an empty
 * value, which would take the stored one's place. True if there was one: it then says so itself.
 */
export function tellHalfDate({ elements }: HTMLFormElement): boolean {
  // What is disabled doesn't count, and could say nothing.
  const half = [...elements].find(
    (field): field is HTMLInputElement =>
      field instanceof HTMLInputElement && field.willValidate && field.validity.badInput,
  );
  if (!half) return false;
  showField(half);
  half.reportValidity();
  return true;
}
