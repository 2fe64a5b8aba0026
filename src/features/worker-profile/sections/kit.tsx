/*
 * Small building blocks shared by the profile sections: the card, its edit and close buttons, the
 * empty note, chips, rows, captions and the line with place and period. They hold no state and
 * draw only what they are given. Several leave themselves out or hide when they have no content,
 * so a section can place them without checking first.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, type Icon, PlaceIcon, TimeIcon } from '#ui/icons.ts';
import { Loading } from '#ui/states/Loading.tsx';
import { EmptyNote } from '#ui/states/EmptyNote.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';

/** It appears after the one before it. */
export const ProfileSectionCard = (props: ComponentProps<typeof SectionCard>) => (
  <SectionCard data-reveal-structure {...props} />
);

/**
 * Without a handler there is no button, so a section can pass its handler on as it is, and leaving
 * it out is how editing is switched off.
 */
export function SectionEditButton(props: { onClick?: (() => void) | undefined; label?: string }) {
  const { onClick, label = 'Modifica' } = props;
  if (!onClick) return null;
  // The wrapper calls the handler without arguments; passing it directly could hand it the click
  // event as a first parameter that it does not expect.
  return (
    <Button size="sm" onClick={() => onClick()}>
      {label}
    </Button>
  );
}

export function SectionEditClose({ onClick }: { onClick(): void }) {
  return <IconButton icon={CloseIcon} label="Chiudi modifica" variant="soft" onClick={onClick} />;
}

interface SectionEmptyStateProps {
  ownerText?: string;
  visitorText?: string;
  isOwner?: boolean | undefined;
}

/**
 * The caller gives both texts and the role picks one. An undefined `isOwner` counts as a visitor.
 */
export function SectionEmptyState({ ownerText, visitorText, isOwner }: SectionEmptyStateProps) {
  return <EmptyNote>{isOwner ? ownerText : visitorText}</EmptyNote>;
}

/**
 * The chip may grow to the full width of its container and then wraps inside, even within a long
 * word, so free text from a profile does not push the layout wider.
 */
export function SectionChip({ icon: Icon, children }: { icon?: Icon; children: ReactNode }) {
  return (
    <span className="inline-flex min-h-7 max-w-full items-center gap-1 rounded-full bg-grey-tint px-3 py-1 text-xs font-semibold wrap-anywhere text-grey-ink">
      {Icon && <Icon className="size-3.5 shrink-0 text-muted" />}
      {children}
    </span>
  );
}

/**
 * The minimum height reserves room while a tab loads, so what lies below moves less when the
 * content arrives.
 */
export function TabLoadingFrame() {
  return <Loading className="min-h-65 items-center" />;
}

/** The `li`s of a card, with a line between them. */
export function SectionRows({ children }: { children: ReactNode }) {
  // Each row has padding above and below. The negative margin takes back the outer padding of the
  // first and last rows, so the list does not add to the spacing of the card. The children must be
  // `li` elements, as they land directly in the `ul`.
  return <ul className="-my-3 divide-y divide-line wrap-anywhere *:py-3">{children}</ul>;
}

export function Caption({ children }: { children: ReactNode }) {
  return <p className="text-xs font-semibold text-muted">{children}</p>;
}

/**
 * Either fact may be missing: each is drawn with its icon only if it has text. With neither, the
 * paragraph is left without children and `empty:hidden` takes it out of the layout, gap included.
 */
export function PlaceAndPeriod(props: { place: string | null | undefined; period: string | null }) {
  const facts = [
    [PlaceIcon, props.place],
    [TimeIcon, props.period],
  ] as const;
  return (
    <p className="flex flex-wrap gap-x-3 gap-y-1 text-xs text-muted empty:hidden">
      {facts.map(
        ([Icon, text], place) =>
          text && (
            <span key={place} className="inline-flex items-center gap-1">
              <Icon className="size-3.5 shrink-0" />
              {text}
            </span>
          ),
      )}
    </p>
  );
}
