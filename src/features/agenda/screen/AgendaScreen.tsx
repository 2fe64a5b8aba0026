/*
 * Puts the agenda page together from a store, a draft and, where the live agenda is lacking, a
 * saved copy. The store supplies the month, the events and the state of the running command;
 * `useAgendaDraft` works on that same store, and its `open` is shared by the header, the timeline
 * and the weekly availability. A locked command or an open draft holds the month still. The
 * Calendar panel reports back through `onSynced`, which reads the agenda again.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useParkable } from '#core/hooks/useParkable.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { useByClock } from '#core/hooks/useToday.ts';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { PreviousResultsPanel } from '#storage/presentation/PreviousResultsPanel.tsx';
import { useSecondaryPresentation } from '#storage/presentation/useSecondaryPresentation.ts';
import { Button } from '#ui/commands/Button.tsx';
import { AddIcon, RetryIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import type { AgendaWindow } from '../adapter/agenda.records.ts';
import type { AgendaService } from '../adapter/agenda.adapter.ts';
import { agendaMonthWindow, formatUtcMonth } from '../adapter/clock.records.ts';
import type { GoogleCalendarService } from '../google-calendar/calendar.records.ts';
import { GoogleCalendarPanel } from '../google-calendar/GoogleCalendarPanel.tsx';
import { formKeyOf, isLocked } from '../store/store.records.ts';
import { useAgendaStore } from '../store/useAgendaStore.ts';
import { AgendaHeader } from './AgendaHeader.tsx';
import { AgendaTimeline } from './AgendaTimeline.tsx';
import { OpenDraft } from './OpenDraft.tsx';
import { firstMonth, useAgendaDraft } from './useAgendaDraft.ts';
import { WeeklyAvailabilitySection } from './WeeklyAvailabilitySection.tsx';
import { savedAgenda } from '../adapter/savedAgenda.records.ts';

export interface AgendaRuntime extends ScreenRuntime {
  service: AgendaService;
  googleCalendarService: GoogleCalendarService | null;
  foreground: boolean;
  canParkRef: ParkRef;
  agendaSearch: string;
  /**
   * Tells one navigation from the next, so the same `agendaSearch` can scroll to the calendar
   * again.
   */
  agendaNavigationKey: string;
}

type AgendaScreenProps = AgendaRuntime & { lifetimeKey: string };

export function AgendaScreen(props: AgendaScreenProps) {
  const { service, acting, accountId, authGeneration, scope, foreground } = props;
  const formKey = formKeyOf(acting);
  const { state, store, isOperable } = useAgendaStore(foreground, () => ({
    service,
    acting,
    range: firstMonth(formKey),
  }));
  const { agenda, status, isReading, range, mutation } = state;
  const drafting = useAgendaDraft(store, state, formKey);
  const { draft, canOpen } = drafting;
  const { open } = useStable({ open: drafting.open });
  // While it holds, the arrows and the reload button are disabled and the month does not follow
  // the clock.
  const locked = isLocked(mutation);
  const reload = () => void store.retry();

  // An unconfirmed command or a half-written event would be forgotten with the screen. The question
  // before a deletion goes: it would stay open over the next page.
  const isAsking = draft?.action === 'delete_event';
  // After a refused right no command is taken here any more: whoever comes back begins anew.
  const isOver = isAsking || mutation === 'forbidden';
  // With a half-written event the screen can be parked even during a read; with no draft and no
  // lock the agenda has to be `ready`.
  useParkable(props.canParkRef, !isOver && (locked || draft !== null || status === 'ready'));

  const saved = useSecondaryPresentation({
    ...{ accountId, authGeneration, scope, foreground },
    lease: props.presentationCache,
    results: savedAgenda,
    filters: { ...range, timezone: 'UTC' },
    response: agenda,
    ready: agenda !== null,
    denied: state.cacheDenied || mutation === 'forbidden',
    // Compared by reference: once the store holds another agenda object, even one with equal
    // contents, the answer is refused by throwing.
    validateCanonical(answer) {
      if (answer !== store.getSnapshot().agenda) throw new Error('AGENDA_RECEIPT_RETIRED');
      return answer;
    },
  });
  // The copy stands in until the store has read, and again after an error; a successful read hides
  // it.
  const copy = !state.wasRead || status === 'error' ? saved : null;
  // An error settles the page too. During a reload the agenda already held keeps it settled, so
  // the placeholders do not return.
  const isSettled = agenda !== null || status === 'error';
  // Waits for the copy to go, because the section is hidden beside it and could be neither
  // scrolled to nor focused.
  const calendar = useCalendarLink(props, isOperable && isSettled && !copy);

  useCurrentMonth(range, locked || draft !== null, store.setRange);

  function move(months: number): void {
    const next = agendaMonthWindow(range.start, months);
    // `agendaMonthWindow` may yield no window, and then the month on screen stays.
    if (next) store.setRange(next);
  }

  // The Calendar section is hidden beside a copy but stays mounted, so its panel keeps its state.
  // `onSynced` asks the store at the moment of the call, since `locked` from this render may be
  // out of date, and skips the reload while a command is locked.
  return (
    <Page
      aria-label="Agenda del profilo"
      isReady={isSettled}
      data-ui-navigation-ready={isSettled || copy !== null || undefined}
    >
      <AgendaHeader
        contextType={acting.context_type}
        monthTitle={formatUtcMonth(range.start)}
        agenda={agenda}
        hasSummary={!copy}
        // In another month the edited event is gone, and its draft with it.
        canMove={!locked && !draft?.event_id}
        onMove={move}
        createAction={
          agenda?.write_access.can_manage_events && (
            <Button
              size="sm"
              variant="filled"
              icon={AddIcon}
              disabled={!canOpen}
              onClick={() => open({ action: 'create_event' })}
            >
              Nuovo evento
            </Button>
          )
        }
      />
      <OpenDraft {...drafting} isCompany={acting.context_type === 'company'} />

      {status === 'error' && copy && (
        <ErrorBox unasked retryLabel="Verifica Agenda aggiornata" busy={isReading} onRetry={reload}>
          Aggiornamento non disponibile. La copia salvata resta in sola lettura.
        </ErrorBox>
      )}
      {/* Of a change elsewhere the draft tells, and the agenda itself is still there. */}
      {status === 'error' && !copy && !(draft && mutation === 'conflict') && (
        <ErrorBox unasked busy={isReading} onRetry={reload}>
          Agenda non disponibile. Verifica la sessione e riprova.
        </ErrorBox>
      )}
      <PreviousResultsPanel value={copy} busy={status === 'loading'} />
      {!isSettled && !copy && <Waiting isOperable={isOperable} />}
      {agenda && <AgendaTimeline agenda={agenda} canOpen={canOpen} onOpen={open} />}
      {agenda?.capabilities.availability_schedule && (
        <WeeklyAvailabilitySection
          agenda={agenda}
          canOpen={canOpen}
          onEdit={() => open({ action: 'save_schedule' })}
        />
      )}

      <section
        ref={calendar}
        tabIndex={-1}
        hidden={copy !== null}
        aria-label="Collegamenti Google Calendar"
        className="outline-none"
      >
        <GoogleCalendarPanel
          {...{ acting, range, agenda }}
          service={props.googleCalendarService}
          lifetimeKey={props.lifetimeKey}
          isOwner={scope.role === 'owner'}
          foreground={isOperable}
          onSynced={() => isLocked(store.getSnapshot().mutation) || reload()}
        />
      </section>
      {!copy && (
        <Button
          variant="plain"
          icon={RetryIcon}
          className="self-center"
          disabled={locked}
          busy={isReading}
          onClick={reload}
        >
          Ricarica agenda
        </Button>
      )}
    </Page>
  );
}

