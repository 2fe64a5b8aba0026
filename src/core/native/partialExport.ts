import { codeError } from '#core/data/errors.ts';
import { downloadFile } from './download.ts';
import { files } from './files.ts';
import { isNativePlatform } from './platform.ts';
import { shareSheet } from './share.ts';

const prefix = 'quillorant-export-parziale-';
const leftover = new RegExp(`^${prefix}[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\\.json$`);
const directory = 'CACHE';
const cleanupFailed = () => codeError('privacy_cache_cleanup_failed');

/** Files that an export of this page is writing or sharing now; a sweep leaves them alone. */
const inFlight = new Set<string>();
let swept: Promise<void> | null = null;

/** Hands the person a copy of their data. Nothing happens once `isCurrent` says no. */
export async function exportPartialData(
  packet: unknown,
  isCurrent: () => boolean = () => true,
): Promise<void> {
  const name = `${prefix}${crypto.randomUUID()}.json`;
  const content = JSON.stringify(packet, null, 2);
  if (!isCurrent()) return;
  if (isNativePlatform()) await shareFile(name, content, isCurrent);
  else downloadFile(name, new Blob([content], { type: 'application/json' }), isCurrent);
}

/** The file lies in the app's cache no longer than the share sheet needs it. */
async function shareFile(name: string, data: string, isCurrent: () => boolean): Promise<void> {
  await cleanupExportLeftovers();
  if (!isCurrent()) return;
  const place = { path: name, directory } as const;
  inFlight.add(name);
  let failure: { cause: unknown } | null = null;
  try {
    const { uri } = await files.writeFile({ ...place, data, encoding: 'utf8' });
    if (isCurrent()) await shareSheet.share({ title: 'Copia parziale dei dati', files: [uri] });
  } catch (cause) {
    failure = { cause };
  }
  try {
    await files.deleteFile(place);
  } catch {
    swept = null;
    failure ??= { cause: cleanupFailed() };
  } finally {
    inFlight.delete(name);
  }
  if (failure) throw failure.cause;
}

/** An app that was killed while sharing leaves its file behind: it must not stay. */
export function cleanupExportLeftovers(): Promise<void> {
  if (!isNativePlatform()) return Promise.resolve();
  swept ??= sweep().catch(() => {
    swept = null;
    throw cleanupFailed();
  });
  return swept;
}

async function sweep(): Promise<void> {
  const { files: entries } = await files.readdir({ path: '', directory });
  for (const { name, type } of entries) {
    if (type !== 'file' || !leftover.test(name) || inFlight.has(name)) continue;
    await files.deleteFile({ path: name, directory });
  }
}
