/*
 * Draws a rating as five stars, filled up to the value: 3 fills three, and so does 3.5, since the
 * fourth needs 4.
 */
import { cx } from '#ui/cx.ts';
import { StarIcon } from '#ui/icons.ts';

export function Stars({ value }: { value: number }) {
  return (
    // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
    <span role="img" aria-label={`${value} / 5`} className="flex shrink-0 gap-0.5">
      {[1, 2, 3, 4, 5].map((star) => (
        <StarIcon
          key={star}
          className={cx('size-4', star <= value ? 'fill-current text-accent' : 'text-field')}
        />
      ))}
    </span>
  );
}
