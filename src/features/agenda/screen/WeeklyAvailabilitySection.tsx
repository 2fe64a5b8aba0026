/*
 * Shows the recurring weekly availability of an agenda: its status, its time zone and the enabled
 * slots in order from Monday. The section handles a missing schedule and the edit button, and
 * passes an existing schedule on to the list. Editing itself happens elsewhere, through onEdit.
 */
import { Button } from '#ui/commands/Button.tsx';
import { EditIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import {
  type AgendaSnapshot,
  type AvailabilitySlot,
  dayNames,
  type WeeklyAvailability,
  workModes,
} from '../adapter/agenda.records.ts';

interface SectionProps {
  agenda: AgendaSnapshot;
  /**
   * Whether a draft may be opened now. It merely greys out the button, while the write access in
   * the agenda decides if there is a button at all.
   */
  canOpen: boolean;
  onEdit(): void;
}

export function WeeklyAvailabilitySection({ agenda, canOpen, onEdit }: SectionProps) {
  const { schedule, write_access } = agenda;
  return (
    <Card as="section" aria-label="Disponibilità settimanale" className="flex flex-col gap-3">
      <SectionHeading text="Fasce ricorrenti e condizioni per ricevere proposte.">
        Disponibilità settimanale
      </SectionHeading>
      {schedule ? <Slots {...schedule} /> : <p>Disponibilità settimanale non configurata.</p>}
      {write_access.can_manage_schedule && (
        <Button icon={EditIcon} className="self-start" disabled={!canOpen} onClick={onEdit}>
          Modifica disponibilità
        </Button>
      )}
    </Card>
  );
}

/** The week begins on Monday, however the slots were added. */
const inWeek = ({ day_of_week, start_time }: AvailabilitySlot) =>
  `${(day_of_week + 6) % 7} ${start_time}`;

/**
 * Any status other than 'paused' is shown as active. A schedule whose slots are all disabled gets
 * the same message as one without slots.
 */
function Slots({ status, timezone, weekly_slots }: WeeklyAvailability) {
  // The filter returns a new array, so sorting in place leaves the agenda's own slots untouched.
  // Day 1 becomes 0 and day 0 becomes 6, so '0 14:00' comes before '6 09:00'. Times are compared
  // as text, which relies on hours having two digits.
  const enabled = weekly_slots
    .filter((slot) => slot.enabled)
    .sort((a, b) => inWeek(a).localeCompare(inWeek(b)));
  return (
    <>
      <p className="flex flex-wrap items-center gap-2 text-xs text-muted">
        {status === 'paused' ? (
          <StatusPill tone="amber">Disponibilità in pausa</StatusPill>
        ) : (
          <StatusPill tone="green">Disponibilità attiva</StatusPill>
        )}
        Fuso orario: {timezone}
      </p>
      {enabled.length === 0 ? (
        <p>Nessuna fascia settimanale abilitata.</p>
      ) : (
        <ul className="divide-y divide-line">
          {enabled.map(({ day_of_week, start_time, end_time, work_mode }) => (
            <li key={[day_of_week, start_time, end_time].join()} className="py-2 tabular-nums">
              <span className="inline-block w-24 font-semibold">{dayNames[day_of_week]}</span>{' '}
              {start_time}–{end_time} · {workModes[work_mode]}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
