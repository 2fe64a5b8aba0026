import { formatCompactCount, missing } from '#core/display/format.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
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
  const value = insights?.[key] ?? null;
  if (value === null) return missing;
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
      <Card
        as="section"
        flush
        aria-label="Riepilogo Network"
        className="grid grid-cols-3 divide-x divide-line py-3"
      >
        {tiles.map(({ key, label, caption }) => (
          <p key={key} className="flex min-w-0 flex-col items-center px-1 text-center text-xs">
            <span className="text-xl font-bold tabular-nums">{insightFigure(insights, key)}</span>
            <span className="font-semibold">{label}</span>
            <span className="text-muted">{caption}</span>
          </p>
        ))}
      </Card>
    </>
  );
}
