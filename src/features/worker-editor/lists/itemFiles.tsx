/*
 * Renders the file part of an item's form: the list of attached documents and the single image of
 * a project, each with its picker. Neither component keeps state of its own. What is shown is
 * derived from the item on each render, and picking, removing or opening a file goes out through
 * `actions` with the item's index. The owner of the list then changes the item, and the new item
 * comes back as props.
 */
import {
  type DocumentSection,
  documentUrls,
} from '#features/worker-profile/sections/sections.records.ts';
import { FileButton } from '#ui/commands/FileButton.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { AttachIcon, CloseIcon, DocumentIcon, ImageIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Picture } from '#ui/surfaces/Picture.tsx';
import {
  documentAttachments,
  type MediaReference,
} from '#features/profile/images/profileMedia.records.ts';
import type { ItemProps } from './itemControls.tsx';

interface DocumentsProps {
  of: ItemProps;
  /**
   * Goes to `uploadFile` with the file and also picks the sentence under the button: only
   * `portfolio_items` tells the person that others can open the document.
   */
  list: DocumentSection;
  /** What the picker says while the item has no document. */
  invitation: string;
  noun?: string;
}

export function ItemDocumentList({ of, list, invitation, noun = 'Documento' }: DocumentsProps) {
  const { item, index, actions, mediaPolicy } = of;
  const attachments = documentAttachments(item);
  // Builds the change that drops one attachment. One with an id leaves `file_asset_ids`; one known
  // by address alone is filtered out of `documentUrls(item)`, and `file_url` is emptied in the
  // same change so that `file_urls` holds what remains. With ids `['a', 'b']`, removing `a` gives
  // `{ file_asset_ids: ['b'] }` and leaves the addresses untouched.
  const without = ({ id, url }: MediaReference) =>
    id
      ? { file_asset_ids: item.file_asset_ids?.filter((other) => other !== id) }
      : { file_url: '', file_urls: documentUrls(item).filter((other) => other !== url) };

  return (
    <>
      <FileButton
        variant="outline"
        icon={AttachIcon}
        accept={mediaPolicy.documentTypes.join(',')}
        onFiles={([file]) => actions.uploadFile(list, index, 'file_urls', file!)}
      >
        {attachments.length > 0 ? 'Aggiungi altro documento' : invitation}
      </FileButton>
      <p className="-mt-1 text-center text-xs text-muted">
        {list === 'portfolio_items'
          ? 'Lo apre chi può vedere i tuoi progetti.'
          : 'Il documento lo vedi solo tu.'}
      </p>
      {attachments.map((attachment, place) => {
        // Numbers start at 1 while `place` starts at 0: the second document of an untitled item is
        // called "Documento 2" in the preview.
        const title = `${item.title || noun} ${place + 1}`;
        return (
          <div
            key={attachment.id ?? attachment.url}
            className="flex items-center rounded-md bg-sunken pr-1"
          >
            <button
              type="button"
              className="flex min-h-14 min-w-0 grow items-center gap-3 rounded-md pl-3 text-left"
              onClick={() => actions.onPreview({ ...attachment, type: 'document', title })}
            >
              <DocumentIcon className="shrink-0 text-accent" />
              <span>
                <span className="block font-semibold">
                  {noun} {place + 1}
                </span>
                <span className="block text-xs text-muted">Tocca per aprire</span>
              </span>
            </button>
            <IconButton
              icon={CloseIcon}
              label={`Rimuovi ${noun.toLowerCase()}`}
              onClick={() => actions.updateItem(index, without(attachment))}
            />
          </div>
        );
      })}
    </>
  );
}

/**
 * An item has at most one image, known by an address, an asset id or both. Either is enough to
 * show the block and to turn the picker's text into a replacement. With only an id there is no
 * address to draw, so a placeholder stands in and the image is looked up when opened. Removing
 * clears both members, since one left behind would keep the block on screen.
 */
export function ProjectImage({ item, index, actions, mediaPolicy }: ItemProps) {
  const { image_url: url, image_asset_id: id, title } = item;
  const open = () =>
    actions.onPreview({ type: 'image', url, id, title: title || 'Immagine progetto' });
  return (
    <>
      {(url || id) && (
        <div className="relative">
          <button type="button" className="block w-full overflow-hidden rounded-md" onClick={open}>
            {url ? (
              <Picture src={url} alt={title || 'Anteprima progetto'} ratio={16 / 9} />
            ) : (
              <span className="flex h-32 flex-col items-center gap-1 bg-sunken pt-6 font-semibold">
                <ImageIcon className="text-accent" />
                Apri immagine del progetto
              </span>
            )}
            <Chip tone="sky" className="absolute bottom-2 left-2">
              Anteprima
            </Chip>
          </button>
          <span className="absolute top-2 right-2">
            <IconButton
              icon={CloseIcon}
              variant="glass"
              label="Rimuovi immagine"
              onClick={() => actions.updateItem(index, { image_url: '', image_asset_id: null })}
            />
          </span>
        </div>
      )}
      <FileButton
        variant="outline"
        icon={ImageIcon}
        accept={mediaPolicy.imageTypes.join(',')}
        onFiles={([file]) => actions.uploadFile('portfolio_items', index, 'image_url', file!)}
      >
        {url || id ? 'Sostituisci immagine' : 'Carica immagine'}
      </FileButton>
    </>
  );
}
