/*
 * Draws a full-width button for each document URL of a profile item, unless the caller passes a
 * renderer, which then takes over with the item and its section.
 */
import type { ReactNode } from 'react';
import { openDocument } from '#core/native/documents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { DocumentIcon } from '#ui/icons.ts';
import { toast } from '#ui/overlays/toast.tsx';
import { type DocumentItem, type DocumentSection, documentUrls } from './sections.records.ts';

export type RenderDocuments = (item: DocumentItem, section: DocumentSection) => ReactNode;

interface DocumentButtonsProps {
  item: DocumentItem;
  section: DocumentSection;
  /** What the file is called on the device. */
  baseName: string;
  variant?: 'outline' | 'filled';
  /** Takes the place of the buttons. */
  renderDocuments?: RenderDocuments | undefined;
}

/**
 * A failed opening ends in a toast here, so the click handler has no promise to wait for.
 */
const open = (url: string, name: string) =>
  void openDocument(url, name).catch(() => toast.error('Impossibile aprire il documento'));

export function DocumentButtons(props: DocumentButtonsProps) {
  const { item, section, baseName, variant = 'outline', renderDocuments } = props;
  if (renderDocuments) return renderDocuments(item, section);
  const label = section === 'portfolio_items' ? 'Apri allegato ' : 'Apri documento ';
  // Counting starts at 1 in both places: with the base name "Laurea", the second URL reads "Apri
  // documento 2" and opens as "Laurea 2".
  return documentUrls(item).map((url, index) => (
    <Button
      key={url}
      variant={variant}
      icon={DocumentIcon}
      className="w-full"
      onClick={() => open(url, `${baseName} ${index + 1}`)}
    >
      {label + (index + 1)}
    </Button>
  ));
}
