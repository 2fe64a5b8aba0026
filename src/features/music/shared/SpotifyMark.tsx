import { cx } from '#ui/cx.ts';

export function SpotifyMark({ className = 'size-5' }: { className?: string }) {
  return (
    <svg aria-hidden viewBox="0 0 24 24" className={cx('shrink-0', className)}>
      <path
        d="M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20M6.8 9.2q5.6-1.7 10.6 1M7.5 12.5q4.7-1.3 8.8 1M8.2 15.6q3.7-.9 7 .8"
        fill="none"
        stroke="currentColor"
        strokeWidth="1.8"
        strokeLinecap="round"
      />
    </svg>
  );
}
