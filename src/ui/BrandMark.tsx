import { cx } from './cx.ts';

interface BrandMarkProps {
  /** Its size; 2 rem square by itself. */
  className?: string;
  glow?: boolean;
}

/** The Q whose tail is a quill. */
export function BrandMark({ className = 'size-8', glow = false }: BrandMarkProps) {
  return (
    <svg viewBox="0 0 48 48" aria-hidden className={cx('text-brand', glow && 'ql-glow', className)}>
      <circle cx="22" cy="22" r="15" fill="none" stroke="currentColor" strokeWidth="5" />
      <path d="M24 24c8 2 14 8 18 18-10-2-16-8-18-18z" fill="currentColor" />
    </svg>
  );
}
