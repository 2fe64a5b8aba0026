import { cx } from '#ui/cx.ts';

interface BrandMarkProps {
  /** Size and colour; 2 rem square by itself. */
  className?: string;
  glow?: boolean;
}

/** The Q whose tail is the nib of a quill. Always decorative: the name stands beside it. */
export function BrandMark({ className = 'size-8', glow = false }: BrandMarkProps) {
  return (
    <svg
      viewBox="0 0 48 48"
      aria-hidden
      fill="currentColor"
      className={cx('shrink-0 text-brand select-none', glow && 'ql-glow', className)}
    >
      <path
        d="M22 38A16 16 0 1 1 38 22"
        fill="none"
        stroke="currentColor"
        strokeWidth="5"
        strokeLinecap="round"
      />
      <path
        fillRule="evenodd"
        d="M45 45C43.5 32 35.5 21.5 18.5 18.5 21.5 35.5 32 43.5 45 45zM45 45 27.6 29.2a2 2 0 1 1 1.6-1.6z"
      />
    </svg>
  );
}
