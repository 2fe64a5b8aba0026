/*
 * Chooses what to show for the draft in progress: the weekly availability editor, the deletion
 * question or the event editor. All of them share the same controls, and their answer goes through
 * submit as a command carrying the draft's action. Without a draft a retry notice remains while a
 * command is unconfirmed.
 */
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { AgendaEventEditor } from '../editors/AgendaEventEditor.tsx';
import { DeleteEventDialog } from '../editors/DeleteEventDialog.tsx';
import { WeeklyAvailabilityEditor } from '../editors/WeeklyAvailabilityEditor.tsx';
import type { Drafting } from './useAgendaDraft.ts';

export function OpenDraft(props: Drafting & { isCompany: boolean }) {
  const { draft, controls, submit } = props;
  if (!draft) {
    // Its event has left the agenda, most likely through this very command.
    return (
      controls.mutationStatus === 'uncertain' && (
        <section aria-label="Comando agenda non confermato">
          <CommandNotice onRetry={controls.onRetry}>
            Operazione non confermata. Le nuove modifiche restano sospese.
          </CommandNotice>
        </section>
      )
    );
  }
  const { action, event_id = '' } = draft;
  // Comparing the action also narrows its type, so the command built below fits a schedule change.
  if (action === 'save_schedule') {
    return (
      <WeeklyAvailabilityEditor
        schedule={draft.schedule}
        controls={controls}
        onSubmit={(schedule) => submit({ action, schedule })}
      />
    );
  }
  if (action === 'delete_event') {
    return (
      <DeleteEventDialog
        title={draft.event.title}
        controls={controls}
        onConfirm={() => submit({ action, event_id })}
      />
    );
  }
  // Creating and updating are what is left. An orphaned edit arrives with the action
  // 'create_event', so it is sent without an event id and saved as a new event.
  return (
    <AgendaEventEditor
      isCompany={props.isCompany}
      event={draft.event}
      isOrphan={draft.isOrphan}
      controls={controls}
      onSubmit={(event) =>
        submit(action === 'create_event' ? { action, event } : { action, event, event_id })
      }
    />
  );
}
