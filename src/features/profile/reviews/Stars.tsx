/*
 * Draws five stars as one image with a single text label. Whole stars are filled up to `value`:
 * 4.5 fills four, as 5 <= 4.5 is false.
 */
import { cx } from '#ui/cx.ts';
import { StarIcon } from '#ui/icons.ts';

export function Stars({ value, label = `${value} / 5` }: { value: number; label?: string }) {
  return (
    // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
    <span role="img" aria-label={label} className="flex shrink-0 gap-0.5">
      {[1, 2, 3, 4, 5].map((star) => (
        <StarIcon
          key={star}
          className={cx('size-4', star <= value ? 'fill-current text-accent' : 'text-field')}
        />
      ))}
    </span>
  );
}
