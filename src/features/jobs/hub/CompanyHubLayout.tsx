/*
 * Lays out the company hub for the live screen and for its cached copy. companyHubTiles decides
 * which tiles exist, from the features and the right to manage; the layout then decides which of
 * them can be pressed. Whether the publish panel is open is the caller's state, and presses go
 * back to it through onTogglePublish and onNavigate. Without callbacks and ready it is a still
 * picture of the page.
 */
import type { ReactNode } from 'react';
import { AddIcon, ExpandIcon } from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { ActionTile } from '#ui/surfaces/ActionTile.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { type CompanyHubFeatures, companyHubTiles, type HubTile } from './CompanyHubTiles.tsx';

interface CompanyHubLayoutProps {
  companyName?: string;
  /**
   * Left out, it counts as no optional features, and the tiles that depend on them are not listed.
   */
  features?: CompanyHubFeatures;
  /** Until then nothing can be pressed. */
  ready?: boolean;
  readError?: boolean;
  canManage?: boolean;
  /**
   * While closed, the row names what can be published: 'Annuncio · Reel · Storia' with
   * ephemeralEnabled, just 'Annuncio' without it.
   */
  publishOpen?: boolean;
  onTogglePublish?(): void;
  onNavigate?(tile: HubTile): void;
  /** Beside the title. */
  commands?: ReactNode;
  /** Between the title and the shortcuts: figures, notices. */
  children?: ReactNode;
}

export function CompanyHubLayout(props: CompanyHubLayoutProps) {
  const { companyName, features = {}, ready, canManage = false, publishOpen, onNavigate } = props;
  const { publication, discovery, companyActions } = companyHubTiles(features, canManage);
  // A failed read settles the page as well, yet the tiles stay disabled, since they look at ready
  // alone.
  const isSettled = Boolean(ready || props.readError);
  // Serves all three groups. A write tile needs both ready and canManage, the other kinds only
  // ready. The full label stays the accessible name when a shorter title is shown: 'Talent Radar'
  // appears as 'Radar'.
  const tileOf = (tile: HubTile) => (
    <ActionTile
      key={tile.label}
      aria-label={tile.label}
      icon={tile.icon}
      title={tile.shortLabel ?? tile.label}
      text={tile.text}
      disabled={!ready || (tile.kind === 'write' && !canManage)}
      onClick={() => onNavigate?.(tile)}
    />
  );
  return (
    <Page isReady={isSettled}>
      <PageHeader
        eyebrow="Area Azienda"
        title={<span data-whole>{companyName || 'La tua azienda'}</span>}
        actions={props.commands}
      />
      {props.children}
      <section aria-label="Pubblica per l’azienda" className="flex flex-col gap-3">
        <ListRow
          start={<AddIcon />}
          end={<ExpandIcon className={publishOpen ? 'rotate-180' : undefined} />}
          title="Pubblica"
          text={
            publishOpen
              ? 'Scegli cosa condividere'
              : publication.map(({ label }) => label).join(' · ')
          }
          aria-expanded={publishOpen}
          disabled={!ready || !canManage}
          className="rounded-lg border border-line bg-surface"
          onClick={() => props.onTogglePublish?.()}
        />
        {publishOpen && <div className="grid grid-cols-3 gap-3">{publication.map(tileOf)}</div>}
      </section>
      <section aria-label="Scopri" className="flex flex-col gap-3">
        <SectionHeading>Scopri</SectionHeading>
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">{discovery.map(tileOf)}</div>
      </section>
      <section aria-label="La tua azienda" className="flex flex-col gap-3">
        <SectionHeading>La tua azienda</SectionHeading>
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-3">{companyActions.map(tileOf)}</div>
      </section>
    </Page>
  );
}
