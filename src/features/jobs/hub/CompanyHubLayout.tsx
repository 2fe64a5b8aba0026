import type { ReactNode } from 'react';
import { ActionTile } from '#ui/surfaces/ActionTile.tsx';
import {
  CompanyIcon,
  type Icon,
  JobsIcon,
  MatchIcon,
  RadarIcon,
  SearchIcon,
  SettingsIcon,
  StatisticsIcon,
} from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';

export interface HubTile {
  label: string;
  path: string;
  /** A `write` tile is for those who manage the company. */
  kind: 'read' | 'write' | 'profile';
}

const texts: Readonly<Record<string, string>> = {
  Esplora: 'Annunci',
  'Cerca talenti': 'Persone',
  'Talent Radar': 'Talenti',
  'Smart Matches': 'Suggerimenti',
  Profilo: 'Pagina pubblica',
  Gestione: 'La tua azienda',
  Analytics: 'Statistiche',
};
const icons: Readonly<Record<string, Icon>> = {
  'Talent Radar': RadarIcon,
  'Smart Matches': MatchIcon,
  Profilo: CompanyIcon,
  Gestione: SettingsIcon,
  Analytics: StatisticsIcon,
};

interface CompanyHubLayoutProps {
  companyName?: string;
  ready: boolean;
  canManage: boolean;
  publication: readonly { label: string }[];
  discovery: readonly HubTile[];
  companyActions: readonly HubTile[];
  onNavigate(tile: HubTile): void;
  onPublish(): void;
  /** Between the title and the shortcuts: figures, notices. */
  children?: ReactNode;
}

export function CompanyHubLayout(props: CompanyHubLayoutProps) {
  const { companyName, ready, canManage, publication, onNavigate } = props;
  const tilesOf = (tiles: readonly HubTile[]) => (
    <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">
      {tiles.map((tile) => (
        <ActionTile
          key={tile.label}
          icon={icons[tile.label] ?? SearchIcon}
          title={tile.label}
          text={texts[tile.label]}
          disabled={!ready || (tile.kind === 'write' && !canManage)}
          onClick={() => onNavigate(tile)}
        />
      ))}
    </div>
  );
  return (
    <div
      data-persistent-page-ready={ready || undefined}
      className="mx-auto flex w-full max-w-170 flex-col gap-6 p-4"
    >
      <header>
        <p className="text-2xs font-bold text-muted uppercase">Area Azienda</p>
        <h1 className="truncate text-xl font-bold">{companyName || 'La tua azienda'}</h1>
      </header>
      {props.children}
      <section aria-label="Pubblica per l’azienda">
        <ListRow
          start={<JobsIcon />}
          title="Pubblica"
          text={publication.map(({ label }) => label).join(' · ')}
          disabled={!ready || !canManage}
          className="rounded-lg border border-line bg-surface"
          onClick={props.onPublish}
        />
      </section>
      <section aria-label="Scopri" className="flex flex-col gap-3">
        <SectionHeading>Scopri</SectionHeading>
        {tilesOf(props.discovery)}
      </section>
      <section aria-label="La tua azienda" className="flex flex-col gap-3">
        <SectionHeading>La tua azienda</SectionHeading>
        {tilesOf(props.companyActions)}
      </section>
    </div>
  );
}
