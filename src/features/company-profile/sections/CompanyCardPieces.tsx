import type { ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { HideIcon, type Icon, StarIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import type { CompanyCardKey, CompanyCardLayout } from './layout.records.ts';

interface HeadingProps {
  icon: Icon;
  label: string;
  description?: string;
  /** A word above the label. */
  kicker?: string;
  /** At the right. */
  children?: ReactNode;
}

export function CompanySectionHeading({
  icon: Sign,
  label,
  description,
  kicker,
  children,
}: HeadingProps) {
  return (
    <header className="flex items-center gap-3">
      <span className="flex size-10 shrink-0 items-center justify-center rounded-md bg-sky-tint text-sky-ink">
        <Sign />
      </span>
      <div className="min-w-0 grow">
        {kicker && <p className="text-xs text-muted">{kicker}</p>}
        <h2 className="text-base font-semibold">{label}</h2>
        {description && <p className="text-xs text-muted">{description}</p>}
      </div>
      {children}
    </header>
  );
}

interface FrameProps {
  cardKey: CompanyCardKey;
  layout: CompanyCardLayout;
  /** The team sees hidden cards too. */
  inspect: boolean;
  children: ReactNode;
}

export function CompanyCardFrame({ cardKey, layout, inspect, children }: FrameProps) {
  const isHidden = layout.hidden.has(cardKey);
  if (isHidden && !inspect) return null;
  const isFeatured = layout.featured.has(cardKey);
  const variant = layout.variants[cardKey] ?? 'standard';
  return (
    <div
      data-company-card={cardKey}
      data-variant={variant}
      data-featured={isFeatured}
      className={cx(
        'ql-company-card relative w-full',
        variant === 'compact' && 'mx-auto max-w-lg',
        (isHidden || isFeatured) && 'mt-2',
      )}
    >
      <div className="absolute -top-3 right-4 flex gap-1.5">
        {isHidden && <StatusPill icon={HideIcon}>Nascosta ai visitatori</StatusPill>}
        {isFeatured && (
          <StatusPill tone="sky" icon={StarIcon}>
            In evidenza
          </StatusPill>
        )}
      </div>
      {children}
    </div>
  );
}

interface NoticeProps {
  text: ReactNode;
  canManage?: boolean;
  onManage?: () => void;
  label?: string;
}

export function CompanyEmptyNotice({
  text,
  canManage,
  onManage,
  label = 'Gestisci profilo',
}: NoticeProps) {
  return (
    <div className="flex flex-col items-center gap-3 rounded-md border border-dashed border-field p-4 text-center">
      <p className="text-muted">{text}</p>
      {canManage && (
        <Button size="sm" onClick={() => onManage?.()}>
          {label}
        </Button>
      )}
    </div>
  );
}

interface NeedsNoticeProps {
  isOwner: boolean;
  onManage?: () => void;
  manageLabel?: string;
}

export function CompanyNeedsOwnerNotice({
  isOwner,
  onManage,
  manageLabel = 'Gestisci ricerche',
}: NeedsNoticeProps) {
  if (!isOwner) return null;
  const text = (
    <>
      <span className="block font-semibold text-text">Nessuna ricerca pubblica al momento.</span>
      Pubblica le figure o competenze che vuoi attrarre su Quillorant.
    </>
  );
  return <CompanyEmptyNotice text={text} canManage onManage={onManage} label={manageLabel} />;
}
