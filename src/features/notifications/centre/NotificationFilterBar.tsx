/*
 * Offers the two sets of filter controls above the timeline: chips by source with their counts,
 * and a bar with quick states and a panel for finer filters. Both are controlled by the parent,
 * receiving the filters and reporting partial changes; the bar itself keeps only whether its panel
 * is open. Source and type are tied, since the types on offer come from the chosen source, so a
 * change of source also resets the type.
 */
import { useId, useState } from 'react';
import type { InboxItem } from '#core/routing/notificationLinks.ts';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { FilterIcon, StarIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Dot } from '#ui/marks/Dot.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { categoryIcons } from './CategoryLook.tsx';
import {
  filterNotifications,
  hasAdvancedFilter,
  noAdvancedFilters,
  noFilters,
  type NotificationFilters,
} from './filters.records.ts';
import {
  categoryById,
  notificationTypeLabel,
  shortLabel,
  summarizeNotificationCategories,
} from './model.records.ts';

interface FilterProps {
  /**
   * The list before filtering. Counts and types are worked out from it, so they do not shrink as
   * filters are set.
   */
  items: readonly InboxItem[];
  filters: NotificationFilters;
  /**
   * Carries just the fields that change; the parent merges them into the rest.
   */
  onChange(change: Partial<NotificationFilters>): void;
}

/**
 * One toggle per category that summarizeNotificationCategories returns, with its total. When
 * nothing can be counted the chips stay in place but show a dash instead of a number, and the
 * label says the count is unavailable.
 */
export function SourceChips({
  items,
  filters,
  isCounted,
  onChange,
}: FilterProps & { isCounted: boolean }) {
  // Disabling the fieldset disables the buttons within it, so they need no flag of their own.
  return (
    <fieldset
      aria-label="Sorgenti dei segnali"
      disabled={!isCounted}
      data-swipe-ignore
      className="min-w-0"
    >
      <div className="relative flex gap-2 overflow-x-auto pb-1">
        {summarizeNotificationCategories(items).map((category) => {
          const { id, label, total, unread } = category;
          const Sign = categoryIcons[id];
          // Decides what a press means: the chosen chip goes back to all, another one takes over.
          // A type left from the previous source might match nothing in the new one, hence the
          // reset to all in the same change.
          const isChosen = filters.sourceId === id;
          return (
            <button
              key={id}
              type="button"
              aria-label={`${label}: ${isCounted ? total : 'non disponibile'}`}
              aria-pressed={isChosen}
              onClick={() => onChange({ sourceId: isChosen ? 'all' : id, type: 'all' })}
              className={cx(
                'ql-press min-w-22 shrink-0 rounded-md border px-3 py-2 text-left disabled:opacity-50',
                isChosen ? 'border-accent bg-sky-tint text-sky-ink' : 'border-line bg-surface',
              )}
            >
              <span className="flex items-center gap-1.5 text-base font-bold tabular-nums">
                <Sign className={cx('size-4', !isChosen && 'text-muted')} />
                {isCounted ? total : '—'}
                {isCounted && unread > 0 && (
                  <Dot label="Contiene segnali da leggere" className="ml-auto" />
                )}
              </span>
              <span className={cx('block text-xs', !isChosen && 'text-muted')}>
                {shortLabel(category)}
              </span>
            </button>
          );
        })}
      </div>
    </fieldset>
  );
}

/**
 * The constant assertion keeps the values as literals, so a value unknown to the filter does not
 * compile when passed to onChange.
 */
const quickStates = [
  ['all', 'Tutti'],
  ['unread', 'Non letti'],
  ['action', 'Da gestire'],
] as const;
const periods = [
  ['all', 'Sempre'],
  ['today', 'Oggi'],
  ['7d', '7 giorni'],
  ['30d', '30 giorni'],
] as const;
/**
 * Set in the panel as advancedState, a field apart from quickState, though both know the value
 * unread.
 */
const states = [
  ['all', 'Qualsiasi'],
  ['read', 'Letti'],
  ['unread', 'Non letti'],
] as const;

