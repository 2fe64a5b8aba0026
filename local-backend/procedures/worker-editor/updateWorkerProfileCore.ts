/*
 * Saves changes to the acting worker's own profile and its audiences, then answers with the
 * editor's full view. That view is built after the save, so the caller gets the stored state and
 * needs no second read.
 */
import { exact, optional } from '#core/data/exact.ts';
import { workerEditorProjection } from '#features/worker-editor/adapter/editorProfile.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import {
  editorProjection,
  ownWorkerId,
  saveOwnProfile,
} from '../../domain/workerEditor/ownProfile.ts';
import { audiencesPatch, profilePatch } from '../../domain/workerEditor/patch.ts';

const command = exact({
  ...actingMembers,
  patch: optional(profilePatch),
  visibility: optional(audiencesPatch),
});

export default defineProcedure({
  name: 'update_worker_profile_core',
  actor: 'context',
  accepts: command,
  check: workerEditorProjection,
  handler(call) {
    const id = ownWorkerId(call.context);
    // Either part may be missing; an empty patch lets the audiences be changed alone.
    saveOwnProfile(call, id, call.payload.patch ?? {}, call.payload.visibility);
    return editorProjection(call, id);
  },
});
