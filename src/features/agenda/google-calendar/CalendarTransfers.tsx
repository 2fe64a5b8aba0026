/*
 * Shows what can be done with a connected calendar: import the displayed period, export a single
 * manual event, and read the imported events. Import and export each build an intent and pass it
 * to onCommand; neither sends anything itself. Both keep their consent in local state, and locked
 * holds back their controls while other work is open. The agenda supplies the events for export
 * and tells whether sharing busy times is possible at all.
 */
import { useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { DownloadIcon, PrivateIcon, UploadIcon } from '#ui/icons.ts';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import type { AgendaEvent, AgendaSnapshot, AgendaWindow } from '../adapter/agenda.records.ts';
import { formatExternalPeriod } from '../adapter/clock.records.ts';
import type { CalendarCommand, CalendarIntent, CalendarView } from './calendar.records.ts';

interface TransferProps {
  view: CalendarView;
  /**
   * The command still without a confirmed outcome. If it is an import, its own sharing choice is
   * displayed instead of the local one.
   */
  pending: CalendarCommand | null;
  /**
   * Its start and end become the limits of the import.
   */
  range: AgendaWindow;
  /**
   * May be null; then there is nothing to export and busy times cannot be shared.
   */
  agenda: AgendaSnapshot | null;
  isWorker: boolean;
  locked: boolean;
  onCommand(intent: CalendarIntent): void;
}

/** What a connected calendar offers. */
export function CalendarTransfers(props: TransferProps) {
  return (
    <>
      <p>
        Gli eventi importati restano visibili solo a te e non vengono aggiunti all’Agenda condivisa.
      </p>
      <p className="text-muted">
        Eventi privati presenti: {props.view.events.length}. Nessun aggiornamento automatico è
        attivo.
      </p>
      <Import {...props} />
      <div className="-mx-4 divide-y divide-line border-y border-line">
        <Export {...props} />
        <Imported {...props} />
      </div>
    </>
  );
}

/**
 * While an import is pending the checkbox shows the consent that went out with that command, so
 * the display cannot differ from what would be retried. Otherwise it shows the choice for the next
 * import.
 */
function Import({ view, pending, range, agenda, isWorker, locked, onCommand }: TransferProps) {
  const [wantsToShare, setWantsToShare] = useState(false);
  // A missing agenda counts as no public summary, so sharing stays off until the summary is known
  // to be public.
  const canShare = agenda?.summary.public_summary_enabled === true;
  // The tick alone is not enough: if the public summary is switched off after it was set, the next
  // import goes out with share_busy false.
  const share_busy = canShare && wantsToShare;
  return (
    <>
      {isWorker && (
        <div className="rounded-md bg-sunken p-3">
          <p className="font-semibold">
            Scelta confermata per l’ultima importazione:{' '}
            {view.connection.share_busy ? 'usa soli orari' : 'mantieni privati'}.
          </p>
          <Check
            label="Usa gli impegni di questa importazione per calcolare la disponibilità pubblica, senza mostrarne i dettagli."
            checked={pending?.action === 'import' ? pending.share_busy : share_busy}
            disabled={locked || !canShare}
            onCheckedChange={setWantsToShare}
          />
          <p className="text-xs text-muted">
            La scelta si applica agli impegni di questa importazione solo dopo la conferma e con
            riepilogo disponibilità già pubblico. Le scelte degli altri periodi restano invariate.
            Non abilita il riepilogo pubblico. Per rimuovere tutti gli impegni Google condivisi,
            scollega il calendario.
          </p>
        </div>
      )}
      <Button
        variant="outline"
        icon={DownloadIcon}
        disabled={locked}
        onClick={() =>
          onCommand({ action: 'import', time_min: range.start, time_max: range.end, share_busy })
        }
      >
        Importa eventi Google del periodo visualizzato
      </Button>
    </>
  );
}

/** With the revision, so that an edit clears the choice: the consent was for the old text. */
const choiceOf = ({ id, revision }: AgendaEvent) => `${id} ${revision}`;

function Export({ agenda, locked, onCommand }: TransferProps) {
  // Choice and consent live in one state object so that picking another event always withdraws the
  // consent in the same update.
  const [{ choice, isSure }, setChosen] = useState({ choice: '', isSure: false });
  // Only manual events that are still private are offered; imported and otherwise visible ones are
  // left out.
  const offered =
    agenda?.events.filter(
      ({ source, visibility }) => source === 'manual' && visibility === 'private',
    ) ?? [];
  // Looked up anew on each render rather than stored. If the event "e1 3" is edited and becomes
  // "e1 4", the old choice matches nothing: the select falls back to its empty option, the tick
  // disappears and the export button is disabled. The same happens when the event is deleted or no
  // longer private.
  const event = offered.find((one) => choiceOf(one) === choice);
  return (
    <Disclosure icon={UploadIcon} title="Esporta un solo evento manuale">
      <div className="flex flex-col gap-2">
        <p className="text-muted">
          Solo inserimento iniziale. Gli aggiornamenti di un evento già esportato non sono ancora
          supportati.
        </p>
        <Select
          label="Evento manuale"
          value={event ? choice : ''}
          disabled={locked}
          onChange={({ target }) => setChosen({ choice: target.value, isSure: false })}
        >
          <option value="">Seleziona evento</option>
          {offered.map((one) => (
            <option key={one.id} value={choiceOf(one)}>
              {one.title}
            </option>
          ))}
        </Select>
        <Check
          label="Invia titolo, note e luogo di questo evento manuale al mio Google Calendar come evento privato, senza inviti."
          checked={isSure && event !== undefined}
          disabled={locked || !event}
          onCheckedChange={(checked) => setChosen({ choice, isSure: checked })}
        />
        <Button
          disabled={locked || !event || !isSure}
          onClick={() =>
            event &&
            onCommand({ action: 'export', event_id: event.id, event_revision: event.revision })
          }
        >
          Esporta questo evento manuale
        </Button>
      </div>
    </Disclosure>
  );
}

/**
 * Lists the imported events in the order the view holds them. The line about recorded consent
 * appears for workers only, as does the consent checkbox of the import.
 */
function Imported({ view, isWorker }: TransferProps) {
  return (
    <Disclosure icon={PrivateIcon} title="Eventi Google privati importati">
      {view.events.length === 0 && <p className="text-muted">Nessun evento importato.</p>}
      <ul className="flex flex-col gap-3 wrap-anywhere">
        {view.events.map((event) => (
          <li key={event.id}>
            <p className="font-semibold">{event.title}</p>
            <p className="text-xs text-muted">
              {formatExternalPeriod(event)} · {event.timezone}
            </p>
            {isWorker && (
              <p className="text-xs text-muted">
                Consenso registrato per questo impegno:{' '}
                {event.busy_shared ? 'soli orari' : 'solo privato'}.
              </p>
            )}
            {event.description && <p className="whitespace-pre-line">{event.description}</p>}
            {event.location && <p>{event.location}</p>}
          </li>
        ))}
      </ul>
    </Disclosure>
  );
}
