/*
 * Draws the strips of stories and Reels, the single bubbles and cards in them, and the banners
 * that stand in when there are none. The parts hold no state: the caller passes the items as
 * children and says when they are busy, disabled or just moved. Both banners fill one shared
 * layout with their own words and colours. Pressing is left to callbacks, and for some parts a
 * missing callback itself means that they cannot be pressed or are not drawn.
 */
import type { ReactNode } from 'react';
import { buttonLook } from '#ui/commands/buttonLook.ts';
import { cx } from '#ui/cx.ts';
import { AddIcon, NextIcon, PlayIcon, ReelIcon, StoryIcon } from '#ui/icons.ts';
import { StoryRing } from '#ui/marks/StoryRing.tsx';

/** For a section that shows its stories or Reels, or the shapes of those to come. */
const storySectionEdgeClass = 'ql-ephemeral-section-edge ql-edge-story';
export const reelSectionEdgeClass = 'ql-ephemeral-section-edge ql-edge-reel';

/**
 * The keys of this table are the kinds a banner can have, so a new kind starts with an entry here.
 * The text in create is the spoken name of the button, whose visible word is the same for both.
 */
const banners = {
  story: {
    icon: StoryIcon,
    create: 'Aggiungi una story',
    look: 'ql-edge-story bg-sky-tint text-sky-ink',
  },
  reel: {
    icon: ReelIcon,
    create: 'Crea Reel',
    look: 'ql-edge-reel bg-indigo-tint text-indigo-ink',
  },
};

interface EphemeralEmptyBannerProps {
  kind: keyof typeof banners;
  title: string;
  description: string;
  showCreate?: boolean;
  onCreate?(): void;
  disabled?: boolean;
}

/** Takes the place of a strip without stories or Reels. */
function EphemeralEmptyBanner(props: EphemeralEmptyBannerProps) {
  const { kind, title, description, showCreate, onCreate, disabled } = props;
  // Icon needs its capital letter, or JSX would take it for an HTML tag.
  const { icon: Icon, create, look } = banners[kind];
  return (
    <div className={cx('ql-ephemeral-empty-banner', look)}>
      <span aria-hidden className="ql-ephemeral-empty-edge" />
      <span className="grid size-9 shrink-0 place-items-center rounded-md bg-surface">
        <Icon />
      </span>
      <div className="min-w-0 grow">
        <p className="font-bold">{title}</p>
        <p className="text-xs">{description}</p>
      </div>
      {showCreate && (
        <button
          type="button"
          aria-label={create}
          disabled={disabled}
          className={buttonLook({ variant: 'outline' })}
          onClick={onCreate}
        >
          Crea <AddIcon className="size-4" />
        </button>
      )}
    </div>
  );
}

/**
 * Neither kind nor showCreate can be passed in from outside. That matters because the banners
 * spread the remaining props last, where they would otherwise win over the values set before them.
 */
type EmptyBannerProps = Pick<EphemeralEmptyBannerProps, 'onCreate' | 'disabled'> &
  Partial<Pick<EphemeralEmptyBannerProps, 'title' | 'description'>>;

/**
 * Taking isOwner out of the props keeps it from being passed on; it only decides whether the
 * create button is there. The default words apply when a text is undefined, while an empty one is
 * kept.
 */
export function StoriesEmptyBanner({
  isOwner,
  title = 'Racconta il tuo lavoro',
  description = 'Idee, progressi, piccoli traguardi.',
  ...props
}: EmptyBannerProps & { isOwner: boolean }) {
  return (
    <EphemeralEmptyBanner
      kind="story"
      title={title}
      description={description}
      showCreate={isOwner}
      {...props}
    />
  );
}

export function ReelsEmptyBanner({
  title = 'Le tue competenze, in video',
  description = 'Metti in luce ciò che sai fare.',
  ...props
}: EmptyBannerProps) {
  // Here the create button is part of the banner in each case, as there is no question of an
  // owner.
  return (
    <div data-reel-empty-layout>
      <EphemeralEmptyBanner
        kind="reel"
        title={title}
        description={description}
        showCreate
        {...props}
      />
    </div>
  );
}

interface StoryRowProps {
  busy?: boolean;
  /** Its bubbles have just changed places, and take no press. */
  hasMoved?: boolean;
  children: ReactNode;
}

/**
 * While hasMoved is set, the direct children take no pointer, so a press aimed at a bubble that
 * has just moved does not open the one now in its place. The class sits on the strip but works on
 * its children, which leaves the strip itself able to take the pointer.
 */
export function StoryRow({ busy, hasMoved, children }: StoryRowProps) {
  return (
    <section
      data-stories-section
      aria-label="Stories"
      aria-busy={busy}
      className={storySectionEdgeClass}
    >
      <div
        data-swipe-ignore
        className={cx('ql-scroller ml-2 flex gap-2', hasMoved && '*:pointer-events-none')}
      >
        {children}
      </div>
    </section>
  );
}

interface StoryBubbleProps {
  label: string;
  unseen: boolean;
  /** Without it the bubble only shows. */
  onClick?(): void;
  children: ReactNode;
}

