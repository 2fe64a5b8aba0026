/*
 * Shows the title of the Network page, worded for a company or a person, and a row of figures
 * below it. insightFigure writes each figure, so the tiles need no rule of their own for unknown,
 * growing or inexact numbers.
 */
import { formatCompactCount, missing } from '#core/display/format.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import type { NetworkInsights } from './networkList.records.ts';

const tiles = [
  { key: 'connections_this_week', label: 'Connessioni', caption: 'questa settimana' },
  { key: 'radar_this_week', label: 'Radar', caption: 'questa settimana' },
  { key: 'opportunities_to_review', label: 'Opportunità', caption: 'da valutare' },
] as const;

/** A plus before it marks growth, one behind it a lower bound. */
export function insightFigure(
  insights: NetworkInsights | null,
  key: (typeof tiles)[number]['key'],
) {
  // Missing insights and a null figure both end as the missing sign; a 0 is a real figure and is
  // shown.
  const value = insights?.[key] ?? null;
  if (value === null) return missing;
  // With connections_this_week at 5 and its exact flag false the text is "+5+";
  // opportunities_to_review at 5 without a flag gives "5". Only an explicit false adds the
  // trailing plus.
  const growth = key !== 'opportunities_to_review' && value > 0 ? '+' : '';
  return `${growth}${formatCompactCount(value)}${insights?.exact?.[key] === false ? '+' : ''}`;
}

interface NetworkHeaderProps {
  contextType: ContextType;
  insights: NetworkInsights | null;
}

export function NetworkHeader({ contextType, insights }: NetworkHeaderProps) {
  return (
    <>
      <PageHeader
        title="Network"
        text={
          contextType === 'company'
            ? 'Rete e interessi del profilo aziendale'
            : 'Connessioni e interessi professionali'
        }
      />
      <section aria-label="Riepilogo Network" className="grid grid-cols-3 gap-2 sm:gap-3">
        {tiles.map(({ key, label, caption }) => (
          <StatTile key={key} label={label} value={insightFigure(insights, key)} note={caption} />
        ))}
      </section>
    </>
  );
}
