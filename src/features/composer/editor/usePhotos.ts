import { useEffect, useEffectEvent, useState, useSyncExternalStore } from 'react';
import { createSnapshot } from '#core/data/snapshot.ts';
import { canTakeFocus, focusOwner } from '#core/page/focus.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { createPostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';
import { useWhenHidden } from '#features/posts/card/useWhenHidden.ts';
import type { ComposerImage } from '../drafts/postDraft.records.ts';
import { checkPostPhoto, isPostPhoto, postImageLimits } from '../pieces/photo.records.ts';
import type { Composer } from './useComposer.ts';

interface PhotoSelection {
  files: readonly File[];
  replacedId?: string;
  opener: Element | null;
  /** The draft and its images when the files were chosen. */
  stamp: string;
}

/**
 * A phone's picker hides the page, and a hidden page gives its composer up. The chosen files wait here
 * for the composer that shows the same draft next.
 */
const picked = createSnapshot<{ draftKey?: string; files?: readonly File[] }>({});

/** A native listener, since React's own no longer hear of an input that has left the page. */
function deliverFiles(input: HTMLInputElement, draftKey: string): void {
  input.onchange = () => {
    const files = [...(input.files ?? [])];
    input.value = '';
    if (files.length > 0) picked.publish({ draftKey, files });
  };
}

const inlineImages = 2;

function toImage(file: File): ComposerImage {
  const media = createPostMediaDraft(file);
  return { ...media, id: media.request_id, previewUrl: URL.createObjectURL(file) };
}

function restoreFocus(opener: Element | null): void {
  const buttons = [...document.querySelectorAll('[aria-label="Aggiungi immagini"]')].reverse();
  const target = [opener, ...buttons].find(
    (element) =>
      element &&
      element !== document.body &&
      canTakeFocus(element) &&
      element.getClientRects().length > 0 &&
      !element.closest('[aria-hidden=true]'),
  );
  if (target instanceof HTMLElement) target.focus({ preventScroll: true });
}

/** From chosen files over the crop dialog to the images of the draft. */
export function usePhotos(composer: Composer) {
  const { props, images, requestId, setError } = composer;
  const draftKey = props.editPost?.id ?? requestId;
  const mayAdd = () => composer.isAllowed() && !composer.isHalted && isDocumentVisible();
  // By ids: renewed addresses of published images make a new list, which must not close the crop.
  const stamp = [requestId, ...images.map(({ id }) => id)].join();
  const [selection, setSelection] = useState<PhotoSelection | null>(null);
  if (selection && (selection.stamp !== stamp || !mayAdd())) setSelection(null);
  useWhenHidden(() => setSelection(null));

  function add(files: readonly File[], replacedId?: string): void {
    if (props.postWorkflow && !files.every(isPostPhoto)) {
      return setError('Usa immagini JPEG, PNG o WebP fino a 10 MB ciascuna.');
    }
    const added = files.map(toImage);
    const next = replacedId
      ? images.map((image) => (image.id === replacedId ? added[0]! : image))
      : [...images, ...added];
    composer.setImages(next);
    if (!replacedId && !props.isModal && next.length > inlineImages) props.onOpenChange?.(true);
  }

  function select(files: readonly File[], replacedId?: string): void {
    if (selection || !mayAdd()) return;
    setError(null);
    if (!props.postWorkflow) return add(files);
    try {
      files.forEach(checkPostPhoto);
    } catch (error) {
      return setError((error as Error).message);
    }
    if (!replacedId && images.length + files.length > postImageLimits.count) {
      return setError('Puoi allegare al massimo 8 immagini.');
    }
    setSelection({ files, replacedId, stamp, opener: focusOwner() });
  }

  const waiting = useSyncExternalStore(picked.subscribe, picked.getSnapshot);
  const takePicked = useEffectEvent(() => {
    if (waiting !== picked.getSnapshot() || waiting.draftKey !== draftKey || !mayAdd()) return;
    picked.publish({});
    select(waiting.files!);
  });
  // oxlint-disable-next-line react/set-state-in-effect
  useEffect(() => takePicked());

  return {
    chooserRef(input: HTMLInputElement | null): void {
      if (input) deliverFiles(input, draftKey);
    },
    reframe: ({ id, file }: ComposerImage) => select([file as File], id),
    remove(position: number): void {
      if (composer.isAllowed()) composer.setImages(images.toSpliced(position, 1));
    },
    /** The properties of the crop dialog, while a selection waits for it. */
    crop: selection && {
      files: selection.files,
      isCurrent: mayAdd,
      onCancel: () => setSelection(null),
      onConfirm(prepared: File[]): void {
        setSelection(null);
        if (mayAdd()) add(prepared, selection.replacedId);
      },
      onRestoreFocus: () => restoreFocus(selection.opener),
    },
  };
}
