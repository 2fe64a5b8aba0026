/*
 * Takes questions about company pictures and commands that upload them, and passes each to the
 * domain module that handles it.
 */
import { either, having, oneOf } from '#core/data/exact.ts';
import { brandMediaPolicy } from '#features/company-management/adapter/brandMedia.records.ts';
import { defineFunction } from '../core/procedure.ts';
import {
  manageUpload,
  pictureQuestion,
  showPicture,
  uploadCommand,
} from '../domain/companies/pictures.ts';

const command = either(pictureQuestion, uploadCommand);

export default defineFunction({
  name: 'company-profile-assets',
  actor: 'account',
  accepts: command,
  maxUploadBytes: brandMediaPolicy.maxBytes,
  check: having({ success: oneOf(true) }),
  // `uploadCommand` is used once more as a guard here: what it does not match can only be a
  // question.
  handler: ({ payload, ...call }) =>
    uploadCommand(payload) ? manageUpload(call, payload) : showPicture(call, payload),
});
