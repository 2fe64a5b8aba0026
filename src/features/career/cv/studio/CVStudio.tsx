/*
 * Lays out the CV studio as a sheet with three tabs for settings, preview and stored versions, all
 * fed by one model from useCvStudio. CvSettings changes the configuration through that model, and
 * CvPreview draws from the model's config and profile, so an edit in one tab reaches the other
 * without being passed between them. The footer with save and share stays the same on every tab.
 * While an operation other than loading the list is busy, closing is held back.
 */
import { Segmented } from '#ui/choices/Segmented.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon, DocumentIcon, DownloadIcon, ShareIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Emblem } from '#ui/marks/Emblem.tsx';
import { CvPreview } from './CvPreview.tsx';
import { CvSettings } from './CvSettings.tsx';
import { CvVersions } from './CvVersions.tsx';
import { type CvStudioRuntime, useCvStudio } from './useCvStudio.ts';

/**
 * Whatever is passed besides these three is the runtime: it goes whole to useCvStudio, and to
 * CvPreview as its source of pictures.
 */
interface CVStudioProps extends CvStudioRuntime {
  open: boolean;
  onClose(): void;
  onOpenExperience(): void;
}

const title = 'CV Studio';
const description = 'Crea versioni professionali partendo dai dati verificati del profilo.';
const tabs = [
  { value: 'config', label: 'Configura' },
  { value: 'preview', label: 'Anteprima' },
  { value: 'versions', label: 'Versioni' },
] as const;

/** Mounted while it is open, so every opening starts from the defaults. */
export default function CVStudio({ open, onClose, onOpenExperience, ...runtime }: CVStudioProps) {
  const model = useCvStudio(runtime);
  const { tab, busy, running, configLocked, hasContent } = model;
  // Nobody has to wait for the list of versions.
  const staysOpen = busy && model.phase !== 'loading';

  // The visible title and description are aria-hidden, since Sheet receives the same two texts as
  // props.
  const header = (
    <header className="flex shrink-0 flex-col gap-3 px-4 pt-2 pb-3 md:pt-4">
      <div className="flex items-center gap-3">
        <Emblem icon={DocumentIcon} />
        <div aria-hidden className="min-w-0 grow">
          <p className="text-lg font-semibold">{title}</p>
          <p className="text-xs text-pretty text-muted">{description}</p>
        </div>
        <IconButton
          icon={CloseIcon}
          label="Chiudi CV Studio"
          disabled={staysOpen}
          onClick={onClose}
        />
      </div>
      <Segmented label="Passi del CV" value={tab} onValueChange={model.setTab} items={tabs} />
    </header>
  );
  // A button whose own operation is running shows busy instead of disabled. With running at
  // 'save', the first one gets busy and stays enabled; with running at 'share' and busy true, it
  // is disabled.
  const footer = (
    <>
      {!hasContent && (
        <p className="w-full text-center text-xs text-muted">
          Per generare il CV serve almeno una sezione.
        </p>
      )}
      <Button
        variant="filled"
        icon={DownloadIcon}
        className="grow"
        busy={running === 'save'}
        disabled={running !== 'save' && (busy || !model.maySave)}
        onClick={() => void model.save()}
      >
        Genera e salva
      </Button>
      <IconButton
        variant="soft"
        icon={ShareIcon}
        label="Condividi CV"
        busy={running === 'share'}
        disabled={running !== 'share' && (configLocked || !hasContent)}
        onClick={() => void model.share()}
      />
    </>
  );

  // The close handler stops at staysOpen, so a close that comes from Sheet obeys the same rule as
  // the button in the header. The error box offers no retry on the versions tab, which has a
  // refresh button of its own.
  return (
    <Sheet
      {...{ open, title, description, header, footer }}
      editor
      height={94}
      className="worker-cv-studio"
      data-no-swipe-back=""
      onClose={() => staysOpen || onClose()}
    >
      {model.error && (
        <ErrorBox
          className="mb-4"
          retryLabel="Aggiorna versioni"
          onRetry={model.mayRead && tab !== 'versions' ? model.refresh : undefined}
        >
          {model.error}
        </ErrorBox>
      )}
      {tab === 'config' && <CvSettings model={model} onOpenExperience={onOpenExperience} />}
      {tab === 'preview' && (
        <CvPreview pictures={runtime} profile={model.cvProfile} config={model.config} />
      )}
      {tab === 'versions' && <CvVersions model={model} />}
    </Sheet>
  );
}
