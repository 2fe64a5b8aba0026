/*
 * Answers with a profile's professional references, either for a visitor or for the owner. A
 * visitor gets only what the profile shows, with the lists for writing left empty. The owner must
 * be acting as that very profile and also gets the references to write and the possible authors.
 */
import { exact, oneOf } from '#core/data/exact.ts';
import { referencesData } from '#features/proofs/references/reference.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { identityCard } from '../../domain/identities.ts';
import {
  eligibleAuthors,
  receivedReferences,
  referencesToWrite,
  shownReferences,
} from '../../domain/proofs/references.ts';
import { requireSight } from '../../domain/workers/sight.ts';
import { visitingMembers } from '../../domain/workers/targets.ts';

const question = exact({
  ...actingMembers,
  ...visitingMembers,
  source_scope: oneOf('connections'),
});

export default defineProcedure({
  name: 'get_professional_references_data',
  actor: 'viewer',
  accepts: question,
  check: referencesData,
  handler({ db, context: viewer, payload }) {
    const { context_type, context_id: id } = payload;
    // A function, so the name is looked up only after the checks of either branch have passed.
    const head = () => ({
      ok: true as const,
      source_scope: 'connections' as const,
      context: { context_type, context_id: id, name: identityCard(db, context_type, id)!.name },
      coverage: { connections: true as const, agreements: false as const },
    });
    if (payload.view_mode) {
      if (context_type !== 'worker') refuse(404, 'profile_not_found');
      const { sections } = requireSight(db, viewer, id, payload.preview_as_visitor);
      // A closed section gives an empty list, not a refusal, so the rest of the reply still
      // arrives.
      const received = sections.professional_references ? shownReferences(db, viewer.id, id) : [];
      return { ...head(), is_owner: false, received, to_write: [], eligible_authors: [] };
    }
    // Both id and type must match, so acting as one's company does not open one's own worker page
    // here.
    if (viewer.id !== id || viewer.type !== context_type) refuse(403, 'context_not_allowed');
    return {
      ...head(),
      is_owner: true,
      received: receivedReferences(db, id),
      to_write: referencesToWrite(db, id),
      eligible_authors: context_type === 'worker' ? eligibleAuthors(db, id) : [],
    };
  },
});
