/*
 * Shows the card above the text field for the one attached file: thumbnail or icon, name, facts,
 * status and a remove button, with a player for audio. It takes the attachment state as props and
 * keeps only one thing itself, the preview address that failed to load. Without a draft it renders
 * nothing.
 */
import { useState } from 'react';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { cx } from '#ui/cx.ts';
import { CloseIcon, ErrorIcon, ImageIcon, MusicIcon, VideoIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import type { AttachmentState } from './attachment.controller.ts';
import { formatAttachmentSize, isVideoName } from './attachmentDraft.records.ts';

const kinds = {
  video: ['Video', VideoIcon],
  image: ['Immagine', ImageIcon],
  audio: ['Audio', MusicIcon],
} as const;
const statuses = {
  idle: ['Pronto', 'green'],
  ready: ['Pronto', 'green'],
  preparing: ['Preparazione', 'amber'],
  uploading: ['Caricamento', 'amber'],
  error: ['Da riprovare', 'red'],
} as const;

/**
 * The attachment's own state has no uploading; the composer puts it in while a message with a file
 * is being sent, so the status is widened here to the keys of the table above.
 */
interface PreviewProps extends Omit<AttachmentState, 'status'> {
  status: keyof typeof statuses;
  disabled: boolean;
  onRemove(): void;
}

export function ChatAttachmentPreview({ draft, status, error, disabled, onRemove }: PreviewProps) {
  // Holds the address that failed, not a flag: when the draft gets another preview address the two
  // differ, and the picture is tried again. It stands before the early return because hooks must
  // run on every render.
  const [unreadable, setUnreadable] = useState<string>();
  if (!draft) return null;
  const { previewUrl } = draft;
  // While a file is being prepared its type is only audio or image, so clip.mov with type
  // video/quicktime arrives as an image. The name corrects label and icon, and keeps an img from
  // trying to show it.
  const kind = isVideoName(draft.name) ? 'video' : draft.type;
  const [kindLabel, KindIcon] = kinds[kind];
  const [statusLabel, tone] = statuses[status];
  // The last entry is false for a file that was not compressed and is filtered out before joining.
  // A compressed image of 256000 bytes reads "Immagine · 250 KB · Ottimizzata".
  const facts = [kindLabel, formatAttachmentSize(draft.size), draft.compressed && 'Ottimizzata'];
  return (
    <div
      className={cx(
        'flex flex-col gap-2 rounded-lg border bg-surface p-2',
        status === 'error' ? 'border-danger' : 'border-line',
      )}
    >
      <div className="flex items-center gap-3">
        <span className="flex size-17 shrink-0 items-center justify-center overflow-hidden rounded-md bg-sunken text-muted">
          {kind === 'image' && unreadable !== previewUrl ? (
            <img
              src={previewUrl}
              alt="Anteprima allegato"
              className="size-full object-cover"
              onError={() => setUnreadable(previewUrl)}
            />
          ) : (
            <KindIcon className="size-6" />
          )}
        </span>
        <div className="min-w-0 grow">
          <p className="truncate font-semibold">{draft.name}</p>
          <p className="mb-1 text-xs text-muted">{facts.filter(Boolean).join(' · ')}</p>
          <StatusPill tone={tone} className="uppercase">
            {statusLabel}
          </StatusPill>
        </div>
        <IconButton
          icon={CloseIcon}
          label="Rimuovi allegato"
          disabled={disabled || status === 'uploading'}
          onClick={onRemove}
        />
      </div>
      {draft.type === 'audio' && draft.file && (
        // oxlint-disable-next-line jsx-a11y/media-has-caption
        <audio controls preload="metadata" src={previewUrl} className="h-10 w-full">
          Il browser non supporta la riproduzione audio.
        </audio>
      )}
      {error && (
        <p role="alert" className="flex gap-2 px-1 text-xs text-danger">
          <ErrorIcon className="size-4 shrink-0" />
          {error}
        </p>
      )}
    </div>
  );
}
