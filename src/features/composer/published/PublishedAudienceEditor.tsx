/*
 * Lets the author pick another audience for a published post and save it as a separate change.
 * Choices are written to the draft's metadata, while the hook supplies the state, a message and
 * the save. If the parent passes a verification, its message, retry and closing take the place of
 * the usual ones. An uncertain save locks the choice, so that retrying repeats the same attempt,
 * and a conflict or an outdated attempt stops saving altogether.
 */
import { useUserContext } from '#core/identity/userContext.ts';
import { audienceOptionsOf } from '#features/posts/card/audiences.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  audienceExplanation,
  type EditVerificationState,
  REPOST_AUDIENCE_NOTICE,
  usualExplanation,
} from './published.records.ts';
import { type AudienceChange, useAudienceChange } from './useAudienceChange.ts';

interface PublishedAudienceEditorProps extends AudienceChange {
  /**
   * 0 when the parent has no verified post, which can never exceed an original's positive revision
   * and so never marks an attempt as stale.
   */
  verifiedRevision: number;
  /**
   * Null once the draft exists; until then it takes over the explanation, the retry and the
   * closing.
   */
  verification: EditVerificationState | null;
}

/**
 * The entries after the description explain why a choice is locked or what has to be done next.
 */
const texts = {
  title: 'Chi può vedere questo Post?',
  description: 'Scegli il pubblico e premi «Salva visibilità». Cambia soltanto questo Post.',
  resuming:
    'È rimasta una modifica del pubblico da verificare. Questa finestra riguarda quel tentativo, che non è stato sostituito.',
  stale:
    'La versione attuale del Post è cambiata dopo il tentativo. Non ripeteremo la vecchia modifica: chiudi questa verifica e riapri il Post prima di scegliere di nuovo.',
  conflict: 'Il Post è cambiato. Chiudi e riaprilo prima di salvare.',
  uncertain:
    'Un salvataggio precedente non è confermato. Premi «Riprova salvataggio» senza cambiare scelta.',
};

/** Changes who sees a published post, and nothing else of it. */
export function PublishedAudienceEditor(props: PublishedAudienceEditorProps) {
  const { draft, scope, target, verifiedRevision, verification, onClose } = props;
  const { workerProfile } = useUserContext();
  const { state, message, save } = useAudienceChange(props);
  // While uncertain, the save button stays usable even if the selection equals the original
  // audience; otherwise an unchanged choice cannot be saved.
  const { original, busy, uncertain, conflict } = state;
  // The draft's value counts only once its original is known; before that, the audience carried by
  // the target is shown, or none.
  const selected = (original && state.metadata.privacy) ?? target.audience ?? null;
  // Needs both a 409 and a newer post: an attempt based on revision 5 is stale when revision 6 has
  // been verified, but not when 5 is still current.
  const isStale =
    target.verificationStatus === 409 && original !== null && verifiedRevision > original.revision;
  // Blocks both the options and saving, whereas busy or uncertain alone locks the options.
  const isHalted = !state.available || isStale || conflict;
  const repostNotice = original?.original_post_id ? REPOST_AUDIENCE_NOTICE : '';

  // Stale comes before conflict, and both before the hook's message, because they rule out saving
  // again. The uncertain text is the last resort and waits until the running save has ended.
  function alertText(): string | null {
    if (isStale) return texts.stale;
    if (conflict) return texts.conflict;
    return message ?? (uncertain && !busy ? texts.uncertain : null);
  }

  // Ignored during a save. The draft is kept only for an uncertain attempt that can still be
  // repeated; a stale or conflicting one is not preserved.
  function close(): void {
    if (verification) verification.close();
    else if (!busy) onClose({ preserveDraft: uncertain && !isStale && !conflict });
  }

  // Computed once for this render, so the check and the note below use the same text.
  const alert = alertText();
  return (
    <Dialog
      title={texts.title}
      description={texts.description}
      header={
        <header aria-hidden className="px-4 pt-5 pb-3">
          <p className="text-lg font-semibold">{texts.title}</p>
          <p className="mt-1 text-muted">{texts.description}</p>
        </header>
      }
      onClose={close}
      footer={
        <>
          <Button disabled={busy} onClick={close}>
            Chiudi
          </Button>
          {verification?.retry ? (
            <Button data-retry variant="filled" onClick={verification.retry}>
              {verification.retryLabel}
            </Button>
          ) : (
            <Button
              data-retry={uncertain || undefined}
              variant="filled"
              busy={busy}
              disabled={isHalted || (!uncertain && selected === original?.privacy)}
              onClick={() => void save()}
            >
              {busy ? 'Salvataggio…' : uncertain ? 'Riprova salvataggio' : 'Salva visibilità'}
            </Button>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <fieldset aria-label="Pubblico del Post" className="grid grid-cols-3 gap-2">
          {audienceOptionsOf(scope.contextType).map(({ value: privacy, label, icon: Icon }) => (
            <Pressable
              key={privacy}
              aria-pressed={privacy === selected}
              disabled={isHalted || busy || uncertain}
              className="ql-press flex flex-col items-center gap-1.5 rounded-md border border-line px-1 py-3 text-xs font-semibold aria-pressed:border-accent aria-pressed:bg-sky-tint aria-pressed:text-sky-ink"
              onClick={() => draft?.setMetadata((now) => ({ ...now, privacy }))}
            >
              <Icon />
              {label}
            </Pressable>
          ))}
        </fieldset>
        <div className="grid text-xs text-muted *:col-start-1 *:row-start-1">
          {/* The longest text holds the height, so that a choice moves nothing. */}
          <p className="invisible">{REPOST_AUDIENCE_NOTICE + usualExplanation}</p>
          <output>
            {verification?.message ??
              repostNotice +
                audienceExplanation(selected, scope, workerProfile?.is_public === false)}
          </output>
        </div>
        {target.resuming && <Note>{texts.resuming}</Note>}
        {alert && (
          <Note role="alert" tone="amber">
            {alert}
          </Note>
        )}
      </div>
    </Dialog>
  );
}
