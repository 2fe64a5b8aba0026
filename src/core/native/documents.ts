/*
 * Opens a document from an address: in a browser as a new tab, on the phone by downloading it into
 * the cache folder and passing the local file to a viewer. `openDocument` binds the real device,
 * while `openDocumentWith` takes the platform as an argument, so tests can replace it. The address
 * is checked before either path, and the caller is asked again between the steps whether it still
 * wants the document.
 */
import { codeError } from '#core/data/errors.ts';
import { files, type NativeFiles } from './files.ts';
import { isNativePlatform } from './platform.ts';
import { shellPlugin } from './shellPlugin.ts';

interface Transfer {
  downloadFile(download: { url: string; path: string }): Promise<unknown>;
}
interface Viewer {
  openDocumentFromLocalPath(file: { path: string }): Promise<void>;
}

interface DocumentPlatform {
  isNative(): boolean;
  files: Pick<NativeFiles, 'mkdir' | 'getUri' | 'deleteFile'>;
  transfer: Transfer;
  viewer: Viewer;
  openWindow(url: string): void;
}

interface Opening {
  /** Whether the caller still wants the document. */
  isCurrent?(): boolean;
}

const nativeViewer = shellPlugin<Viewer>('FileViewer', { openDocumentFromLocalPath: true });

export const FileViewer: Viewer = Object.freeze({
  async openDocumentFromLocalPath(file: { path: string }) {
    if (!isNativePlatform()) throw new Error('Not implemented in web');
    await nativeViewer.openDocumentFromLocalPath(file);
  },
});

const device: DocumentPlatform = {
  isNative: isNativePlatform,
  files,
  transfer: shellPlugin<Transfer>('FileTransfer', { downloadFile: true }),
  viewer: FileViewer,
  // With `noopener` the browser returns null even when the tab opens, so the result tells nothing
  // and is dropped.
  openWindow: (url) => void window.open(url, '_blank', 'noopener,noreferrer'),
};

const folder = 'quillorant-viewer';
const directory = 'CACHE';
/** Other people write these addresses: `javascript:` would run code, `file:` read the device. */
const openableScheme = /^(?:https?|blob):$/;

export function documentExtension(url: string): string {
  // Looks at the path alone, so a query does not matter: `diploma.PNG?token=1` gives `.png`.
  return /\.[a-z0-9]{1,8}$/i.exec(URL.parse(url)?.pathname ?? '')?.[0].toLowerCase() ?? '.pdf';
}

/** Letters without their accents, digits and dashes: what every file system takes. */
export function plainFileName(name: string): string {
  // NFD splits an accented letter into letter and mark, so only the mark is removed; unsplit, the
  // whole letter would become a dash. `Caffè & Co.` gives `Caffe-Co`.
  return name
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^\w-]+/g, '-')
    .replace(/^-+|-+$/g, '');
}

export const documentFileName = (displayName: string) =>
  plainFileName(displayName).slice(0, 48) || 'documento';

/** In a browser a new tab opens; the phone's shell downloads the file and hands it to its viewer. */
export const openDocument = (url: string, displayName = 'Documento', opening: Opening = {}) =>
  openDocumentWith(device, url, displayName, opening);

export async function openDocumentWith(
  platform: DocumentPlatform,
  url: string,
  displayName = 'Documento',
  { isCurrent = () => true }: Opening = {},
): Promise<void> {
  if (!url || !isCurrent()) return;
  // An address that does not parse has no scheme and is refused as well, relative ones included.
  if (!openableScheme.test(URL.parse(url)?.protocol ?? '')) throw codeError('INVALID_DOCUMENT_URL');
  if (!platform.isNative()) return platform.openWindow(url);

  // The folder usually exists already.
  await platform.files.mkdir({ path: folder, directory, recursive: true }).catch(() => {});
  // Asked after each wait, since the caller may leave meanwhile. Up to the download no file
  // exists, so a plain return is enough.
  if (!isCurrent()) return;
  // The random part keeps two openings with the same title from sharing a file.
  const path = `${folder}/${documentFileName(displayName)}-${crypto.randomUUID()}${documentExtension(url)}`;
  const { uri } = await platform.files.getUri({ path, directory });
  if (!isCurrent()) return;
  try {
    await platform.transfer.downloadFile({ url, path: uri });
    if (isCurrent()) await platform.viewer.openDocumentFromLocalPath({ path: uri });
  } finally {
    // Runs after a failure too. A failed delete is swallowed, so that it cannot replace the
    // download's own error.
    if (!isCurrent()) await platform.files.deleteFile({ path, directory }).catch(() => {});
  }
}
