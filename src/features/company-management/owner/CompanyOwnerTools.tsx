/*
 * Builds the strip of tools for managing a company. Each tool is a short row, which is then mapped
 * to the tile object the strip takes. Most handlers pass `open` a dialog value, and a few call
 * straight into the runtime, such as the preview and the analytics.
 */
import { OwnerToolStrip, type OwnerToolTile } from '#features/profile/owner/OwnerToolStrip.tsx';
import {
  AgreementIcon,
  CompanyIcon,
  EditIcon,
  FilterIcon,
  type Icon,
  ImageIcon,
  MailIcon,
  PeopleIcon,
  PortfolioIcon,
  PrivateIcon,
  PublicIcon,
  SearchIcon,
  SecurityIcon,
  SettingsIcon,
  ShowIcon,
  StarIcon,
  StatisticsIcon,
  ValueIcon,
  VerifiedIcon,
} from '#ui/icons.ts';
import type { CompanySharingPanelKey } from '../sharing/sharing.records.ts';
import type { CompanySection } from './owner.records.ts';
import type { OwnerPage } from './useOwnerPage.ts';

/**
 * The fifth member is the permission. Leaving it out means the tile asks for none.
 */
type Row = [label: string, subtitle: string, Icon, OwnerToolTile['onClick'], isAllowed?: boolean];

/** Tiles are not disabled during a save: the closing sheet gives the focus back to its own. */
export function CompanyOwnerTools({ page: { runtime, permissions, open } }: { page: OwnerPage }) {
  const {
    can_edit_profile: profile,
    can_manage_identity: identity,
    can_manage_privacy: privacy,
  } = permissions;
  const sheet = (section: CompanySection) => () => open({ kind: 'section', section });
  // Three rows open the same sharing sheet, each at its own panel.
  const sharing = (panel: CompanySharingPanelKey) => () => open({ kind: 'sharing', panel });
  // A permission works in one of two ways here. In fifth place it disables the tile: 'Immagini'
  // without the edit permission keeps its handler and gets `disabled: true`. Placed before the
  // handler it removes the handler: 'Dati azienda' without the identity permission has a false
  // `onClick` and `disabled: false`. The reality row does the same when there is no reality
  // service.
  const rows: Row[] = [
    ['Modifica', 'Identità pubblica', EditIcon, () => open({ kind: 'quick' }), identity],
    ['Pubblicazione', 'Vetrina e contenuti', PublicIcon, sharing('publication'), privacy],
    ['Privacy', 'Stato e contatti', PrivateIcon, sharing('privacy'), privacy],
    ['Preferenze', 'Musica e proposte', SettingsIcon, sharing('preferences'), privacy],
    ['Personalizza', 'Ordine e card', FilterIcon, () => open({ kind: 'layout' }), identity],
    ['Anteprima', 'Profilo pubblico', ShowIcon, runtime.onOpenPreview],
    ['Verifica', 'Stato e dati legali', VerifiedIcon, sheet('verification')],
    ['CCNL', 'Contratti e visibilità', AgreementIcon, sheet('ccnl')],
    ['Team', 'Persone e accessi', PeopleIcon, sheet('team')],
    ['Cultura', 'Valori e ambiente', ValueIcon, sheet('culture'), profile],
    ['Progetti', 'Cosa state costruendo', PortfolioIcon, sheet('projects')],
    ['Ricerche', 'Figure e competenze', SearchIcon, sheet('needs')],
    ['Analisi', 'Performance aziendale', StatisticsIcon, runtime.onOpenAnalytics],
    [
      'Ririzud Izad',
      'Condizioni e impegni',
      SecurityIcon,
      runtime.realityService && sheet('reality'),
    ],
    ['Dati azienda', 'Sede e contatti', CompanyIcon, identity && sheet('identity')],
    ['Immagini', 'Logo e copertina', ImageIcon, sheet('brand'), profile],
    ['Richieste', 'Proposte ricevute', MailIcon, sheet('inbound')],
    ['Premium', 'Piani e funzioni', StarIcon, runtime.onOpenPremium],
  ];
  // The default of true replaces only a missing fifth member. A permission that is false stays
  // false and disables the tile.
  const tiles = rows.map(([label, subtitle, icon, onClick, isAllowed = true]) => ({
    label,
    subtitle,
    icon,
    onClick,
    disabled: !isAllowed,
  }));
  return <OwnerToolStrip overline="Area azienda" title="Gestisci il profilo" tiles={tiles} />;
}
