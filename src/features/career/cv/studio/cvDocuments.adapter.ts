/*
 * Builds the CV service: the table's calls come from createOperations, while saving is written by
 * hand because it sends a file as form data.
 */
import { type CallableClient, createBackendCaller } from '#backend/caller.ts';
import { createOperations } from '#backend/operations.ts';
import { createBackendError } from '#core/data/errors.ts';
import { checkReply, uuidString } from '#core/data/exact.ts';
import { normalizeWorkerContext } from '#features/worker-editor/adapter/workerFields.records.ts';
import { cvCalls, cvFunction, cvSaved, type WorkerCvService } from './cvDocument.records.ts';

export function createCvDocumentsAdapter(client: CallableClient): WorkerCvService {
  const backend = createBackendCaller(client);
  return {
    ...createOperations(client, cvCalls),
    async saveCvDocument(upload, guard) {
      const context = normalizeWorkerContext({ ...upload });
      const { file, request_id, title = '', template = 'quillorant' } = upload;
      // These checks run before any request, so a missing file or a malformed id fails locally
      // with a 400.
      if (!(file instanceof Blob)) throw createBackendError(400, 'CV_FILE_REQUIRED');
      if (!uuidString(request_id)) throw createBackendError(400, 'CV_REQUEST_ID_REQUIRED');
      // Form values are strings, so the list and the options travel as JSON; an absent list
      // becomes "[]" and absent options "{}".
      const fields = {
        ...{ ...context, action: 'save', title, template, request_id },
        included_sections: JSON.stringify(upload.included_sections ?? []),
        contact_options: JSON.stringify(upload.contact_options ?? {}),
      };
      const form = new FormData();
      for (const [name, value] of Object.entries(fields)) form.append(name, value);
      form.append('file', file, 'cv.pdf');
      const { data } = await backend.edge(cvFunction, form, guard);
      // The stored item is returned after the reply has passed cvSaved; any other reply fails with
      // this code.
      return checkReply(cvSaved, data, 'INVALID_CV_SAVE_ACK').item;
    },
  };
}
