/*
 * Lays out the compact card from data that may be partial: author picture, title, status, place,
 * conditions and a row of up to three figures. Fields that are absent leave out their part instead
 * of showing a placeholder, except for the title. With `onOpen` the whole card becomes one press
 * target; without it the card is plain and has neither arrow nor button.
 */
import { cx } from '#ui/cx.ts';
import {
  AgendaIcon,
  FlashIcon,
  type Icon,
  NextIcon,
  PayIcon,
  PeopleIcon,
  PlaceIcon,
  TimeIcon,
} from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { JobCardData } from '../announcement/cardData.records.ts';
import type { JobWhenKind } from '../announcement/labels.records.ts';
import { JobAuthorAvatar } from './JobAuthorAvatar.tsx';
import { JobConditionsSummary } from './JobConditionsSummary.tsx';

/**
 * Kinds other than 'time' and 'users', undefined included, get the agenda icon, so a card without
 * a kind still has a valid component to render.
 */
export function jobWhenIcon(kind: JobWhenKind | undefined): Icon {
  if (kind === 'time') return TimeIcon;
  return kind === 'users' ? PeopleIcon : AgendaIcon;
}

interface JobCardViewProps {
  /** A saved page knows only title, initial and place. */
  data: Partial<JobCardData>;
  onOpen?(): void;
}

/** One announcement in a list. */
export function JobCardView({ data, onOpen }: JobCardViewProps) {
  // The fallback also serves the button's accessible name, which would otherwise end after "Apri
  // annuncio".
  const title = data.title || 'Annuncio';
  // Entries without a label are dropped before layout. The grid makes one equal column per
  // remaining entry, so pay and urgency without a time give two columns, and with none left the
  // list and its top border disappear.
  const stats = [
    { key: 'pay', Sign: PayIcon, label: data.payLabel },
    { key: 'urgency', Sign: FlashIcon, label: data.urgencyLabel },
    { key: 'when', Sign: jobWhenIcon(data.compactWhenKind), label: data.compactWhenLabel },
  ].filter(({ label }) => label);
  // The button at the end is stretched over the card, which has to stay `relative` for `inset-0`
  // to mean the card's own edges. It is empty, so its `aria-label` is the only name it has.
  return (
    <Card
      as="article"
      className={cx(
        'relative flex flex-col gap-3',
        onOpen && 'transition-transform active:scale-[0.985]',
      )}
    >
      <div className="flex items-center gap-3">
        <JobAuthorAvatar data={data} size={44} />
        <div className="flex min-w-0 grow flex-col gap-0.5">
          <div className="flex items-center justify-between gap-2">
            <p className="truncate font-semibold">{title}</p>
            {data.status && <StatusPill tone={data.status.tone}>{data.status.label}</StatusPill>}
          </div>
          <div className="flex items-center gap-1 text-xs text-muted">
            {data.location && (
              <>
                <PlaceIcon className="size-3.5 shrink-0" />
                <span className="truncate">{data.location}</span>
              </>
            )}
            {onOpen && <NextIcon className="ml-auto size-4 shrink-0" />}
          </div>
        </div>
      </div>
      <JobConditionsSummary job={data.conditionsJob} compact />
      {stats.length > 0 && (
        <ul className="grid auto-cols-fr grid-flow-col divide-x divide-line border-t border-line pt-3">
          {stats.map(({ key, Sign, label }) => (
            <li
              key={key}
              className="flex flex-col items-center gap-1 px-1 text-center text-xs font-semibold"
            >
              <Sign className="size-4 text-accent" />
              {label}
            </li>
          ))}
        </ul>
      )}
      {onOpen && (
        <button
          type="button"
          aria-label={`Apri annuncio ${title}`}
          className="absolute inset-0 rounded-lg"
          onClick={() => onOpen()}
        />
      )}
    </Card>
  );
}
