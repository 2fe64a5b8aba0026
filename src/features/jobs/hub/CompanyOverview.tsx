/*
 * Shows the company's counters as tiles that lead to the matching pages. Each id in the table is
 * also the key into stats, so a new tile must name a field found there. The same markup without
 * stats is the placeholder during loading.
 */
import { formatNumber } from '#core/display/format.ts';
import { JobsIcon, PeopleIcon } from '#ui/icons.ts';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import type { CompanyHubReceipt } from './hub.records.ts';

const counters = [
  { id: 'open_jobs', label: 'Annunci', note: 'Carriera e Flash', icon: JobsIcon, path: '/Annunci' },
  {
    id: 'received_applications',
    label: 'Candidature',
    note: 'Ricevute',
    icon: PeopleIcon,
    path: '/Candidature',
  },
] as const;

interface CompanyOverviewProps {
  /** Without them the tiles only hold their place. */
  stats?: CompanyHubReceipt['stats'];
  onNavigate?(path: string): void;
}

/**
 * A count missing from stats reads as 0, whereas missing stats give a non-breaking space and no
 * click handler.
 */
export function CompanyOverview({ stats, onNavigate }: CompanyOverviewProps) {
  return (
    <section aria-label="Panoramica aziendale" className="flex flex-col gap-3">
      <SectionHeading>Panoramica</SectionHeading>
      <div className="grid grid-cols-2 gap-3">
        {counters.map(({ id, path, ...tile }) => (
          <StatTile
            key={id}
            {...tile}
            value={stats ? formatNumber(stats[id] ?? 0) : '\u00a0'}
            onClick={stats && (() => onNavigate?.(path))}
          />
        ))}
      </div>
    </section>
  );
}
