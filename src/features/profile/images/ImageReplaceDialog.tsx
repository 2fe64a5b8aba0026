/*
 * Previews a chosen picture from the device, and uploads and saves it once confirmed. The media
 * session gives the file a local address; on saving it puts a stored reference in its place and
 * hands the patch to `onSave`. Saving and cancelling both go through `run`, whose `busy` and
 * `fault` drive the buttons, the notice and what the parent is told. A file that the session
 * refuses never gets a dialog: a toast says why, and the parent is asked to close.
 */
import { useEffect, useEffectEvent } from 'react';
import { errorStatus } from '#core/data/errors.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon } from '#ui/icons.ts';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { Picture } from '#ui/surfaces/Picture.tsx';
import { EditorNotice } from '#features/profile/owner/EditorNotices.tsx';
import type { EditorStatus } from '#features/profile/owner/useOwnerEditorResource.ts';
import {
  type ImageFields,
  type ProfileMediaService,
  workerImageFields,
} from './profileMedia.records.ts';
import {
  cleanupFailedText,
  messageOf,
  saveFailedText,
  useMediaActions,
} from './useMediaActions.ts';
import { useMediaSession } from './useMediaSession.ts';

interface ImageReplaceDialogProps {
  selection: { file: File; field: string; label?: string };
  service: ProfileMediaService;
  acting: Acting;
  imageFields?: ImageFields;
  /** The editor through which `onSave` writes: the dialog says when its save is in doubt. */
  editor: EditorStatus;
  /**
   * Gets the picture's asset id and its emptied address; rejects unless they are saved, and calls
   * `whenLate` if they prove to be after all.
   */
  onSave(patch: Record<string, string>, whenLate: () => void): Promise<unknown>;
  onClose(): void;
  onSavingChange?(busy: boolean): void;
  onAccessUncertain?(): void;
}

const description = 'Controlla l’anteprima prima di confermare.';
const previewName = 'Anteprima della nuova immagine';

/** Confirms a new portrait, logo or cover. Mounted while a file is chosen. */
export function ImageReplaceDialog(props: ImageReplaceDialogProps) {
  const { selection, service, acting, editor, onClose, imageFields = workerImageFields } = props;
  const { file, field } = selection;
  // The map decides first. For a field it does not know, 'cover_image' means a cover and anything
  // else an avatar, so 'logo' can come only from the map.
  const purpose = imageFields[field]?.purpose ?? (field === 'cover_image' ? 'cover' : 'avatar');
  const title =
    selection.label ?? (purpose === 'cover' ? 'Modifica copertina' : 'Modifica immagine profilo');

  // Another account, acting context or field makes another key.
  const key = `profile-image ${acting.expected_account_id} ${acting.context_id} ${field}`;
  const session = useMediaSession(key, { service, imageFields, acting });
  // `select` registers the file and creates an object URL, so its result is tied to this session
  // and file. It throws for a file it refuses; caught here, that becomes a message for the effect
  // below instead of a failed render.
  const { url, refusal } = useForParts([session, file], () => {
    try {
      return { url: session.select(file, purpose) };
    } catch (error) {
      return { refusal: messageOf(error, 'File non valido.') };
    }
  });
  const { busy, fault, run } = useMediaActions();

  // As an effect event it calls the latest `onClose`, while a new `onClose` alone does not run the
  // effect again and repeat the toast.
  const refuse = useEffectEvent((message: string) => {
    toast.error(message, { id: 'profile-image' });
    onClose();
  });
  useEffect(() => {
    if (refusal) refuse(refusal);
  }, [refusal]);
  const tellBusy = useEffectEvent((isBusy: boolean) => props.onSavingChange?.(isBusy));
  useEffect(() => {
    // The cleanup tells `false` both when the work ends and when the dialog is unmounted in the
    // middle of it, so the parent is not left believing that a save is running.
    if (!busy) return;
    tellBusy(true);
    return () => tellBusy(false);
  }, [busy]);
  // Stands after all the hooks, which must run for a refused file too.
  if (!url) return null;

  // Also given to `onSave` as `whenLate`: a save that was rejected because its outcome was in
  // doubt can still end here.
  function finish(): void {
    toast.success('Immagine aggiornata', { id: 'profile-image' });
    onClose();
  }
  const save = async () => {
    try {
      // The patch goes in with the local address, by which the session finds the file to upload.
      await session.save({ [field]: url }, (patch) => props.onSave(patch, finish));
    } catch (error) {
      // A 400 is about the file or the data, not about access. Any other failure puts access in
      // doubt, unless the session has ended meanwhile. Thrown on, the error reaches `run`, and
      // `finish` is skipped.
      if (session.isOpen() && errorStatus(error) !== 400) props.onAccessUncertain?.();
      throw error;
    }
    finish();
  };
  // Closes only after the session has discarded what failed saves had uploaded. If that fails, the
  // dialog stays open and can be cancelled again.
  const cancel = () => void run(() => session.cancel().then(onClose), cleanupFailedText);

  return (
    <Dialog
      title={title}
      description={description}
      onClose={cancel}
      header={
        <header className="flex shrink-0 items-start gap-3 py-1.5 pr-1.5 pl-4">
          <div aria-hidden className="min-w-0 grow py-2.5">
            <p className="text-lg font-semibold">{title}</p>
            <p className="mt-1 text-muted">{description}</p>
          </div>
          <IconButton
            icon={CloseIcon}
            label="Chiudi anteprima immagine"
            disabled={busy}
            onClick={cancel}
          />
        </header>
      }
      footer={
        <>
          <div className="w-full empty:hidden">
            <EditorNotice editor={editor} error={fault ?? ''} />
          </div>
          <Button disabled={busy} onClick={cancel}>
            Annulla
          </Button>
          <Button
            variant="filled"
            busy={busy}
            disabled={editor.isLocked && !busy}
            onClick={() => void run(save, saveFailedText)}
          >
            Salva
          </Button>
        </>
      }
    >
      {purpose === 'cover' ? (
        <Picture whole src={url} alt={previewName} ratio={16 / 9} className="rounded-lg" />
      ) : (
        // As everybody will see it.
        <div className="flex justify-center">
          <Avatar
            name=""
            image={url}
            type={purpose === 'logo' ? 'company' : 'worker'}
            size={240}
            label={previewName}
          />
        </div>
      )}
    </Dialog>
  );
}
