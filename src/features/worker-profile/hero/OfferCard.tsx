/*
 * Lays out an offer as a header, a grid of facts and a footer with status and place. The Flash and
 * collaboration cards hand it finished texts, so it decides only how they look. `presentationOnly`
 * runs through the whole card: it masks the values and keeps titles, labels and icons, so the
 * layout stays recognisable.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import { missing } from '#core/display/format.ts';
import { type Icon, PlaceIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { OfferStatus } from './offers.records.ts';

interface OfferCardProps {
  title: string;
  text: string;
  /**
   * On a saved page an empty span of fixed size takes this spot, so the heading does not spread
   * into it.
   */
  action: ReactNode;
  /**
   * The label is also the React key, so it must be unique within a card. A `note` is dropped, not
   * masked, on a saved page.
   */
  tiles: readonly { icon: Icon; label: string; value: string; note?: string }[];
  /** Cuts the values to two lines. */
  brief?: boolean;
  /**
   * The tone turns grey together with the masked text, since a colour alone would still tell the
   * old status.
   */
  status: OfferStatus;
  place: string;
  /** What a worker offers changes from day to day: a saved page only keeps its place. */
  presentationOnly?: boolean;
}

/** Something that a worker offers, in four facts. */
export function OfferCard(props: OfferCardProps) {
  const { title, text, action, tiles, brief, status, place, presentationOnly } = props;
  // Values, status text and place all pass through here. A new text that can go out of date should
  // too.
  const shown = (value: string) => (presentationOnly ? missing : value);
  return (
    <Card as="section" aria-label={title} className="flex flex-col gap-3">
      <header className="flex min-h-11 items-center gap-3">
        <div className="min-w-0 grow">
          <h2 className="text-xs font-semibold text-accent">{title}</h2>
          <p className="text-base font-semibold text-balance">{text}</p>
        </div>
        {presentationOnly ? <span aria-hidden className="size-9 shrink-0" /> : action}
      </header>
      <dl className="grid grid-cols-2 gap-2 sm:grid-cols-4">
        {tiles.map(({ icon: Icon, label, value, note }) => (
          <div key={label} className="min-w-0 rounded-md bg-sunken p-3">
            <dt className="mb-1 flex gap-1.5 text-xs text-muted">
              <Icon className="mt-px size-3.5 shrink-0" />
              {label}
            </dt>
            <dd className={cx('font-semibold wrap-break-word', brief && 'line-clamp-2')}>
              {shown(value)}
            </dd>
            {note && !presentationOnly && <dd className="mt-0.5 text-xs text-muted">{note}</dd>}
          </div>
        ))}
      </dl>
      <footer className="flex flex-wrap items-center justify-between gap-2">
        <StatusPill tone={presentationOnly ? 'grey' : status.tone}>{shown(status.text)}</StatusPill>
        <p className="flex min-w-0 items-center gap-1 text-xs wrap-anywhere text-muted">
          <PlaceIcon className="size-3.5 shrink-0" />
          {shown(place)}
        </p>
      </footer>
    </Card>
  );
}
