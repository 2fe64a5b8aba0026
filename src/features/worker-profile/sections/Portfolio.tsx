/*
 * Shows a worker's projects as a grid of cards and opens one of them in a dialog. The list
 * remembers only the key of the previewed item and looks the item up again on each render, so the
 * dialog follows the current data. Cards and dialog find their picture through the same hook and
 * share the attachment buttons.
 */
import { useState } from 'react';
import { type IdentityImageOptions, useIdentityImage } from '#storage/images/useIdentityImage.ts';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { ShowIcon } from '#ui/icons.ts';
import { Dialog } from '#ui/overlays/Dialog.tsx';
import { Picture } from '#ui/surfaces/Picture.tsx';
import type { PortfolioItem } from '../page/profile.records.ts';
import { DocumentButtons, type RenderDocuments } from './DocumentButtons.tsx';
import { monthLabel } from './sections.records.ts';

/**
 * The two omitted options differ from item to item and are filled in by useItemImage; the rest
 * hold for the whole list.
 */
export type ImageReader = Omit<IdentityImageOptions, 'assetId' | 'legacyUrl'>;

interface PortfolioProps {
  profileId: string;
  items: readonly PortfolioItem[];
  imageReader: ImageReader;
  renderDocuments: RenderDocuments | undefined;
  /**
   * Turning this off removes the dialog but leaves the stored key, so the same preview is back
   * when it turns on again.
   */
  presentationActive: boolean;
}

export function Portfolio({ profileId, items, presentationActive, ...shared }: PortfolioProps) {
  const { imageReader: reader, renderDocuments } = shared;
  const [previewed, setPreviewed] = useState<string | null>(null);
  const viewer = [reader.accountId, reader.viewerContextType, reader.viewerContextId];
  // Whoever is looking, the view mode and the profile all go into each key, so a preview opened
  // under one identity does not carry over to another.
  const scope = [...viewer, reader.viewMode, reader.previewAsVisitor, profileId];
  // Another viewer, picture or place in the list gives another key, which closes the preview.
  const keyOf = ({ id, image_asset_id, image_url }: PortfolioItem, index: number) =>
    JSON.stringify([scope, index, id, image_asset_id, image_url]);
  // A key that no longer matches finds nothing, which closes the dialog without an effect to reset
  // the state. If the item at index 1 is open and a new project is put first, the item moves to
  // index 2, its key changes and the preview closes.
  const shown = items.find((item, index) => keyOf(item, index) === previewed);

  return (
    <>
      <ul className="grid grid-cols-1 gap-3 sm:grid-cols-2">
        {items.map((item, index) => (
          <li key={item.id ?? index} className="overflow-hidden rounded-md border border-line">
            <PortfolioImageButton
              item={item}
              imageReader={reader}
              onOpen={() => setPreviewed(keyOf(item, index))}
            />
            <div className="flex flex-col gap-2 p-3 wrap-anywhere">
              <div>
                <h3 className="font-semibold">{item.title}</h3>
                <p className="text-xs text-muted uppercase">{monthLabel(item.date)}</p>
              </div>
              {item.description && <p className="line-clamp-3">{item.description}</p>}
              <Attachments {...{ item, renderDocuments }} variant="outline" />
            </div>
          </li>
        ))}
      </ul>
      {shown && presentationActive && (
        <Preview item={shown} {...shared} onClose={() => setPreviewed(null)} />
      )}
    </>
  );
}

interface ItemProps {
  item: PortfolioItem;
  imageReader: ImageReader;
}
type Documents = Pick<PortfolioProps, 'renderDocuments'>;

/**
 * The reader is spread first, so the item's own asset id and URL stand.
 */
const useItemImage = ({ item, imageReader }: ItemProps) =>
  useIdentityImage({ ...imageReader, assetId: item.image_asset_id, legacyUrl: item.image_url });

/**
 * An item whose picture gives no URL gets no button, and so no preview; its card still shows the
 * title, text and attachments.
 */
export function PortfolioImageButton({ onOpen, ...props }: ItemProps & { onOpen(): void }) {
  const { url } = useItemImage(props);
  if (!url) return null;
  return (
    <Pressable className="relative block w-full -outline-offset-2" onClick={onOpen}>
      <Picture
        whole
        src={url}
        alt={props.item.title || 'Progetto'}
        loading="lazy"
        className="max-h-80 w-full"
      />
      <span className="ql-glass absolute right-2 bottom-2 flex h-7 items-center gap-1.5 rounded-full px-3 text-xs font-semibold">
        <ShowIcon className="size-4" />
        Apri anteprima
      </span>
    </Pressable>
  );
}

/**
 * The base name becomes part of the file name, so an untitled project needs a fallback: its second
 * attachment opens as "Allegato progetto 2".
 */
function Attachments(props: Documents & { item: PortfolioItem; variant: 'outline' | 'filled' }) {
  const baseName = props.item.title || 'Allegato progetto';
  return <DocumentButtons {...props} section="portfolio_items" baseName={baseName} />;
}

/**
 * Looks the picture up again from the item instead of taking the URL from the card, and does
 * without one if there is none. The description, cut to three lines in the card, is given here in
 * full.
 */
function Preview(props: ItemProps & Documents & { onClose(): void }) {
  const { item, renderDocuments, onClose } = props;
  const { url } = useItemImage(props);
  const title = item.title || 'Progetto';
  return (
    <Dialog
      title={title}
      description={monthLabel(item.date)}
      onClose={onClose}
      style={{ maxHeight: '88dvh', maxWidth: '42rem' }}
    >
      <div className="flex flex-col gap-3">
        {url && (
          <img
            src={url}
            alt={title}
            className="max-h-[52dvh] w-full rounded-md bg-sunken object-contain"
          />
        )}
        <p className="wrap-anywhere whitespace-pre-line empty:hidden">{item.description}</p>
        <Attachments {...{ item, renderDocuments }} variant="filled" />
      </div>
    </Dialog>
  );
}
