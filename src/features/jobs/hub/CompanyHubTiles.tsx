/*
 * Builds the three groups of tiles for the company hub as plain data. Features, and for one tile
 * canManage too, decide what is listed. The kind is left to others: the layout disables write
 * tiles for those who may not manage, and the screen routes profile tiles apart.
 */
import {
  AgreementIcon,
  CompanyIcon,
  FlashIcon,
  type Icon,
  JobsIcon,
  MatchIcon,
  PeopleIcon,
  RadarIcon,
  SearchIcon,
  SettingsIcon,
  StatisticsIcon,
  StoryIcon,
} from '#ui/icons.ts';

export interface HubTile {
  label: string;
  text?: string;
  /** Shown in place of the label, which still names the button. */
  shortLabel?: string;
  icon: Icon;
  /**
   * May carry a query of its own, as the reel tile's does. A profile path must not, because the
   * screen appends '?companyId=' to it.
   */
  path: string;
  /** A `write` tile is for those who manage the company. */
  kind: 'read' | 'write' | 'profile';
}

/** What not every backend or role has. */
export interface CompanyHubFeatures {
  ephemeralEnabled?: boolean;
  agreementsEnabled?: boolean;
  /**
   * Not enough by itself: the company summary is listed only with canManage as well.
   */
  companyIntelligenceEnabled?: boolean;
}

const tile = (kind: HubTile['kind'], label: string, path: string, icon: Icon, text?: string) =>
  ({ kind, label, path, icon, text }) satisfies HubTile;
/**
 * An undefined flag counts as off. The empty array spreads to nothing, so the neighbouring tiles
 * keep their order.
 */
const onlyIf = (isListed: boolean | undefined, ...tiles: HubTile[]) => (isListed ? tiles : []);

/**
 * Without features or the right to manage the groups hold 1, 4 and 3 tiles; with everything on, 3,
 * 4 and 5. Write tiles other than the summary stay listed without that right, for the layout to
 * disable.
 */
export function companyHubTiles(
  features: CompanyHubFeatures,
  canManage: boolean,
): Record<'publication' | 'discovery' | 'companyActions', HubTile[]> {
  return {
    publication: [
      tile('write', 'Annuncio', '/NuovaRichiesta', JobsIcon),
      ...onlyIf(
        features.ephemeralEnabled,
        tile('write', 'Reel', '/CreaReel?returnTo=Azienda', FlashIcon),
        tile('write', 'Storia', '/CreaStory?returnTo=Azienda', StoryIcon),
      ),
    ],
    discovery: [
      tile('read', 'Esplora', '/Esplora', SearchIcon, 'Annunci'),
      tile('read', 'Cerca talenti', '/Cerca', PeopleIcon, 'Persone'),
      {
        ...tile('write', 'Talent Radar', '/TalentRadar', RadarIcon, 'Talenti'),
        shortLabel: 'Radar',
      },
      tile('write', 'Smart Matches', '/SmartMatches', MatchIcon, 'Suggerimenti'),
    ],
    companyActions: [
      tile('profile', 'Profilo', '/ProfiloAzienda', CompanyIcon, 'Pagina pubblica'),
      tile('write', 'Gestione', '/GestioneAzienda', SettingsIcon, 'La tua azienda'),
      tile('write', 'Analytics', '/AnalyticsAzienda', StatisticsIcon, 'Statistiche'),
      ...onlyIf(
        features.agreementsEnabled,
        tile('read', 'Accordi', '/Accordi', AgreementIcon, 'I tuoi accordi'),
      ),
      ...onlyIf(
        features.companyIntelligenceEnabled && canManage,
        tile(
          'write',
          'Riepilogo aziendale',
          '/CompanyIntelligence',
          StatisticsIcon,
          'Dati della tua azienda',
        ),
      ),
    ],
  };
}
