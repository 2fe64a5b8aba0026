/*
 * Draws the repeated parts of the reality card from props alone, without state. A section wraps
 * its facts in a Disclosure and puts the source badge in the row's text; the facts inside hold
 * prose or a list of values. Wording comes from the label records, and colour sets observed data
 * and transparency states apart.
 */
import type { ReactNode } from 'react';
import { cx } from '#ui/cx.ts';
import type { Icon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { type RealitySource, realitySources, transparencyLabel } from './realityLabels.records.ts';
import { labelOf, type Labels } from './vocabulary.records.ts';

interface RealitySectionProps {
  icon: Icon;
  title: string;
  source?: RealitySource;
  defaultOpen?: boolean;
  children: ReactNode;
}

/** Every section names its source, so that declarations and the platform's data stay apart. */
export function RealitySection({ source, defaultOpen, children, ...row }: RealitySectionProps) {
  return (
    <Disclosure {...row} open={defaultOpen} text={<RealitySourceBadge source={source} />}>
      <div className="flex flex-col gap-4">{children}</div>
    </Disclosure>
  );
}

/**
 * A section that passes no source counts as declared by the company; any other source gets its own
 * ink.
 */
export function RealitySourceBadge({ source = 'declared' }: { source?: RealitySource }) {
  return (
    <span className={cx('text-xs', source !== 'declared' && 'text-sky-ink')}>
      {realitySources[source]}
    </span>
  );
}

/** Nothing without content. */
export function RealityFact({ label, children }: { label: string; children: ReactNode }) {
  // The test sees only the value passed in: '', null and false drop the label, but an element
  // counts as content even if it renders nothing.
  if (!children) return null;
  return (
    <div className="flex flex-col gap-1.5">
      <p className="text-xs font-semibold text-muted">{label}</p>
      <div className="wrap-anywhere whitespace-pre-line">{children}</div>
    </div>
  );
}

export function DeclaredValuesList({
  values,
  labels = {},
}: {
  values: readonly string[];
  labels?: Labels;
}) {
  if (values.length === 0) return <span className="text-muted">Non dichiarato</span>;
  // The Set removes repeated values, which would otherwise give two items the same key: ['remote',
  // 'remote'] makes one chip.
  return (
    <ul className="flex flex-wrap gap-1.5">
      {[...new Set(values)].map((value) => (
        <li key={value} className="max-w-full">
          {/* A company's own words can be a sentence, which a chip would cut off. */}
          {Object.hasOwn(labels, value) ? (
            <Chip tone="sky">{labelOf(labels, value)}</Chip>
          ) : (
            <span className="block rounded-md bg-sunken px-3 py-1.5 text-xs font-semibold">
              {value}
            </span>
          )}
        </li>
      ))}
    </ul>
  );
}

export function TransparencyRow({ label, state }: { label: string; state: string | undefined }) {
  // Any state besides these two, undefined included, is muted.
  const ink =
    state === 'complete' ? 'text-green-ink' : state === 'partial' ? 'text-amber-ink' : 'text-muted';
  return (
    <div className="flex justify-between gap-4 py-2">
      <dt>{label}</dt>
      <dd className={cx('text-right', ink)}>{transparencyLabel(state)}</dd>
    </div>
  );
}
