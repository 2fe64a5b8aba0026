/*
 * Shows a comment's image, or in its place a loading text or a failure with a retry.
 * `CommentImage` mounts `ActiveImage` only while the box is in the viewport and the page is
 * visible, and that hands `resolve` to a session which supplies the address. Leaving the view
 * unmounts it, so what it remembers of a broken address or an open viewer is lost.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { useController } from '#core/hooks/useController.ts';
import { useStable } from '#core/hooks/useStable.ts';
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { useInViewport } from '#features/posts/feed/useInViewport.ts';
import { ImageViewerDialog } from '#features/posts/viewer/ImageViewerDialog.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import {
  type CommentImageSession,
  type CommentImageState,
  createCommentImageSession,
} from './imageSession.controller.ts';

interface CommentImageProps {
  imageId: string;
  resolve(): Promise<string | null>;
}

/**
 * Stands outside the component to remain the same function in every render: `useSyncExternalStore`
 * subscribes anew whenever it is given another one.
 */
function onVisibilityChange(listener: () => void) {
  document.addEventListener('visibilitychange', listener);
  return () => document.removeEventListener('visibilitychange', listener);
}

/** Asks for an address only while somebody can see it. Its box keeps one size, so no row jumps. */
export function CommentImage(props: CommentImageProps) {
  const { elementRef, isVisible } = useInViewport({ threshold: 0 });
  const isPageVisible = useSyncExternalStore(onVisibilityChange, isDocumentVisible);
  return (
    <div ref={elementRef} className="mt-2 h-44 w-56 max-w-full rounded-md bg-sunken">
      {isVisible && isPageVisible && <ActiveImage {...props} />}
    </div>
  );
}

function useCommentImageUrl({ imageId, resolve }: CommentImageProps) {
  // `CommentRow` makes a new `resolve` on every render, so the session is given the one held here
  // instead.
  const latest = useStable({ resolve });
  const [state, { refresh }] = useController<CommentImageState, CommentImageSession>(
    () => createCommentImageSession(latest.resolve),
    imageId,
  );
  useEffect(() => void refresh(), [refresh]);
  return { ...state, refresh };
}

function ActiveImage(props: CommentImageProps) {
  const { status, url, refresh } = useCommentImageUrl(props);
  // Both states hold an address, not a yes or no. When a refresh brings another one, it is tried
  // although the last was broken, and the viewer counts as closed.
  const [brokenUrl, setBrokenUrl] = useState<string | null>(null);
  const [viewed, setViewed] = useState<string | null>(null);

  if (url && url !== brokenUrl) {
    return (
      <>
        <Pressable
          aria-label="Apri immagine del commento"
          className="block size-full overflow-hidden rounded-md"
          onClick={() => setViewed(url)}
        >
          <img
            src={url}
            alt="Immagine allegata al commento"
            className="size-full object-cover"
            onError={() => setBrokenUrl(url)}
          />
        </Pressable>
        <ImageViewerDialog
          imageUrl={url}
          open={viewed === url}
          onOpenChange={(open) => setViewed(open ? url : null)}
        />
      </>
    );
  }
  function retry(): void {
    // Cleared first, so that the same address is tried again if the refresh brings it back.
    setBrokenUrl(null);
    void refresh();
  }
  // Every other failure shares the second text, also an address that was received but whose image
  // the browser could not load.
  const failure =
    status === 'expired'
      ? 'Aggiorna per visualizzare di nuovo l’immagine.'
      : 'Immagine non disponibile.';
  return (
    <div className="flex size-full flex-col items-center justify-center gap-3 p-3 text-center text-xs text-muted">
      {status === 'loading' ? (
        'Caricamento immagine…'
      ) : (
        <>
          <output>{failure}</output>
          <Button data-retry size="sm" variant="outline" onClick={retry}>
            Riprova
          </Button>
        </>
      )}
    </div>
  );
}
