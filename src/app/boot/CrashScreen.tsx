/*
 * Draws the page that stands in for a crashed screen, with two ways out and, when a report is
 * given, a section that opens and closes. It keeps no state: the open section and each action
 * belong to the caller, which passes them as props.
 */
import type { ReactNode } from 'react';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { HomeIcon, RetryIcon, WarningIcon } from '#ui/icons.ts';

interface CrashScreenProps {
  /**
   * Chooses only the small print at the foot: true explains what is recorded, false says how to go
   * on.
   */
  monitored: boolean;
  onReload(): void;
  onHome(): void;
  /** The form in which a person tells what they were doing, when there is one. */
  report: ReactNode;
  /**
   * Counts only with a report: the form is mounted while this is true, so closing the section
   * unmounts it and drops what its own state held.
   */
  showReport: boolean;
  /**
   * Asks the caller to turn showReport over; nothing changes here until the new value comes back
   * as a prop.
   */
  onToggleReport(): void;
}

export function CrashScreen(props: CrashScreenProps) {
  // An absent report, undefined or null, leaves out the whole section together with its toggle.
  const { monitored, onReload, onHome, report, showReport, onToggleReport } = props;
  // The data attribute on main marks a final screen. The startup cover ends at once on a page that
  // bears it, so it must stay, or the cover could hide the way out. The alert role lets screen
  // readers announce the page as it appears.
  return (
    <main
      data-application-startup-terminal
      role="alert"
      className="flex min-h-dvh flex-col items-center justify-center gap-5 bg-welcome p-4"
    >
      <p className="flex items-center gap-2 text-lg font-bold">
        <span className="grid size-9 place-items-center rounded-sm bg-text">
          <BrandMark className="size-6" />
        </span>
        Quillorant
      </p>
      <Card as="section" flush className="ql-rise w-full max-w-xl">
        <header className="flex gap-4 bg-sky-tint p-5 text-sky-ink">
          <WarningIcon aria-hidden="true" className="mt-1 size-7 shrink-0" />
          <div>
            <p className="text-xs font-semibold">Interruzione rilevata</p>
            <h1 className="text-xl font-bold">Questa pagina si è fermata</h1>
            <p className="mt-2">
              Il problema tecnico è già stato registrato. Puoi riprovare subito oppure raccontarci
              cosa stavi facendo per aiutarci a ricostruire il passaggio esatto.
            </p>
          </div>
        </header>
        <div className="flex flex-col gap-3 p-5 sm:flex-row">
          <Button variant="filled" icon={RetryIcon} className="flex-1" onClick={onReload}>
            Riprova questa pagina
          </Button>
          <Button variant="outline" icon={HomeIcon} className="flex-1" onClick={onHome}>
            Torna alla Home
          </Button>
        </div>
        {report && (
          <div className="border-t border-line p-5">
            <button
              type="button"
              aria-expanded={showReport}
              className="tap flex w-full items-center gap-3 text-left"
              onClick={onToggleReport}
            >
              <span className="flex-1">
                <span className="block font-semibold">Segnala cosa stavi facendo</span>
                <span className="block text-xs text-muted">
                  Poche domande per collegare l’esperienza dell’utente al crash tecnico già
                  registrato.
                </span>
              </span>
              <span className="font-semibold text-accent">{showReport ? 'Chiudi' : 'Apri'}</span>
            </button>
            {showReport && report}
          </div>
        )}
      </Card>
      <p className="max-w-xl text-center text-xs text-muted">
        {monitored
          ? 'Quillorant registra solo il contesto tecnico necessario alla diagnosi e applica sanitizzazione prima dell’invio al Monitor.'
          : 'Puoi riaprire Quillorant o tornare alla schermata iniziale.'}
      </p>
    </main>
  );
}
