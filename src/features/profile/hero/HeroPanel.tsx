/*
 * Frames a clipped text together with the counters it is given, and lays such counters out as a
 * row of tiles. A text that `isLongText` finds long has its button from the start; for a shorter
 * one the button begins hidden and `offerRest` gets the paragraph, as a narrow screen may still
 * cut it. The button opens the whole text in a dialog whose code is loaded lazily.
 */
import { type ReactNode, useState } from 'react';
import { offerRest } from '#core/page/offerRest.ts';
import { cx } from '#ui/cx.ts';
import { lazyOverlay } from '#ui/lazyView.tsx';
import { isLongText } from './hero.records.ts';

const AboutDialog = lazyOverlay(() => import('./AboutDialog.tsx'));

interface HeroPanelProps {
  kind: 'worker' | 'company';
  /** A worker's bio or a company's description, and the title under which it opens whole. */
  about: string;
  title: string;
  /** The counters. */
  children?: ReactNode;
}

export function HeroPanel({ kind, about, title, children }: HeroPanelProps) {
  const [isOpen, setOpen] = useState(false);
  // Without this an empty bordered box would remain. It stands below `useState` because hooks must
  // run on every render.
  if (!about && !children) return null;
  // 151 characters are long, and so are four short lines: 'a\nb\nc\nd' splits into 4 parts, over
  // the limit of 3.
  const isLong = isLongText(about);
  return (
    <div className="divide-y divide-white/12 overflow-hidden rounded-lg border border-white/12 bg-white/6">
      {about && (
        <div className="px-4 py-3">
          <div className="max-h-15 overflow-clip wrap-break-word whitespace-pre-line">
            <p ref={isLong ? undefined : offerRest}>{about}</p>
          </div>
          <button
            type="button"
            hidden={!isLong}
            onClick={() => setOpen(true)}
            className="ql-reach mt-1 rounded-sm font-semibold text-accent"
          >
            Vedi di più
          </button>
        </div>
      )}
      {children}
      <AboutDialog {...{ kind, title, about }} open={isOpen} onClose={() => setOpen(false)} />
    </div>
  );
}

export interface Counter {
  label: string;
  value: string | number;
  accent?: boolean;
  onClick?: (() => void) | undefined;
}

/**
 * Labels serve as React keys, so they must differ within one row.
 */
export function HeroCounters({ counters }: { counters: readonly Counter[] }) {
  return (
    <div className="grid grid-cols-4 divide-x divide-current/12 py-2 max-xs:flex max-xs:*:grow">
      {counters.map(({ label, value, accent, onClick }) => {
        // Without an `onClick` the tile is a plain paragraph, which takes no focus and is not
        // announced as a button.
        const Tile = onClick ? 'button' : 'p';
        return (
          <Tile
            key={label}
            {...(onClick && { type: 'button', onClick: () => onClick() })}
            className={cx('min-w-0 px-1 py-1 text-center', onClick && 'ql-press')}
          >
            <span className={cx('block text-lg font-bold tabular-nums', accent && 'text-accent')}>
              {value}
            </span>{' '}
            <span className="block truncate text-2xs text-muted">{label}</span>
          </Tile>
        );
      })}
    </div>
  );
}
