import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { PercentBar } from '#ui/figures/PercentBar.tsx';
import type { Icon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { tinted, type Tone } from '#ui/tones.ts';

export function Emblem({ icon: Icon, tone = 'sky' }: { icon: Icon; tone?: Tone }) {
  return (
    <span className={cx('grid size-9 shrink-0 place-items-center rounded-md', tinted[tone])}>
      <Icon className="size-4.5" />
    </span>
  );
}

interface FigureCardProps {
  icon: Icon;
  title: string;
  /** Names the region where the title does not. */
  label?: string;
  subtitle?: string;
  action?: ReactNode;
  children: ReactNode;
}

export function FigureCard({ icon, title, label, subtitle, action, children }: FigureCardProps) {
  return (
    <Card as="section" aria-label={label ?? title} className="flex flex-col gap-4">
      <header className="flex items-center gap-3">
        <Emblem icon={icon} />
        <div className="min-w-0 grow">
          <h2 className="text-base font-semibold text-balance">{title}</h2>
          {subtitle && <p className="text-xs text-pretty text-muted">{subtitle}</p>}
        </div>
        {action}
      </header>
      {children}
    </Card>
  );
}

export function Share(props: { label: string; value: number | null; detail: string }) {
  return (
    <div>
      <PercentBar label={props.label} value={props.value ?? 0} />
      <Remark className="mt-1.5">{props.detail}</Remark>
    </div>
  );
}

export function Remark({ className, children }: { className?: string; children: ReactNode }) {
  return <p className={cx('text-xs text-pretty text-muted', className)}>{children}</p>;
}

/** Rows with a line between them, inside a card. */
export function Rows({ children }: { children: ReactNode }) {
  return <ul className="-my-3 divide-y divide-line *:py-3">{children}</ul>;
}
