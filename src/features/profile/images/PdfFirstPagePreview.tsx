/*
 * Draws the first page of a document on a canvas, under a spinner or an error until it is there.
 * An effect starts `drawFirstPage`, and its ratio, success or failure come back through `report`
 * into one state object. That object also holds the source it belongs to, by which a change of
 * source is noticed.
 */
import { useEffect, useRef, useState } from 'react';
import { cx } from '#ui/cx.ts';
import { BusyIcon } from '#ui/icons.ts';
import { drawFirstPage, type PdfSource } from './pdfPage.adapter.ts';
import { messageOf } from './useMediaActions.ts';

/**
 * With neither `isShown` nor `error` the page is still being drawn.
 */
interface Drawing extends PdfSource {
  ratio?: number;
  isShown?: boolean;
  error?: string;
}

/**
 * Width over height, about 0.707, which keeps the room until the page's own ratio is known.
 */
const a4 = 210 / 297;
const unavailable = 'Anteprima non disponibile';

/** The first page of a PDF as a picture. A new `loadBytes` draws it again, so keep that stable. */
export function PdfFirstPagePreview(props: PdfSource & { label?: string }) {
  const { url, loadBytes, label = 'Anteprima della prima pagina del documento' } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  const [last, setLast] = useState<Drawing>({ url, loadBytes });
  // Set during rendering, not in an effect, so that the former page's ratio, error and shown state
  // are gone before anything is painted for the new source.
  if (last.url !== url || last.loadBytes !== loadBytes) setLast({ url, loadBytes });
  const { ratio = a4, isShown, error } = last;

  // The canvas is rendered in every state, also beneath the spinner and the error, so the ref is
  // set when this runs.
  useEffect(() => {
    const drawing = new AbortController();
    const { signal } = drawing;
    // Merges the news, so that `{ isShown: true }` keeps the ratio told before it. Once aborted, a
    // drawing is no longer heard, and a late one cannot mark its successor as shown.
    function report(news: Drawing): void {
      if (!signal.aborted) setLast((before) => ({ ...before, ...news }));
    }
    const onRatio = (ratio: number) => report({ ratio });
    drawFirstPage({ url, loadBytes }, canvas.current!, { signal, onRatio }).then(
      () => report({ isShown: true }),
      (why: unknown) =>
        // Offline the renderer itself may be missing, and says so in words for developers.
        report({ error: navigator.onLine ? messageOf(why, unavailable) : unavailable }),
    );
    // Runs when the source changes or the preview is unmounted; `drawFirstPage` holds the same
    // signal.
    return () => drawing.abort();
  }, [url, loadBytes]);

  return (
    <div
      aria-busy={!isShown && !error}
      className="relative mx-auto w-full max-w-110 overflow-hidden rounded-sm border border-line bg-white shadow-card"
      style={{ aspectRatio: ratio }}
    >
      <canvas
        ref={canvas}
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role, jsx-a11y/no-interactive-element-to-noninteractive-role
        role="img"
        aria-label={label}
        className={cx('size-full transition-opacity duration-150', !isShown && 'opacity-0')}
      />
      {!isShown && (
        <div className="absolute inset-0 flex items-center justify-center p-6 text-center">
          {error ? (
            <p role="alert" className="text-xs font-bold wrap-anywhere text-danger-fill">
              {error}
            </p>
          ) : (
            <BusyIcon className="animate-spin text-brand" />
          )}
        </div>
      )}
    </div>
  );
}