/**
 * A missing onClick disables the button, so ring, picture and label still show but no press is
 * taken. The label is both the spoken name and the text below, which is cut when it is too long.
 */
export function StoryBubble({ label, unseen, onClick, children }: StoryBubbleProps) {
  return (
    <button
      type="button"
      aria-label={label}
      disabled={!onClick}
      className="w-18 shrink-0 rounded-md -outline-offset-2"
      onClick={onClick}
    >
      <span className="relative mx-auto grid size-16 place-items-center overflow-hidden rounded-full">
        <StoryRing active={unseen} />
        <span className="relative flex size-13">{children}</span>
      </span>
      <span className="mt-1 block truncate text-2xs">{label}</span>
    </button>
  );
}

/**
 * The ring is lit at all times here, as there is nothing to be seen that could put it out. Without
 * onClick it is disabled like the other bubbles.
 */
export function CreateStoryBubble({ onClick }: { onClick?(): void }) {
  return (
    <StoryBubble label="La tua" unseen onClick={onClick}>
      <span className="grid size-full place-items-center rounded-full bg-sky-tint text-sky-ink">
        <AddIcon className="size-6" />
      </span>
    </StoryBubble>
  );
}

/**
 * Without onClick the result is undefined, for which React draws nothing, so the caller needs no
 * condition of its own.
 */
export function SeeAllButton({ onClick }: { onClick?(): void }) {
  return (
    onClick && (
      <div className="flex justify-end">
        <button type="button" className={buttonLook({ size: 'sm' })} onClick={onClick}>
          Vedi tutti <NextIcon className="size-4" />
        </button>
      </div>
    )
  );
}

interface ReelCarouselProps {
  children: ReactNode;
  onViewAll(): void;
  disabled?: boolean;
  /** Its cards have just changed places, and take no press. */
  hasMoved?: boolean;
}

/**
 * The strip can take the focus, so that the keyboard can scroll it, and loses its tab stop when
 * disabled. That flag reaches the strip and its last button only: cards passed as children need
 * their own. While hasMoved is set, the last button takes no pointer either, being a direct child
 * like the cards.
 */
export function ReelCarousel(props: ReelCarouselProps) {
  const { children, onViewAll, disabled = false, hasMoved } = props;
  return (
    <div
      role="region"
      aria-label="Flash Reel"
      aria-roledescription="carosello"
      tabIndex={disabled ? -1 : 0}
      data-swipe-ignore
      className={cx('ql-reel-carousel', hasMoved && '*:pointer-events-none')}
    >
      {children}
      <button
        type="button"
        aria-label="Vedi tutti i Reel"
        disabled={disabled}
        className="ql-press ql-reel-carousel-more"
        onClick={onViewAll}
      >
        <PlayIcon />
        <span className="font-bold">Vedi tutti</span>
        <span className="flex items-center text-xs text-muted">
          Flash Reel <NextIcon className="size-4" />
        </span>
      </button>
    </div>
  );
}

interface ReelAuthor {
  name?: string | null;
  role?: string | null;
}

interface ReelCardProps {
  /**
   * Only the fields that the card reads are asked for, and each may be missing or null, so records
   * of different shapes fit.
   */
  reel: {
    title?: string | null;
    main_skill?: string | null;
    price_label?: string | null;
    author?: ReelAuthor | null;
    worker?: ReelAuthor | null;
  };
  /** The cover, as large as the card. */
  media?: ReactNode;
  /**
   * When it is null or undefined, a plain circle takes its place and the names beside it keep
   * their position.
   */
  authorAvatar?: ReactNode;
  onClick(): void;
  disabled?: boolean;
}

export function ReelCard({ reel, media, authorAvatar, onClick, disabled }: ReelCardProps) {
  // Name and role come from the same person: worker counts only when author is null or undefined.
  const author = reel.author ?? reel.worker;
  // Everything inside is a span because a button may hold no block elements such as div or p.
  // Empty texts are passed over like missing ones: a title of '' with the skill Saldatura shows
  // Saldatura, and a price label goes before the role.
  return (
    <button type="button" disabled={disabled} className="ql-press ql-reel-card" onClick={onClick}>
      {media}
      <span className="absolute inset-0 bg-linear-to-t from-black/85 to-transparent to-60%" />
      <span className="absolute inset-0 m-auto grid size-12 place-items-center rounded-full bg-black/45">
        <PlayIcon />
      </span>
      <span className="absolute inset-x-0 bottom-0 flex flex-col gap-2 p-3">
        <span className="line-clamp-2 font-semibold wrap-anywhere">
          {reel.title || reel.main_skill || 'Flash Reel'}
        </span>
        <span className="flex items-center gap-2 text-2xs">
          {authorAvatar ?? <span className="size-6 shrink-0 rounded-full bg-white/30" />}
          <span className="min-w-0">
            <span className="block truncate font-semibold">{author?.name || 'Profilo'}</span>
            <span className="block truncate">{reel.price_label || author?.role || 'Vesk'}</span>
          </span>
        </span>
      </span>
    </button>
  );
}
