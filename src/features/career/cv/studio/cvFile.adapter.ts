import type { IsCurrent } from '#core/data/currency.ts';
import { FileViewer } from '#core/native/documents.ts';
import { downloadFile } from '#core/native/download.ts';
import { files } from '#core/native/files.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { shareSheet } from '#core/native/share.ts';
import { cvFileName } from '../templates/cv.records.ts';

const folder = 'quillorant-cv';
const directory = 'DOCUMENTS';

const base64Of = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve((reader.result as string).split(',')[1]!));
    reader.addEventListener('error', () => reject(reader.error));
    reader.readAsDataURL(file);
  });

/** The file's address on the phone; null when nobody wants it any more. */
export async function writeNativePdf(file: Blob, name: string, isCurrent: IsCurrent) {
  if (!isCurrent()) return null;
  const data = await base64Of(file);
  // The folder usually exists already.
  await files.mkdir({ path: folder, directory, recursive: true }).catch(() => {});
  if (!isCurrent()) return null;
  const { uri } = await files.writeFile({ path: `${folder}/${name}.pdf`, directory, data });
  return isCurrent() ? uri : null;
}

/** A browser downloads the file; a phone keeps it among its documents, then shows or shares it. */
export async function handOutCv(
  way: 'view' | 'share',
  file: Blob,
  title: string,
  isCurrent: IsCurrent,
): Promise<void> {
  const name = cvFileName(title);
  if (!isNativePlatform()) return downloadFile(`${name}.pdf`, file, isCurrent);
  const url = await writeNativePdf(file, name, isCurrent);
  if (!url) return;
  if (way === 'view') await FileViewer.openDocumentFromLocalPath({ path: url });
  else
    await shareSheet.share({ title, text: 'Curriculum Vitae', url, dialogTitle: 'Condividi CV' });
}
