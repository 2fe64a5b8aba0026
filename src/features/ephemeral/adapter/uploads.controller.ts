import { errorCode } from '#core/data/errors.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { SavedRow } from './creator.records.ts';
import { creatorError } from './creatorError.records.ts';
import type { StoryService } from './ephemeralCalls.records.ts';
import type { ContentPatch } from './ephemeralPatch.records.ts';

type Purpose = 'primary' | 'thumbnail';
type Store = Pick<StoryService, 'uploadFile' | 'discardMedia'>;

export interface ReelCreation {
  request_id: string;
  kind: 'reel';
  patch: ContentPatch;
}

/** The ids under which a file, and what is made of it, reach the backend however often they are sent. */
interface UploadRecord {
  request_id: string;
  content_request_id: string;
  assets: Partial<Record<Purpose, string>>;
  /** The Reel's draft as it was first asked for, and as the backend confirmed it. */
  reelCreation?: ReelCreation;
  reelDraft?: SavedRow;
}

const megabyte = 1024 * 1024;

/** Uploads each file once, for as long as the file object lives. */
export function createUploads(acting: Acting, assertCurrent: () => void) {
  const records = new WeakMap<Blob, UploadRecord>();
  const deleted = new Set<string | undefined>();

  function recordOf(file: Blob): UploadRecord {
    const known = records.get(file);
    if (known && !deleted.has(known.assets.primary)) return known;
    const record = {
      request_id: crypto.randomUUID(),
      content_request_id: crypto.randomUUID(),
      assets: {},
    };
    records.set(file, record);
    return record;
  }

  /** Gives the asset's id. */
  async function upload(store: Store, file: Blob, purpose: Purpose = 'primary'): Promise<string> {
    assertCurrent();
    if (!(file instanceof Blob)) throw creatorError();
    if (file.size > (file.type.startsWith('video/') ? 32 : 10) * megabyte) {
      throw creatorError('File troppo grande: massimo32MiB per video e10MiB per immagini.');
    }
    const { assets, request_id } = recordOf(file);
    assets[purpose] ??= (await store.uploadFile({ ...acting, file, purpose, request_id })).id;
    assertCurrent();
    return assets[purpose];
  }

  async function discardCover(store: Store, file: Blob): Promise<void> {
    const record = records.get(file);
    if (!record?.assets.thumbnail) return;
    await store.discardMedia({ ...acting, request_id: record.request_id }, { assertCurrent });
    records.delete(file);
  }

  return Object.freeze({
    recordOf,
    upload,
    /**
     * After a draft was refused: files that none has kept for a day are gone. Under the ids that they had, they
     * are stored only where they are missing.
     */
    sendAgain(error: unknown, ...files: Blob[]): void {
      if (errorCode(error) !== 'BACKEND_400') return;
      for (const file of files) recordOf(file).assets = {};
    },
    discardCover,
    /** Files go with their draft: one that is still in the editor has to be uploaded again. */
    forget(assetIds: readonly string[] = []) {
      for (const id of assetIds) deleted.add(id);
    },
  });
}
export type Uploads = ReturnType<typeof createUploads>;
