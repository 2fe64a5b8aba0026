/*
 * Answers the same picture questions for callers without an account; upload commands are not
 * accepted, and a signed address is required in the reply.
 */
import { having, oneOf, text } from '#core/data/exact.ts';
import { defineFunction } from '../core/procedure.ts';
import { pictureQuestion, showPicture } from '../domain/companies/pictures.ts';

export default defineFunction({
  name: 'company-profile-assets/public',
  actor: 'anyone',
  accepts: pictureQuestion,
  check: having({ success: oneOf(true), signed_url: text(1) }),
  handler: (call) => showPicture(call, call.payload),
});
