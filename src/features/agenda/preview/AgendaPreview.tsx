/*
 * Shows up to three coming events of an owner's agenda in a card, with a button to open the full
 * screen. The outer component waits for the owner role and an agenda key, then mounts the card
 * under that key, so a change of key starts a new store. The card reads the preview window through
 * the store, and `Upcoming` filters and sorts the snapshot as it renders.
 */
import { backendNow } from '#core/data/backendClock.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import { missing } from '#core/display/format.ts';
import { useToday } from '#core/hooks/useToday.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { AgendaIcon, TimeIcon } from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import type { AgendaService } from '../adapter/agenda.adapter.ts';
import type { AgendaSnapshot } from '../adapter/agenda.records.ts';
import { agendaDayLabel, agendaPreviewWindow, formatRomeTime } from '../adapter/clock.records.ts';
import { agendaKeyOf, useAgendaStore } from '../store/useAgendaStore.ts';

interface CardProps {
  acting: Acting;
  service: AgendaService;
  /** The profile is on screen. */
  active: boolean;
  onOpen(): void;
}

export default function AgendaPreview(
  props: CardProps & ScopeBinding & { authGeneration: number },
) {
  // False for any role but owner, and empty while `agendaKeyOf` has no key; both cases show the
  // waiting text.
  const key = props.scope.role === 'owner' && agendaKeyOf(props);
  if (!key) return <output className="text-muted">Verifica del profilo per l’agenda…</output>;
  return <AgendaPreviewCard key={key} {...props} />;
}

function AgendaPreviewCard({ service, acting, active, onOpen }: CardProps) {
  const { state } = useAgendaStore(active, () => ({
    service,
    acting,
    range: agendaPreviewWindow(),
  }));
  // An agenda already loaded stays visible under the error box and during a new read; the loading
  // sign is for the case without one.
  return (
    <SectionCard
      icon={AgendaIcon}
      eyebrow="Timeline privata"
      title="La tua Agenda"
      text="I prossimi impegni del contesto attivo."
      action={
        <Button size="sm" onClick={onOpen}>
          Apri
        </Button>
      }
    >
      {state.status === 'error' && (
        <ErrorBox unasked>Agenda non disponibile. Apri Agenda per riprovare.</ErrorBox>
      )}
      {state.status === 'loading' && !state.agenda && <Loading label="Caricamento Agenda" />}
      {state.agenda && <Upcoming agenda={state.agenda} />}
    </SectionCard>
  );
}

/**
 * The end is compared, not the start: at 10 an event from 9 to 11 is still listed. Equal starts
 * are ordered by id, so their order does not depend on the reply. `filter` makes a new array,
 * which keeps `sort` from reordering the store's snapshot.
 */
const nextThree = ({ events }: AgendaSnapshot) =>
  events
    .filter(({ end_date }) => Date.parse(end_date) >= backendNow())
    .sort((a, b) => Date.parse(a.start_date) - Date.parse(b.start_date) || a.id.localeCompare(b.id))
    .slice(0, 3);

function Upcoming({ agenda }: { agenda: AgendaSnapshot }) {
  // The returned value is not used; the hook is called for the new render when the day changes.
  useToday();
  const upcoming = nextThree(agenda);
  // Must be asked before the plain empty case: with `has_more` the list was cut, so coming events
  // may be among those left out.
  if (upcoming.length === 0 && agenda.has_more)
    return <p>Anteprima incompleta. Apri Agenda per vedere i prossimi impegni.</p>;
  if (upcoming.length === 0) {
    return (
      <div className="rounded-md bg-sunken p-3">
        <p className="font-semibold">Nessun impegno nelle prossime settimane</p>
        <p className="text-muted">
          Apri Agenda per aggiungere un evento o collegare il calendario.
        </p>
      </div>
    );
  }
  // An all-day event shows the `missing` sign in place of a time, and any source other than
  // `manual` is labelled as entered automatically.
  return (
    <div>
      <ul className="divide-y divide-line border-y border-line">
        {upcoming.map(({ id, start_date, all_day, title, source }) => (
          <li key={id} className="flex items-center gap-3 py-2.5">
            <div className="w-20 shrink-0">
              <p className="text-xs text-muted">{agendaDayLabel(start_date)}</p>
              <p className="font-semibold tabular-nums">
                {all_day ? missing : formatRomeTime(start_date)}
              </p>
            </div>
            <div className="min-w-0">
              <p className="truncate font-semibold">{title}</p>
              <p className="flex items-center gap-1 text-xs text-muted">
                <TimeIcon className="size-3.5" />
                {source === 'manual' ? 'Evento Agenda' : 'Inserito automaticamente'}
              </p>
            </div>
          </li>
        ))}
      </ul>
      <p className="mt-2 text-xs text-muted">Orari di Roma.</p>
    </div>
  );
}
