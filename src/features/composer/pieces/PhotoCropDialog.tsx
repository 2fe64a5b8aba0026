/*
 * Takes the picked files one at a time through decoding, framing and preparing. The number of
 * prepared files is the current step, so adding a result also starts the next decode. After the
 * last file the whole list goes to onConfirm, while cancelling hands over nothing. Each decode has
 * its own abort signal, which releases its images and silences late results.
 */
import { useEffect, useState } from 'react';
import { useStable } from '#core/hooks/useStable.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { CropStage } from './CropStage.tsx';
import {
  type DecodedPhoto,
  decodePostPhoto,
  preparePostPhoto,
  reducePhoto,
} from './photo.adapter.ts';
import { centredCrop, composerError } from './photo.records.ts';

interface PhotoCropDialogProps {
  files: readonly File[];
  /** The composer still wants this selection. */
  isCurrent(): boolean;
  onConfirm(prepared: File[]): void;
  onCancel(): void;
  onRestoreFocus?(): void;
}

/**
 * The full photo is what gets cropped for the result; the reduced preview is what the stage draws.
 * Aborting the signal disposes of both.
 */
interface Decoded {
  photo: DecodedPhoto;
  preview: DecodedPhoto;
  signal: AbortSignal;
}

/** Frames the picked photos one after the other. The composer gets all of them or none. */
export function PhotoCropDialog(props: PhotoCropDialogProps) {
  const { files, onCancel, onRestoreFocus } = props;
  // The decoding effect depends on isCurrent, so an identity that changed with every render would
  // decode the photo again each time.
  const { isCurrent, onConfirm } = useStable({
    isCurrent: props.isCurrent,
    onConfirm: props.onConfirm,
  });
  const [prepared, setPrepared] = useState<File[]>([]);
  const [decoded, setDecoded] = useState<Decoded | null>(null);
  const [selection, setSelection] = useState(centredCrop);
  const [isPreparing, setPreparing] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // With three files and one prepared, step is 1: the title shows 2/3 and isLast is false.
  const step = prepared.length;
  const isLast = step === files.length - 1;

  useEffect(() => {
    const running = new AbortController();
    const { signal } = running;
    async function decode(): Promise<void> {
      const photo = await decodePostPhoto(files[step]!, signal);
      // If the wait outlived the step or the selection, the photo is disposed of here, because no
      // abort listener holds it yet.
      if (signal.aborted || !isCurrent()) return photo.dispose();
      // Registered before reducePhoto runs, so the photo is still released on abort if making the
      // preview throws.
      signal.addEventListener('abort', photo.dispose);
      const preview = reducePhoto(photo);
      signal.addEventListener('abort', preview.dispose);
      setDecoded({ photo, preview, signal });
    }
    decode().catch((failure: Error) => !signal.aborted && isCurrent() && setError(failure.message));
    // Runs when the step changes or the dialog closes, and triggers the dispose listeners.
    return () => running.abort();
  }, [files, step, isCurrent]);

  function assertCurrent(): void {
    if (!isCurrent()) throw composerError('Il profilo o la vista sono cambiati.');
  }

  async function prepare({ photo, signal }: Decoded): Promise<void> {
    setPreparing(true);
    setError(null);
    try {
      const { name } = files[step]!;
      const file = await preparePostPhoto(photo, selection, { signal, assertCurrent, name });
      // The last file goes out without being added to prepared. Adding it would raise step to
      // files.length and make the effect decode a file that doesn't exist. With files A and B, A
      // ends in setPrepared and B in onConfirm with both.
      if (isLast) return onConfirm([...prepared, file]);
      // Clearing this disables the confirm button and the stage until the next photo is decoded.
      setDecoded(null);
      setSelection(centredCrop);
      setPrepared([...prepared, file]);
    } catch (failure) {
      // The decoded photo is kept after a failure, so confirming again retries with the same
      // framing.
      if (!signal.aborted && isCurrent()) setError((failure as Error).message);
    } finally {
      setPreparing(false);
    }
  }

  const title = `Scegli l’inquadratura · ${step + 1}/${files.length}`;
  const description =
    'Sposta la foto e regola lo zoom. Verrà pubblicata solo questa inquadratura; l’originale sul dispositivo resta intatto.';
  const next = isLast ? 'Usa queste foto' : 'Conferma e continua';
  return (
    <Dialog
      title={title}
      description={description}
      header={
        <div aria-hidden className="shrink-0 px-4 pt-4 pb-3">
          <p className="text-lg font-semibold">{title}</p>
          <p className="mt-1 text-xs text-muted">{description}</p>
        </div>
      }
      onClose={onCancel}
      {...(onRestoreFocus && {
        // Preventing the default stops the dialog from moving focus itself, which would compete
        // with onRestoreFocus.
        onCloseAutoFocus(event: Event) {
          event.preventDefault();
          onRestoreFocus();
        },
      })}
      footer={
        <div className="flex grow flex-col-reverse gap-2 sm:flex-row sm:justify-end">
          <Button onClick={onCancel}>Annulla selezione</Button>
          <Button
            variant="filled"
            busy={isPreparing}
            disabled={!decoded}
            onClick={() => decoded && prepare(decoded)}
          >
            {isPreparing ? 'Preparazione…' : next}
          </Button>
        </div>
      }
    >
      <CropStage
        photo={decoded?.preview ?? null}
        hasFailed={error !== null}
        selection={selection}
        disabled={!decoded || isPreparing}
        onChange={setSelection}
      />
      {error && <ErrorBox>{error}</ErrorBox>}
    </Dialog>
  );
}
