/*
 * Uploads and discards the files of a worker's profile through one edge function. Both methods
 * check the context before they send anything, and pass the expected account beside the body, not
 * in it. When a discard meets a conflict, the saved profile is read again to tell whether the file
 * is still in use.
 */
import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import { requireText } from '#backend/commandParts.records.ts';
import { createBackendError, errorStatus } from '#core/data/errors.ts';
import { having, text, uuidString } from '#core/data/exact.ts';
import { assetsInUse } from './editorProfile.records.ts';
import type { WorkerOwnerCalls } from './workerWrites.records.ts';

interface MediaCommand {
  /**
   * The type admits a company, but `mediaContext` refuses it with a 400 before any request.
   */
  context_type: 'worker' | 'company';
  context_id: string;
  expected_account_id?: string;
}

interface Upload extends MediaCommand {
  file: Blob;
  purpose?: string;
  /** Made once for each chosen file, so that an upload sent again gives the same asset. */
  request_id: string;
}

/** An upload whose reply was lost is known only by its `request_id`. */
interface Discard extends MediaCommand {
  id?: string | null;
  request_id?: string;
}

const assets = 'worker-profile-assets';
const withItem = having({ item: having({ id: text(1) }) });

function mediaContext({ context_type, context_id }: MediaCommand) {
  if (context_type !== 'worker') throw createBackendError(400, 'INVALID_WORKER_CONTEXT');
  return { context_type, context_id: requireText(context_id, 'INVALID_WORKER_CONTEXT', 120) };
}

/** The owner's uploads: portrait, cover, documents and the pictures of projects. */
export function createWorkerProfileAssetsClient(
  client: CallableClient,
  { getEditorData }: Pick<WorkerOwnerCalls, 'getEditorData'>,
) {
  const backend = createBackendCaller(client);
  const send = async (body: object, { expected_account_id }: MediaCommand) =>
    (await backend.edge(assets, body, { expectedAccountId: expected_account_id })).data;

  return Object.freeze({
    async uploadProfileMedia(command: Upload): Promise<{ id: string }> {
      const { file, purpose = '', request_id } = command;
      // This and the next check come before the form is built, so an upload without a file or a
      // UUID never leaves the client.
      if (!(file instanceof Blob)) throw createBackendError(400, 'ASSET_FILE_REQUIRED');
      if (!uuidString(request_id)) throw createBackendError(400, 'ASSET_REQUEST_ID_REQUIRED');
      const fields = { ...mediaContext(command), action: 'save', purpose, request_id };
      const form = new FormData();
      for (const [name, value] of Object.entries(fields)) form.append(name, value);
      form.append('file', file, 'asset');
      const reply = await send(form, command);
      // A reply without an `item.id` counts as a failure, since the caller could not refer to the
      // asset.
      if (!withItem(reply)) throw createBackendError();
      return { id: reply.item.id };
    },

    async discardProfileMedia(command: Discard): Promise<{ discarded?: true; referenced?: true }> {
      const context = mediaContext(command);
      let { id } = command;
      try {
        // Without an id, the asset is looked up by its `request_id`. If the status names no item,
        // `id` stays empty, nothing is deleted and the result is `discarded`.
        if (!id) {
          const { request_id } = command;
          const status = await send({ ...context, action: 'get_status', request_id }, command);
          if (withItem(status)) id = status.item.id;
        }
        if (id) await send({ ...context, action: 'delete', id }, command);
      } catch (error) {
        // An upload that never arrived leaves nothing to discard.
        if (errorStatus(error) === 404) return { discarded: true };
        // Only a conflict over a known id can be settled from the profile; any other failure goes
        // to the caller as it came.
        if (errorStatus(error) !== 409 || !id) throw error;
        const { expected_account_id } = command;
        const { profile } = await getEditorData({ ...context, expected_account_id });
        // If `cover` is still the profile's cover image, the answer is `referenced` and not an
        // error. A conflict over an id that the profile does not use ends in the error below.
        if (assetsInUse(profile).includes(id)) return { referenced: true };
        throw createBackendError(409, 'MEDIA_RECONCILIATION_REQUIRED');
      }
      return { discarded: true };
    },
  });
}
