/*
 * Turns an image item into the id of a stored image: it asks for the status, uploads if nothing is
 * ready, and asks once more if the upload gave no clear answer. The requests carry the same
 * `request_id`, which ties a repeated try to the earlier one.
 */
import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { isUuidString } from '#core/data/guards.ts';
import type { ImageItem, WorkflowOptions } from './postWorkflow.records.ts';

interface StoredImage {
  file_state?: string | null;
  item?: { id: string } | null;
}

interface ImageStore<Scope> {
  getPostMediaStatus(
    command: Scope & { request_id: string },
    options: WorkflowOptions,
  ): Promise<StoredImage>;
  savePostMedia(
    command: Scope & { request_id: string; file: Blob },
    options: WorkflowOptions,
  ): Promise<StoredImage>;
}

const idOf = ({ item }: StoredImage) => (isUuidString(item?.id) ? item.id : null);

/**
 * The id of the image on the server. It asks before it sends, so a retry with the same item uploads
 * nothing twice. With `manualRecovery` an unknown outcome is left to the person's next press.
 */
export async function uploadPostMediaOnce<Scope extends object>(
  adapter: ImageStore<Scope>,
  { id, file, request_id }: ImageItem,
  scope: Scope,
  assertCurrent: () => void = () => {},
  { manualRecovery = false } = {},
): Promise<string> {
  assertCurrent();
  // An item with both an id and a file counts as one to upload.
  if (isUuidString(id) && !file) return id;
  if (!(file instanceof Blob) || !isUuidString(request_id)) {
    throw createBackendError(400, 'POST_MEDIA_DRAFT_INVALID');
  }
  const request = { ...scope, request_id };

  async function findUploaded(): Promise<string | null> {
    let status: StoredImage;
    try {
      status = await adapter.getPostMediaStatus(request, { assertCurrent });
    } catch (error) {
      // First, so that a caller who is no longer current gets that error and not the one of the
      // store.
      assertCurrent();
      if (errorStatus(error) === 404) return null;
      throw error;
    }
    assertCurrent();
    const isGone = status.file_state === 'pending_delete' || status.file_state === 'deleted';
    if (manualRecovery && isGone) throw createBackendError(409, 'POST_MEDIA_DRAFT_UNAVAILABLE');
    // Any other state counts as not found, and the upload goes ahead.
    return status.file_state === 'ready' ? idOf(status) : null;
  }

  const known = await findUploaded();
  if (known) return known;

  let saved: string | null = null;
  try {
    saved = idOf(await adapter.savePostMedia({ ...request, file }, { assertCurrent }));
  } catch (error) {
    assertCurrent();
    // A status below 500, such as 413, is a clear refusal. A failure without a status is treated
    // as 500: the image may have arrived, so the code goes on to ask.
    if ((errorStatus(error) ?? 500) < 500) throw error;
  }
  assertCurrent();
  if (!saved && !manualRecovery) {
    saved = await findUploaded().catch((error: unknown) => {
      assertCurrent();
      // A question that also fails without a status settles nothing and ends as uncertain below.
      if (errorStatus(error) !== undefined) throw error;
      return null;
    });
  }
  if (!saved) throw createBackendError(503, 'POST_MEDIA_UPLOAD_UNCERTAIN');
  return saved;
}
