/*
 * Shows one image over the whole window, or a line of text when there is no address for it. The
 * parent owns the open state: both the panel and the close button report back through
 * `onOpenChange(false)`, and nothing is kept here.
 */
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon } from '#ui/icons.ts';
import { OverlayHeader, OverlayPanel } from '#ui/overlays/OverlayPanel.tsx';
import { protectedImageAttributes } from '#ui/surfaces/protectedImageAttributes.ts';

interface ImagePreviewDialogProps {
  open: boolean;
  onOpenChange(open: boolean): void;
  imageUrl: string | null | undefined;
  alt?: string;
  emptyLabel?: string;
}

/** A logo or a cover over the whole window. */
export function ImagePreviewDialog(props: ImagePreviewDialogProps) {
  // Defaults fill in for undefined only. An empty `alt` stays empty on the image, while the header
  // falls back to "Anteprima immagine" so that the dialog still has a title.
  const { open, onOpenChange, imageUrl, alt = '', emptyLabel = 'Immagine non disponibile' } = props;
  const close = () => onOpenChange(false);
  return (
    <OverlayPanel
      open={open}
      onClose={close}
      className="ql-dialog dark inset-0 items-center justify-center bg-black text-text"
    >
      <OverlayHeader
        title={alt || 'Anteprima immagine'}
        header={
          <div className="absolute top-[calc(var(--quillorant-safe-top)+12px)] right-3">
            <IconButton icon={CloseIcon} label="Chiudi anteprima" variant="soft" onClick={close} />
          </div>
        }
      />
      {imageUrl ? (
        <img
          {...protectedImageAttributes}
          src={imageUrl}
          alt={alt}
          className="max-h-full max-w-full"
        />
      ) : (
        <p className="text-muted">{emptyLabel}</p>
      )}
    </OverlayPanel>
  );
}
