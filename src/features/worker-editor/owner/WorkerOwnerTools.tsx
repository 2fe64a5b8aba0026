/*
 * Lists the management tiles of the owner's profile and hands them to the shared strip. Some tiles
 * open a dialog of the page through `open`, others call a handler that the route supplied. A tile
 * whose part, role or handler is lacking carries a falsy `onClick`.
 */
import {
  DocumentIcon,
  EditIcon,
  GrowthIcon,
  PrivateIcon,
  PublicIcon,
  SettingsIcon,
  ShowIcon,
  StarIcon,
  StatisticsIcon,
  VerifiedIcon,
} from '#ui/icons.ts';
import type { SharingPanel } from '#features/profile/sharing/visibility.records.ts';
import type { OwnerDialog, WorkerOwnerRuntime } from './owner.records.ts';
import { OwnerToolStrip, type OwnerToolTile } from '#features/profile/owner/OwnerToolStrip.tsx';

interface WorkerOwnerToolsProps {
  runtime: WorkerOwnerRuntime;
  isSaving: boolean;
  open(dialog: OwnerDialog): void;
}

export function WorkerOwnerTools({ runtime, isSaving, open }: WorkerOwnerToolsProps) {
  const { parts = {}, scope } = runtime;
  const isOwner = scope.role === 'owner';
  // Returns a handler, so building the rows opens nothing. Unlike `sharing`, it does not look at
  // `isSaving`.
  const opens = (dialog: OwnerDialog) => () => open(dialog);
  // Not disabled meanwhile: the closing sheet gives the focus back to its tile.
  const sharing = (panel: SharingPanel) => () => isSaving || open({ kind: 'sharing', panel });
  // The order here is the order of the tiles. With a role other than `owner`, Analisi and
  // Progressi get `false` even if their handlers exist; without `parts.cv`, the CV row gets
  // `undefined`.
  const rows: [string, string, OwnerToolTile['icon'], OwnerToolTile['onClick']][] = [
    ['Modifica', 'Dati principali', EditIcon, opens({ kind: 'quick', section: 'basic' })],
    ['Pubblicazione', 'Profilo e contenuti', PublicIcon, sharing('publication')],
    ['Privacy', 'Dati e recapiti', PrivateIcon, sharing('privacy')],
    ['Preferenze', 'Ascolti e collegamenti', SettingsIcon, sharing('preferences')],
    ['Anteprima', 'Come ti vedono gli altri', ShowIcon, runtime.onOpenPreview],
    ['Prove', 'Evidenze e verifiche', VerifiedIcon, parts.evidence && opens({ kind: 'evidence' })],
    ['CV', 'Percorso e PDF', DocumentIcon, parts.cv && opens({ kind: 'cv' })],
    ['Analisi', 'Dati e Skill Gap', StatisticsIcon, isOwner && runtime.onOpenAnalytics],
    ['Progressi', 'Completezza e traguardi', GrowthIcon, isOwner && runtime.onOpenProgress],
    ['Premium', 'Piani e funzioni', StarIcon, runtime.onOpenPremium],
  ];
  const tiles = rows.map(([label, subtitle, icon, onClick]) => ({
    label,
    subtitle,
    icon,
    onClick,
  }));
  return <OwnerToolStrip title="Gestisci il profilo" tiles={tiles} />;
}
