/*
 * Lays out the work hub around slots: the caller supplies the search form, counters, opportunities
 * and saved jobs, while the layout orders them and builds the action and publish tiles. Two tables
 * hold the possible tiles and actions filters both, so what is offered follows from that one list.
 * A press goes up through onAction as the action's name, and where it leads is for the caller to
 * decide. The only state here is whether the publish panel is open. HubStatsTiles draws counters
 * for the matching slot.
 */
import { type ReactNode, useState } from 'react';
import type { WorkHubAction } from './savedHub.records.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { ActionTile } from '#ui/surfaces/ActionTile.tsx';
import {
  AddIcon,
  AgendaIcon,
  AgreementIcon,
  ExpandIcon,
  FlashIcon,
  type Icon,
  JobsIcon,
  MatchIcon,
  PeopleIcon,
  RetryIcon,
  SearchIcon,
  StoryIcon,
} from '#ui/icons.ts';
import { ListRow } from '#ui/lists/ListRow.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';

interface HubEntry {
  /**
   * Compared with the offered actions and used as the React key, so it must not repeat within a
   * table.
   */
  action: WorkHubAction;
  label: string;
  text: string;
  icon: Icon;
}

const tiles: readonly HubEntry[] = [
  { action: 'explore', label: 'Esplora', text: 'Opportunità', icon: SearchIcon },
  { action: 'people', label: 'Cerca', text: 'Persone e aziende', icon: PeopleIcon },
  { action: 'agenda', label: 'Agenda', text: 'Disponibilità', icon: AgendaIcon },
  { action: 'agreements', label: 'Accordi', text: 'Collaborazioni', icon: AgreementIcon },
  { action: 'matches', label: 'Suggerimenti', text: 'Proposte disponibili', icon: MatchIcon },
];
/**
 * Kept apart from the tiles above because these appear only in the publish panel. If none of them
 * is offered, the whole section is left out.
 */
const formats: readonly HubEntry[] = [
  { action: 'publish-job', label: 'Lavoro', text: 'Trova persone', icon: JobsIcon },
  { action: 'publish-reel', label: 'Reel', text: 'Video breve', icon: FlashIcon },
  { action: 'publish-story', label: 'Storia', text: 'Aggiornamento', icon: StoryIcon },
];

interface WorkHubLayoutProps {
  /** What is offered here. */
  actions: readonly WorkHubAction[];
  /** Without it nothing can be pressed. */
  onAction?(action: WorkHubAction): void;
  /**
   * Left out, the page counts as not ready. The tiles do not look at it: they depend on onAction.
   */
  ready?: boolean;
  refreshing?: boolean;
  /**
   * Left out, the refresh button is drawn but disabled.
   */
  onRefresh?(): void;
  searchContent?: ReactNode;
  statsContent?: ReactNode;
  /**
   * Brings its own heading. Those of the counters and the saved jobs are drawn by the layout, even
   * above an empty slot.
   */
  opportunitiesContent?: ReactNode;
  savedContent?: ReactNode;
  children?: ReactNode;
}

export function WorkHubLayout(props: WorkHubLayoutProps) {
  const { actions, onAction, ready, searchContent, statsContent } = props;
  const [isChoosing, setChoosing] = useState(false);
  // The table sets the order, not actions: ['agenda', 'explore'] gives Esplora and then Agenda. An
  // action without an entry, such as 'search', adds no tile.
  const offered = (entries: readonly HubEntry[]) =>
    entries.filter(({ action }) => actions.includes(action));
  const tileOf = ({ action, label, text, icon }: HubEntry) => (
    <ActionTile
      key={action}
      icon={icon}
      title={label}
      text={text}
      disabled={!onAction}
      className="sm:px-3"
      onClick={() => {
        // Runs for the tiles outside the panel too, so after any action the panel is closed if
        // this page stays mounted.
        setChoosing(false);
        onAction?.(action);
      }}
    />
  );
  // On narrow screens the action tiles stand in two columns, and a last one without a neighbour
  // spans both: five tiles make two pairs and a wide one. On wider screens they share a single
  // row.
  return (
    <Page isReady={ready ?? false}>
      <PageHeader eyebrow="Area Lavoro" title="Hub Lavoro" />
      {searchContent}
      <nav
        aria-label="Azioni Lavoro"
        className="grid grid-cols-2 gap-3 max-sm:*:last:odd:col-span-2 sm:auto-cols-fr sm:grid-flow-col sm:grid-cols-none sm:gap-2"
      >
        {offered(tiles).map(tileOf)}
      </nav>
      <section className="flex flex-col gap-3">
        <SectionHeading
          action={
            <IconButton
              icon={RetryIcon}
              label="Aggiorna attività"
              busy={props.refreshing}
              disabled={!props.onRefresh}
              onClick={props.onRefresh}
            />
          }
        >
          Le tue attività
        </SectionHeading>
        {statsContent}
      </section>
      {offered(formats).length > 0 && (
        <section className="flex flex-col gap-3">
          <ListRow
            start={<AddIcon />}
            end={<ExpandIcon className={isChoosing ? 'rotate-180' : undefined} />}
            title="Pubblica"
            text="Scegli il formato"
            aria-expanded={isChoosing}
            disabled={!onAction}
            className="rounded-lg border border-line bg-surface"
            onClick={() => setChoosing(!isChoosing)}
          />
          {isChoosing && (
            <div className="grid grid-cols-3 gap-3">{offered(formats).map(tileOf)}</div>
          )}
        </section>
      )}
      {props.opportunitiesContent}
      <section className="flex flex-col gap-3">
        <SectionHeading>Annunci salvati</SectionHeading>
        {props.savedContent}
      </section>
      {props.children}
    </Page>
  );
}

interface HubStat {
  id: string;
  label: string;
  /** Absent while it is not known. */
  value?: ReactNode;
  /**
   * Without it the tile is only a figure; with it, a transparent button covers the tile.
   */
  onOpen?(): void;
}

/**
 * The button is laid over the tile and not around it, so the tile's markup stays outside the
 * button; the relative wrapper confines it to its own tile. Its name comes from the label:
 * 'Annunci' gives 'Apri annunci'. A value of 0 is shown, since only null or undefined gives the
 * blank.
 */
export function HubStatsTiles({ items }: { items: readonly HubStat[] }) {
  return (
    <div className="grid grid-cols-3 gap-3">
      {items.map(({ id, label, value, onOpen }) => (
        <div key={id} className="relative grid min-w-0">
          <StatTile label={label} value={value ?? <span aria-hidden>&nbsp;</span>} />
          {onOpen && (
            <button
              type="button"
              aria-label={`Apri ${label.toLowerCase()}`}
              className="absolute inset-0"
              onClick={onOpen}
            />
          )}
        </div>
      ))}
    </div>
  );
}
