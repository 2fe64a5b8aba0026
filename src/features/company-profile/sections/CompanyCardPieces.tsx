/*
 * Draws the frame around a company card and the notices that stand in for missing content. The
 * frame takes visibility, width and marks from the layout, and leaves the card's content to its
 * caller. The notices build on each other: the one for needs supplies its own wording to the
 * general one, which adds a button for those who can manage the profile.
 */
import type { ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { HideIcon, StarIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { EmptyNote } from '#ui/states/EmptyNote.tsx';
import type { CompanyCardKey, CompanyCardLayout } from './layout.records.ts';

interface FrameProps {
  cardKey: CompanyCardKey;
  layout: CompanyCardLayout;
  /** The team sees hidden cards too. */
  inspect: boolean;
  children: ReactNode;
}

export function CompanyCardFrame({ cardKey, layout, inspect, children }: FrameProps) {
  const isHidden = layout.hidden.has(cardKey);
  // `CompanyProfileSections` applies the same rule earlier, to know whether a card is left at all.
  // Change both together, or its count and the page will differ.
  if (isHidden && !inspect) return null;
  // A card can be hidden and featured at once, and then carries both marks. They stick out above
  // its top edge, which is why either one adds a margin.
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

/**
 * `canManage` alone decides whether the button shows, so give `onManage` along with it.
 */
export function CompanyEmptyNotice({
  text,
  canManage,
  onManage,
  label = 'Gestisci profilo',
}: NoticeProps) {
  return (
    <EmptyNote
      action={
        canManage && (
          <Button size="sm" onClick={() => onManage?.()}>
            {label}
          </Button>
        )
      }
    >
      {text}
    </EmptyNote>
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
  // Visitors get no notice at all, as its text speaks to the company.
  if (!isOwner) return null;
  const text = (
    <>
      <span className="block font-semibold text-text">Nessuna ricerca pubblica al momento.</span>
      Pubblica le figure o competenze che vuoi attrarre su Quillorant.
    </>
  );
  return <CompanyEmptyNotice text={text} canManage onManage={onManage} label={manageLabel} />;
}
