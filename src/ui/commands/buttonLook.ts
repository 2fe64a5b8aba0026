import { cx } from '#ui/cx.ts';

export interface ButtonLook {
  /** One `filled` button in a view. */
  variant?: 'filled' | 'soft' | 'outline' | 'plain';
  /** Red for what destroys something. */
  tone?: 'sky' | 'red';
  size?: 'md' | 'sm';
}

const looks = {
  filled: {
    sky: 'bg-accent text-on-accent not-disabled:hover:opacity-92',
    red: 'bg-danger-fill text-on-danger not-disabled:hover:opacity-92',
  },
  soft: { sky: 'bg-sunken text-text', red: 'bg-red-tint text-red-ink' },
  outline: {
    sky: 'border border-line bg-surface text-text hover:bg-sunken',
    red: 'border border-line bg-surface text-danger hover:bg-red-tint',
  },
  plain: { sky: 'text-accent hover:bg-sunken', red: 'text-danger hover:bg-red-tint' },
};

/** For what must look like a `Button` before the code of links and pages is there. */
export function buttonLook({ variant = 'soft', tone = 'sky', size = 'md' }: ButtonLook): string {
  return cx(
    'ql-press inline-flex shrink-0 items-center justify-center gap-2 rounded-full text-center font-semibold',
    size === 'md' ? 'min-h-11 px-5 py-2 text-sm' : 'ql-reach min-h-9 px-4 py-1.5 text-xs',
    looks[variant][tone],
  );
}
