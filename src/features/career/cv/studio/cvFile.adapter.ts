import type { jsPDF } from 'jspdf';
import type { IsCurrent } from '#core/data/currency.ts';
import { FileViewer } from '#core/native/documents.ts';
import { files } from '#core/native/files.ts';
import { isNativePlatform } from '#core/native/platform.ts';
import { shareSheet } from '#core/native/share.ts';
import { cvFileName } from '../templates/cv.records.ts';

const folder = 'quillorant-cv';
const directory = 'DOCUMENTS';

/** The file's address on the phone; null when nobody wants it any more. */
export async function writeNativePdf(doc: jsPDF, name: string, isCurrent: IsCurrent) {
  if (!isCurrent()) return null;
  const address = doc.output('datauristring');
  const data = address.slice(address.indexOf(',') + 1);
  // The folder usually exists already.
  await files.mkdir({ path: folder, directory, recursive: true }).catch(() => {});
  if (!isCurrent()) return null;
  const { uri } = await files.writeFile({ path: `${folder}/${name}.pdf`, directory, data });
  return isCurrent() ? uri : null;
}

/** A browser downloads the file; a phone keeps it among its documents, then shows or shares it. */
export async function handOutCv(
  way: 'view' | 'share',
  doc: jsPDF,
  title: string,
  isCurrent: IsCurrent,
): Promise<void> {
  const name = cvFileName(title);
  if (!isNativePlatform()) {
    if (isCurrent()) doc.save(`${name}.pdf`);
    return;
  }
  const url = await writeNativePdf(doc, name, isCurrent);
  if (!url) return;
  if (way === 'view') await FileViewer.openDocumentFromLocalPath({ path: url });
  else
    await shareSheet.share({ title, text: 'Curriculum Vitae', url, dialogTitle: 'Condividi CV' });
}