/**
 * The panel exists only while open, but its filters stay with the parent. The dot on the button
 * therefore tells of active filters also when the panel is closed, and a chosen source has its own
 * removable chip below.
 */
export function NotificationFilterBar({ items, filters, onChange }: FilterProps) {
  // Links the button to the panel it opens, with an id that stays unique if the bar is drawn
  // twice.
  const panelId = useId();
  const [isOpen, setOpen] = useState(false);
  const { sourceId, quickState, importantOnly } = filters;
  // Also decides whether the reset button appears; that reset sends noAdvancedFilters, not the
  // full noFilters.
  const isNarrowed = hasAdvancedFilter(filters);
  // Applies the source alone, with the other filters at rest. Were the chosen type applied too, it
  // would be the only option left and no other could be picked. The set keeps first-seen order, so
  // items of types A, B, A give A, B. With fewer than two types the group is not drawn.
  const types = [
    ...new Set(filterNotifications(items, { ...noFilters, sourceId }).map(({ type }) => type)),
  ];
  return (
    <section aria-label="Filtri Segnali" className="flex flex-col gap-3">
      <div className="flex flex-wrap gap-1.5">
        {quickStates.map(([value, text]) => (
          <Chip
            key={value}
            selected={quickState === value}
            onClick={() => onChange({ quickState: value })}
          >
            {text}
          </Chip>
        ))}
        <Chip
          icon={FilterIcon}
          aria-expanded={isOpen}
          aria-controls={panelId}
          className="ml-auto"
          onClick={() => setOpen(!isOpen)}
        >
          Filtra {isNarrowed && <Dot label="Filtri attivi" />}
        </Chip>
      </div>
      {isOpen && (
        <Card id={panelId} className="flex flex-col gap-3">
          <div className="flex min-h-9 items-center justify-between">
            <p className="text-base font-semibold">Filtra la Timeline</p>
            {isNarrowed && (
              <Button size="sm" variant="plain" onClick={() => onChange(noAdvancedFilters)}>
                Azzera
              </Button>
            )}
          </div>
          <NotificationFilterGroup
            label="Periodo"
            options={periods}
            value={filters.period}
            onChange={(period) => onChange({ period })}
          />
          <NotificationFilterGroup
            label="Stato"
            options={states}
            value={filters.advancedState}
            onChange={(advancedState) => onChange({ advancedState })}
          />
          <Chip
            icon={StarIcon}
            className="self-start"
            selected={importantOnly}
            onClick={() => onChange({ importantOnly: !importantOnly })}
          >
            Importanti
          </Chip>
          {types.length > 1 && (
            <NotificationFilterGroup
              label="Tipo"
              options={[
                ['all', 'Tutti'],
                ...types.map((type) => [type, notificationTypeLabel(type)] as const),
              ]}
              value={filters.type}
              onChange={(type) => onChange({ type })}
            />
          )}
        </Card>
      )}
      {sourceId !== 'all' && (
        <Chip
          tone="sky"
          className="self-start"
          removeLabel="Rimuovi filtro metrica"
          onRemove={() => onChange({ sourceId: 'all', type: 'all' })}
        >
          {categoryById(sourceId).label}
        </Chip>
      )}
    </section>
  );
}

/**
 * V ties options, value and handler together: with the periods, onChange can only receive one of
 * their four values.
 */
interface GroupProps<V extends string> {
  label: string;
  options: readonly (readonly [value: V, text: string])[];
  value: V;
  onChange(value: V): void;
}

/**
 * A single choice drawn as chips. Exactly the option equal to value is marked, and pressing it
 * again reports the same value instead of clearing it; going back is done through the option for
 * all.
 */
function NotificationFilterGroup<V extends string>({
  label,
  options,
  value,
  onChange,
}: GroupProps<V>) {
  return (
    <fieldset className="flex min-w-0 flex-wrap gap-1.5">
      <legend className="mb-1.5 text-xs font-semibold text-muted">{label}</legend>
      {options.map(([option, text]) => (
        <Chip key={option} selected={option === value} onClick={() => onChange(option)}>
          {text}
        </Chip>
      ))}
    </fieldset>
  );
}
