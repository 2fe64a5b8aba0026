/*
 * Gives workers the editor's view of their own profile. Whose profile it is follows from the
 * acting context through `ownWorkerId`, and `editorProjection` builds the same reply that follows
 * a save.
 */
import { exact } from '#core/data/exact.ts';
import { workerEditorProjection } from '#features/worker-editor/adapter/editorProfile.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { editorProjection, ownWorkerId } from '../../domain/workerEditor/ownProfile.ts';

const asked = exact(actingMembers);

export default defineProcedure({
  name: 'get_worker_profile_editor_data',
  actor: 'context',
  accepts: asked,
  check: workerEditorProjection,
  handler: (call) => editorProjection(call, ownWorkerId(call.context)),
});
