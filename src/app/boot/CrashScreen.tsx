import { House, RotateCw, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';

interface CrashScreenProps {
  monitored: boolean;
  onReload(): void;
  onHome(): void;
  /** The form in which a person tells what they were doing, when there is one. */
  report: ReactNode;
  showReport: boolean;
  onToggleReport(): void;
}

const button = 'tap flex flex-1 items-center justify-center gap-2 rounded-full px-5 font-semibold';

export function CrashScreen(props: CrashScreenProps) {
  const { monitored, onReload, onHome, report, showReport, onToggleReport } = props;
  return (
    <main
      data-application-startup-terminal
      role="alert"
      className="flex min-h-dvh flex-col items-center justify-center gap-5 bg-welcome p-4"
    >
      <div className="flex items-center gap-2 text-lg font-semibold">
        <span className="grid size-8 place-items-center rounded-sm bg-text text-page">
          <TriangleAlert aria-hidden="true" size={18} />
        </span>
        Quillorant
      </div>
      <section className="ql-rise w-full max-w-xl overflow-hidden rounded-lg bg-surface shadow-card">
        <header className="flex gap-4 bg-sky-tint p-5 text-sky-ink">
          <TriangleAlert aria-hidden="true" size={28} className="shrink-0" />
          <div>
            <p className="text-2xs font-semibold uppercase">Interruzione rilevata</p>
            <h1 className="text-xl font-bold">Questa pagina si è fermata</h1>
            <p className="mt-2">
              Il problema tecnico è già stato registrato. Puoi riprovare subito oppure raccontarci
              cosa stavi facendo per aiutarci a ricostruire il passaggio esatto.
            </p>
          </div>
        </header>
        <div className="flex flex-col gap-3 p-5 sm:flex-row">
          <button type="button" className={`${button} bg-accent text-on-accent`} onClick={onReload}>
            <RotateCw aria-hidden="true" size={20} />
            Riprova questa pagina
          </button>
          <button type="button" className={`${button} border border-field`} onClick={onHome}>
            <House aria-hidden="true" size={20} />
            Torna alla Home
          </button>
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
      </section>
      <p className="max-w-xl text-center text-xs text-muted">
        {monitored
          ? 'Quillorant registra solo il contesto tecnico necessario alla diagnosi e applica sanitizzazione prima dell’invio al Monitor.'
          : 'Puoi riaprire Quillorant o tornare alla schermata iniziale.'}
      </p>
    </main>
  );
}
