/*
 * Answers only picture questions, through the same `showPicture` that the account endpoint uses,
 * and takes no upload commands.
 */
import { defineFunction } from '../core/procedure.ts';
import { pictureAddress, pictureQuestion, showPicture } from '../domain/identityImages.ts';

/** For whoever is not signed in. */
export default defineFunction({
  name: 'worker-profile-assets/public',
  actor: 'anyone',
  accepts: pictureQuestion,
  check: pictureAddress,
  handler: ({ payload, ...call }) => showPicture(call, payload),
});
