import type { PDFWorker } from 'pdfjs-dist';
// oxlint-disable-next-line import/default
import pdfWorkerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url';

/** One of the two. */
export interface PdfSource {
  url?: string;
  loadBytes?: () => Promise<ArrayBuffer | Uint8Array>;
}

/** In layout pixels. The canvas has up to twice as many, whatever the size of the page. */
const width = 440;

async function loadRenderer() {
  const renderer = await import('pdfjs-dist/legacy/build/pdf.mjs');
  renderer.GlobalWorkerOptions.workerSrc = pdfWorkerUrl;
  return renderer;
}

/** Started ahead, as its script is large. The next drawing takes it. */
let spareWorker: PDFWorker | undefined;

export async function warmPdfRenderer(): Promise<void> {
  const { PDFWorker } = await loadRenderer();
  spareWorker ??= new PDFWorker();
  await spareWorker.promise.catch(() => (spareWorker = undefined));
}

/** Aborting the signal stops the drawing and frees the document. */
export async function drawFirstPage(
  { url, loadBytes }: PdfSource,
  canvas: HTMLCanvasElement,
  { signal, onRatio }: { signal: AbortSignal; onRatio(ratio: number): void },
): Promise<void> {
  const [renderer, bytes] = await Promise.all([loadRenderer(), loadBytes?.()]);
  signal.throwIfAborted();
  // The renderer takes its bytes away to its worker, and the caller may still need them.
  const source = bytes ? { data: new Uint8Array(bytes).slice() } : { url };
  const worker = spareWorker;
  spareWorker = undefined;
  const opening = renderer.getDocument({ ...source, worker, isEvalSupported: false });
  signal.addEventListener('abort', () => void opening.destroy().then(() => worker?.destroy()));

  const page = await (await opening.promise).getPage(1);
  signal.throwIfAborted();
  const size = page.getViewport({ scale: 1 });
  onRatio(size.width / size.height);
  const density = Math.min(2, Math.max(1, window.devicePixelRatio || 1));
  const viewport = page.getViewport({ scale: (width * density) / size.width });
  canvas.width = Math.ceil(width * density);
  canvas.height = Math.ceil(viewport.height);
  const drawing = page.render({ canvas, viewport, background: 'white' });
  signal.addEventListener('abort', () => drawing.cancel());
  await drawing.promise;
}
