/*
 * Puts two kinds of command behind one endpoint for accounts: questions for a picture and the
 * management of uploads.
 */
import { either, having, oneOf } from '#core/data/exact.ts';
import { defineFunction } from '../core/procedure.ts';
import { pictureQuestion, showPicture } from '../domain/identityImages.ts';
import { manageUpload, uploadCommand, uploadPolicy } from '../domain/workers/uploads.ts';

const command = either(pictureQuestion, uploadCommand);

export default defineFunction({
  name: 'worker-profile-assets',
  actor: 'account',
  accepts: command,
  maxUploadBytes: uploadPolicy.maxBytes,
  check: having({ success: oneOf(true) }),
  // Asks `uploadCommand` first, so a payload that fits both kinds goes to the uploads.
  handler: ({ payload, ...call }) =>
    uploadCommand(payload) ? manageUpload(call, payload) : showPicture(call, payload),
});