const startOfMonth = () => agendaMonthWindow(new Date())!.start;

/** Whoever looks at the present month sees the next one once it has begun, but nothing half-written goes. */
function useCurrentMonth(
  shown: AgendaWindow,
  isHeld: boolean,
  show: (month: AgendaWindow) => void,
): void {
  const present = useByClock(startOfMonth);
  // The month last taken for the present one, needed to tell whether the reader was looking at it
  // when the next began.
  const last = useRef(present);
  // An effect event sees the newest `shown` and `show` without making them dependencies, so
  // browsing to another month does not start the effect.
  const follow = useEffectEvent(() => {
    // If March is shown when April begins, the page moves to April; whoever is looking at January
    // stays there.
    if (shown.start === last.current) show(agendaMonthWindow(present)!);
    last.current = present;
  });
  useEffect(() => {
    // While held, `last` keeps the old month. On release the two still differ, so the change is
    // caught up then.
    if (!isHeld && last.current !== present) follow();
  }, [isHeld, present]);
}

/**
 * In the background the note takes the place of the skeletons, which would suggest a read under
 * way.
 */
function Waiting({ isOperable }: { isOperable: boolean }) {
  if (!isOperable) return <Note>Agenda sospesa mentre l’app non è attiva.</Note>;
  return (
    <Loading label="Lettura dell’agenda…" className="flex flex-col gap-3">
      {[1, 2, 3].map((key) => (
        <Skeleton key={key} className="h-24" />
      ))}
    </Loading>
  );
}

/** `?section=calendar` scrolls to the calendar, once for each navigation. */
function useCalendarLink({ agendaSearch, agendaNavigationKey }: AgendaRuntime, isReady: boolean) {
  const section = useRef<HTMLElement>(null);
  const handled = useRef<string>(null);
  useEffect(() => {
    // Repeated parameters are joined with a comma, so `section` given twice does not match, even
    // if one of them is `calendar`.
    const isAsked = new URLSearchParams(agendaSearch).getAll('section').join() === 'calendar';
    // The navigation is marked as handled after this test, so a request that comes before the page
    // is ready is met once it is.
    if (!isReady || !isAsked || handled.current === agendaNavigationKey) return;
    handled.current = agendaNavigationKey;
    section.current?.scrollIntoView?.({ block: 'start', behavior: 'instant' });
    // The section takes focus by script through its `tabIndex` of -1; `preventScroll` keeps the
    // position just reached.
    section.current?.focus({ preventScroll: true });
  }, [agendaSearch, agendaNavigationKey, isReady]);
  return section;
}
