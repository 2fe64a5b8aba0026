/*
 * Lays out the settings page: a list of group buttons beside the panel of the group that the
 * destination names. The choice is not held here: a click goes out through `onChoose`, and the
 * page changes when a new destination comes back in the props. What is held is the list of groups
 * visited so far, which decides whose panel content is mounted. When the destination also names a
 * section, an effect finds the matching `SettingsSection` in the page and moves focus to it.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { landOn } from '#core/page/landing.ts';
import type { SettingsGroup } from '#core/routing/paths.ts';
import { cx } from '#ui/cx.ts';
import {
  CompanyIcon,
  DocumentIcon,
  HelpIcon,
  type Icon,
  LightIcon,
  LinkIcon,
  NextIcon,
  NotificationsIcon,
  PersonIcon,
  SecurityIcon,
} from '#ui/icons.ts';
import { OpeningSuspense } from '#ui/lazyView.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import type { SettingsGroupRow } from './settings.records.ts';

interface SettingsOrganizerProps {
  groups: readonly SettingsGroupRow[];
  panels: Record<SettingsGroup, ReactNode>;
  destination: { group: SettingsGroup; section: string | null };
  /**
   * Used solely to rerun the focusing effect: with a new key, the same group and section are
   * looked up and focused again.
   */
  navigationKey: string;
  contextLabel: string;
  /** The person came back through the history: the layout restores the scroll position. */
  restorePosition: boolean;
  /**
   * Must lead to a new `destination`, since a click changes nothing in this component by itself.
   */
  onChoose(group: SettingsGroup): void;
}

/**
 * Typed as a full record, so a group added to `SettingsGroup` without an icon fails type checking.
 */
const icons: Record<SettingsGroup, Icon> = {
  account: SecurityIcon,
  profile: PersonIcon,
  connections: LinkIcon,
  notifications: NotificationsIcon,
  preferences: LightIcon,
  data: DocumentIcon,
  support: HelpIcon,
  company: CompanyIcon,
};

/** The index of groups beside one group's panel. A visited panel stays mounted, with what was typed. */
export function SettingsOrganizer(props: SettingsOrganizerProps) {
  const { groups, panels, destination, navigationKey, contextLabel, restorePosition } = props;
  const rowOf = (group: SettingsGroup) => groups.find(({ id }) => id === group);
  // A group may be absent from `groups`, as `company` is when its row is filtered out. The page
  // then falls back to `notifications`, whose row must therefore stay in the list.
  const active = rowOf(destination.group) ?? rowOf('notifications')!;
  const [visited, setVisited] = useState([active.id]);
  // Setting state during render makes React render again before it commits, so the newly active
  // panel is mounted in the same commit and the effect below can find its sections. The `includes`
  // guard stops this from looping. For example, going from `account` to `data` turns `['account']`
  // into `['account', 'data']`, and going back adds nothing.
  if (!visited.includes(active.id)) setVisited([...visited, active.id]);

  const root = useRef<HTMLDivElement>(null);
  const heading = useRef<HTMLHeadingElement>(null);
  const { section } = destination;
  useEffect(() => {
    // Focusing a section after a history return would compete with the restored scroll position,
    // so that case leaves here, as does a destination without a section.
    if (restorePosition || !section) return;
    const page = root.current!;
    const place = page.querySelector<HTMLElement>(`[data-settings-section="${section}"]`);
    // A section may not be rendered, for instance when its guest panel is null; the group heading
    // then takes the focus. `preventScroll` keeps the focus call from scrolling, and the move to
    // the place is left to `landOn`, whose return value becomes the cleanup of this effect.
    (place ?? heading.current)?.focus({ preventScroll: true });
    return place ? landOn(place, page) : undefined;
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- the same link followed again leads there again
  }, [active.id, section, navigationKey, restorePosition]);

  return (
    <Page
      wide
      ref={root}
      aria-label="Impostazioni"
      className="min-[800px]:grid min-[800px]:grid-cols-[250px_minmax(0,1fr)] min-[800px]:items-start"
    >
      <div className="col-span-full">
        <PageHeader
          title="Impostazioni"
          text="Il tuo account e il profilo attivo, con controlli distinti."
        />
        {contextLabel && <p className="mt-1 font-semibold">{contextLabel}</p>}
      </div>

      <nav
        aria-label="Gruppi Impostazioni"
        className="grid gap-2 min-[360px]:grid-cols-2 min-[800px]:grid-cols-1"
      >
        {groups.map(({ id, label }) => {
          // JSX needs a capitalised variable to render a component chosen at run time.
          const Sign = icons[id];
          const isActive = id === active.id;
          return (
            <button
              key={id}
              type="button"
              aria-current={isActive ? 'page' : undefined}
              aria-controls={`settings-group-${id}`}
              onClick={() => props.onChoose(id)}
              className={cx(
                'ql-press flex min-h-12 min-w-0 items-center gap-2 rounded-md border py-1.5 pr-1.5 pl-3 text-left text-xs font-semibold sm:text-sm',
                isActive ? 'border-transparent bg-sky-tint text-sky-ink' : 'border-line bg-surface',
              )}
            >
              <Sign className={cx('size-4.5 shrink-0', !isActive && 'text-muted')} />
              <span className="min-w-0 grow">{label}</span>
              <NextIcon className="size-4 shrink-0 opacity-60" />
            </button>
          );
        })}
      </nav>

      <div className="min-w-0">
        <h2 ref={heading} tabIndex={-1} className="text-lg font-semibold outline-none">
          {active.label}
        </h2>
        <p className="mb-4 text-pretty text-muted">{active.description}</p>
        {groups.map(({ id, label }) => (
          <section
            key={id}
            id={`settings-group-${id}`}
            data-settings-panel={id}
            aria-label={label}
            hidden={id !== active.id}
            inert={id !== active.id}
          >
            <div className="flex flex-col gap-3">{visited.includes(id) && panels[id]}</div>
          </section>
        ))}
      </div>
    </Page>
  );
}

/** A place that an address can name. It is there at once, even while its content is loading. */
export function SettingsSection({ name, children }: { name?: string; children: ReactNode }) {
  // The attribute and `tabIndex` sit on the wrapper outside the suspense boundary, because the
  // organizer's effect looks for the element once and must be able to focus it before the children
  // are ready. Without a `name` the attribute is left out, so no destination can match the
  // section.
  return (
    <div
      data-settings-section={name}
      tabIndex={-1}
      className="scroll-mt-20 rounded-lg outline-none"
    >
      <OpeningSuspense fallback={<Loading />}>{children}</OpeningSuspense>
    </div>
  );
}
