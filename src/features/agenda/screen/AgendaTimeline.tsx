/*
 * Renders the events of one agenda as a list of cards, with a warning above it when the agenda has
 * more than it holds and an empty state when there are none. The timeline decides how much of the
 * list to render and whether its buttons respond, and a memoized card turns one event into a date
 * tile, its times and its details. Pressing a button on an editable event hands an action and the
 * event id to onOpen; nothing is written from here.
 */
import { memo, useDeferredValue } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { AgendaIcon, DeleteIcon, EditIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { tinted, type Tone } from '#ui/tones.ts';
import {
  type AgendaEvent,
  type AgendaSnapshot,
  agendaVocabulary,
  type EventKind,
} from '../adapter/agenda.records.ts';
import { firstDayOf, formatAgendaUtc, formatRomePeriod } from '../adapter/clock.records.ts';
import type { Target } from '../store/store.records.ts';

/**
 * Kinds without an entry are allowed: the card falls back to 'sky' for them, so a new kind needs
 * no change here.
 */
const tones: Partial<Record<EventKind, Tone>> = {
  unavailable: 'red',
  blocked: 'grey',
  deadline: 'amber',
  meeting: 'violet',
  flash: 'orange',
};

/**
 * With 500 events the first render makes 20 cards and the deferred one adds the other 480. A
 * shorter list is complete at once.
 */
const firstScreens = 20;

interface AgendaTimelineProps {
  agenda: AgendaSnapshot;
  /**
   * When false it disables the fieldset around the list, which disables the native buttons inside.
   * The cards don't receive it, so a change here doesn't render them again.
   */
  canOpen: boolean;
  /** Must keep its identity, or every card is rendered again. */
  onOpen(target: Target): void;
}

export function AgendaTimeline({ agenda, canOpen, onOpen }: AgendaTimelineProps) {
  // A month may hold 500 events, which would keep a phone busy for seconds before the first shows.
  const isWhole = useDeferredValue(true, false);
  // The slice holds the same event objects under the same keys, so the cards already shown are
  // kept when the full list follows. Once the deferred value is true it stays so, and a later
  // agenda is rendered whole.
  const events = isWhole ? agenda.events : agenda.events.slice(0, firstScreens);
  return (
    <section aria-label="Timeline degli impegni" className="flex flex-col gap-3">
      <SectionHeading>I tuoi impegni</SectionHeading>
      {agenda.has_more && (
        <Note role="alert" tone="amber">
          Sono mostrati i primi 500 eventi. L’elenco è incompleto: scegli un altro mese per
          restringere il periodo.
        </Note>
      )}
      {agenda.events.length === 0 ? (
        <Card flush>
          <Empty icon={AgendaIcon} title="Nessun evento in questo mese." />
        </Card>
      ) : (
        <fieldset disabled={!canOpen} className="min-w-0">
          <ul aria-label="Eventi del mese" className="flex flex-col gap-3">
            {events.map((event) => (
              <AgendaEventCard key={event.id} event={event} onOpen={onOpen} />
            ))}
          </ul>
        </fieldset>
      )}
    </section>
  );
}

/**
 * The memo compares event and onOpen by identity. The browser also skips layout and paint for
 * cards far off screen, reserving 6rem for one until its real height is known, which keeps the
 * scrollbar roughly right.
 */
const AgendaEventCard = memo(function AgendaEventCard(props: {
  event: AgendaEvent;
  onOpen(target: Target): void;
}) {
  const { event, onOpen } = props;
  // The id is renamed to match the field of Target, so the handlers can pass it by shorthand. The
  // raw dates go into the dateTime attributes, and their UTC form is shown for all-day events too,
  // which have no line in Italian time.
  const { id: event_id, start_date, end_date, event_type } = event;
  const { weekday, day } = firstDayOf(event);
  return (
    <Card
      as="li"
      className="flex gap-3 [contain-intrinsic-size:auto_6rem] [content-visibility:auto]"
    >
      <div
        aria-hidden
        className={cx(
          'flex size-12 shrink-0 flex-col items-center justify-center rounded-md',
          tinted[tones[event_type] ?? 'sky'],
        )}
      >
        <span className="text-xs uppercase">{weekday}</span>
        <span className="text-lg leading-none font-bold">{day}</span>
      </div>
      <div className="min-w-0 grow wrap-anywhere">
        {event.can_edit && (
          <div className="float-right -mt-2 -mr-2 flex text-muted">
            <IconButton
              icon={EditIcon}
              label="Modifica evento"
              onClick={() => onOpen({ action: 'update_event', event_id })}
            />
            <IconButton
              icon={DeleteIcon}
              label="Elimina evento"
              onClick={() => onOpen({ action: 'delete_event', event_id })}
            />
          </div>
        )}
        <h3 className="font-semibold">{event.title}</h3>
        <p className="text-muted">
          {agendaVocabulary[event_type]}
          {event.all_day && ' · Tutto il giorno'}
          {event.source !== 'manual' && <StatusPill className="ml-2">Automatico</StatusPill>}
        </p>
        {!event.all_day && <p className="mt-1">{formatRomePeriod(event)} · ora italiana</p>}
        <p className="text-xs text-muted">
          <time dateTime={start_date}>{formatAgendaUtc(start_date)}</time>
          {' – '}
          <time dateTime={end_date}>{formatAgendaUtc(end_date)}</time> UTC
        </p>
        {event.location && <p className="text-xs text-muted">Luogo: {event.location}</p>}
        {event.description && <p className="mt-2 whitespace-pre-line">{event.description}</p>}
      </div>
    </Card>
  );
});
