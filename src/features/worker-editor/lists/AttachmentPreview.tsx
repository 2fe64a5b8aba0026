/*
 * Shows one attachment in a sheet over the editor: an image directly from its address, anything
 * else as the first page of a PDF.
 */
import { IconButton } from '#ui/commands/IconButton.tsx';
import { CloseIcon } from '#ui/icons.ts';
import { Sheet } from '#ui/overlays/Sheet.tsx';
import { PdfFirstPagePreview } from '#features/profile/images/PdfFirstPagePreview.tsx';
import type { Attachment } from './itemControls.tsx';

export interface ShownAttachment extends Attachment {
  url: string;
  /**
   * Used for documents only, where the preview gets this loader and not `url`. Images ignore it.
   */
  loadBytes?: () => Promise<ArrayBuffer>;
}

/** As high as the editor, which it covers. */
export function AttachmentPreview(props: ShownAttachment & { onClose(): void }) {
  // The title goes to the sheet and to the visible header. The header's copy is aria-hidden, so
  // that a screen reader does not read the same title and description twice.
  const { type, url, title, loadBytes, onClose } = props;
  return (
    <Sheet
      height={92}
      handle={false}
      title={title}
      description="Anteprima allegato"
      onClose={onClose}
      header={
        <header className="flex shrink-0 items-center gap-3 border-b border-line py-2 pr-1.5 pl-4">
          <div aria-hidden className="min-w-0 grow">
            <p className="truncate text-lg font-semibold">{title}</p>
            <p className="text-xs text-muted">Anteprima allegato</p>
          </div>
          <IconButton icon={CloseIcon} label="Chiudi anteprima" onClick={onClose} />
        </header>
      }
    >
      {type === 'image' ? (
        <img src={url} alt={title} className="size-full object-contain pt-4" />
      ) : (
        <figure className="pt-4">
          <PdfFirstPagePreview loadBytes={loadBytes} />
          <figcaption className="mt-3 text-center text-xs text-muted">
            Anteprima della prima pagina
          </figcaption>
        </figure>
      )}
    </Sheet>
  );
}
