/*
 * Renders the title of the agenda page, the month navigation and, when asked, the number of events
 * shown. It keeps no state: month text, permission to move and create button come from the parent,
 * and a press reports one month back or forward through `onMove`.
 */
import type { ReactNode } from 'react';
import { missing } from '#core/display/format.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AgendaIcon, NextIcon, PreviousIcon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import type { AgendaSnapshot } from '../adapter/agenda.records.ts';

/**
 * Looked up by `contextType`, so a further context needs its own line here.
 */
const subtitles = {
  company: 'Colloqui, scadenze e attività dell’azienda.',
  worker: 'Disponibilità, lavori e impegni in un unico posto.',
};

interface AgendaHeaderProps {
  contextType: ContextType;
  monthTitle: string;
  /**
   * While null the summary shows the `missing` sign in place of a number, with the plural wording.
   */
  agenda: AgendaSnapshot | null;
  /** A saved copy is not counted, and tells the device's own time. */
  hasSummary: boolean;
  /**
   * Disables both arrows together; there is no separate limit for either direction.
   */
  canMove: boolean;
  onMove(months: number): void;
  createAction: ReactNode;
}

export function AgendaHeader({ agenda, canMove, onMove, ...props }: AgendaHeaderProps) {
  // The number counts the events received. With `has_more` the text therefore calls the list
  // incomplete; otherwise 1 reads `evento`, and 0 or 2 read `eventi`.
  return (
    <>
      <PageHeader
        title="Agenda"
        mark={<AgendaIcon className="text-accent" />}
        text={subtitles[props.contextType]}
        actions={props.createAction}
      />
      <Card list>
        <nav aria-label="Mese dell’agenda" className="flex items-center justify-between p-2">
          <IconButton
            icon={PreviousIcon}
            label="Mese precedente"
            disabled={!canMove}
            onClick={() => onMove(-1)}
          />
          <p aria-live="polite" className="text-lg font-semibold capitalize">
            {props.monthTitle}
          </p>
          <IconButton
            icon={NextIcon}
            label="Mese successivo"
            disabled={!canMove}
            onClick={() => onMove(1)}
          />
        </nav>
        {props.hasSummary && (
          <section aria-label="Riepilogo del periodo" className="flex items-center gap-3 px-4 py-3">
            <span className="sr-only">{props.monthTitle}</span>
            <span className="min-w-8 text-center text-2xl font-bold tabular-nums">
              {agenda?.events.length ?? missing}
            </span>
            <div>
              <p>
                {agenda?.has_more
                  ? 'eventi visualizzati · elenco incompleto'
                  : `${agenda?.events.length === 1 ? 'evento' : 'eventi'} nel periodo visualizzato`}
              </p>
              <p className="text-xs text-muted">Orari degli eventi in UTC.</p>
            </div>
          </section>
        )}
      </Card>
    </>
  );
}
