/*
 * Shows a company's projects and needs as rows of cards, each with an optional button to declare
 * interest. A row receives one interest runtime for all its items, `interestIn` narrows that to a
 * single item, and both kinds of card hand the result to `ItemCard`, which draws the common
 * layout. No state is held here: whether a request is sent or pending comes from the runtime, and
 * a click goes back to it.
 */
import type { ReactNode } from 'react';
import { Carousel } from '#ui/choices/Carousel.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { CheckIcon, SearchIcon, SendIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import type { PublicNeed, PublicProject } from '../page/projection.records.ts';
import { labelOf } from '../reality/vocabulary.records.ts';
import {
  companyNeedTags,
  type InterestRuntime,
  type InterestType,
  publicProjectStatusLabels,
  tagsOf,
} from './items.records.ts';

/** Without an interest runtime the cards only show. They reach the edges of the card around them. */
type CarouselProps<Item> = { items: readonly Item[] } & Partial<InterestRuntime>;

interface Interest {
  canSendInterest?: boolean;
  sent?: boolean;
  pending?: boolean;
  onInterest?: () => void;
}

/**
 * An item marked `_legacy` shows no button, whatever the runtime allows. `pending` is passed on as
 * it is, so one request under way disables the buttons of the whole row. The key for `sent`, such
 * as `project_interest:p1`, must be spelled as in `useInboundRequestDraft`, or a sent card would
 * offer its button again.
 */
const interestIn = (
  type: InterestType,
  target: PublicProject | PublicNeed,
  { canSendInterest, sentKeys, pending, onInterest }: Partial<InterestRuntime>,
): Interest => ({
  canSendInterest: canSendInterest && !target._legacy,
  sent: sentKeys?.has(`${type}:${target.id}`),
  pending,
  onInterest: () => onInterest?.({ type, target }),
});

/**
 * The negative margin cancels the padding of the card around it, and the inner padding brings the
 * first item back in line with the text above. The scroll padding keeps that inset where scrolling
 * snaps.
 */
function Strip({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="-mx-4">
      <Carousel label={label} className="scroll-px-4 px-4">
        {children}
      </Carousel>
    </div>
  );
}

export function CompanyProjectsCarousel({ items, ...interest }: CarouselProps<PublicProject>) {
  return (
    <Strip label="Progetti">
      {items.map((item) => (
        <CompanyProjectCard
          key={item.id}
          project={item}
          {...interestIn('project_interest', item, interest)}
        />
      ))}
    </Strip>
  );
}

export function CompanyNeedsCarousel({ items, ...interest }: CarouselProps<PublicNeed>) {
  return (
    <Strip label="Ricerche">
      {items.map((item) => (
        <CompanyNeedCard
          key={item.id}
          need={item}
          {...interestIn('need_interest', item, interest)}
        />
      ))}
    </Strip>
  );
}

export function CompanyProjectCard({
  project,
  ...interest
}: { project: PublicProject } & Interest) {
  // Cut to three before the category is added, so the category never takes the place of a skill.
  // Each tag is also its chip's React key, so tags within a card have to differ.
  const skills = tagsOf(project.capabilities_needed ?? []).slice(0, 3);
  return (
    <ItemCard item={project} kind="Progetto" {...interest}>
      <Chip tone={project.status === 'urgent' ? 'amber' : 'sky'}>
        {labelOf(publicProjectStatusLabels, project.status, 'Attivo')}
      </Chip>
      {tagsOf([project.category, ...skills]).map((tag) => (
        <Chip key={tag}>{tag}</Chip>
      ))}
    </ItemCard>
  );
}

export function CompanyNeedCard({ need, ...interest }: { need: PublicNeed } & Interest) {
  const kind = (
    <>
      <SearchIcon className="size-3.5" />
      Ricerca
    </>
  );
  return (
    <ItemCard item={need} kind={kind} {...interest}>
      {companyNeedTags(need).map((tag) => (
        <Chip key={tag}>{tag}</Chip>
      ))}
    </ItemCard>
  );
}

interface ItemCardProps extends Interest {
  item: PublicProject | PublicNeed;
  kind: ReactNode;
  /** The chips. */
  children: ReactNode;
}

/**
 * Without `canSendInterest` there is no button at all. A sent item changes its icon and label,
 * while a pending one is only disabled and keeps its words. The automatic margin below the chips
 * pushes the button to the bottom of the card, and a card alone in its row takes the full width.
 */
function ItemCard({
  item,
  kind,
  children,
  canSendInterest,
  sent,
  pending,
  onInterest,
}: ItemCardProps) {
  return (
    <article
      aria-label={item.title ?? undefined}
      className="flex w-68 flex-col gap-2 rounded-md border border-line p-3 only:w-full sm:w-73 sm:only:w-full"
    >
      <p className="flex items-center gap-1 text-xs font-semibold text-accent">{kind}</p>
      <h3 className="font-semibold wrap-anywhere">{item.title}</h3>
      {item.description && (
        <p className="line-clamp-3 wrap-anywhere text-muted">{item.description}</p>
      )}
      <div className="mb-auto flex flex-wrap gap-1.5">{children}</div>
      {canSendInterest && (
        <Button
          variant="outline"
          icon={sent ? CheckIcon : SendIcon}
          disabled={sent || pending}
          onClick={onInterest}
          className="mt-1 w-full"
        >
          {sent ? 'Inviato' : 'Mi interessa'}
        </Button>
      )}
    </article>
  );
}
