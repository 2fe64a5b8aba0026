/*
 * Gathers the confirmations and the linked evidence of one's own profile into one record. The
 * three reads start together and count only as a set: if one fails the result is null, so partial
 * proofs are not mistaken for complete ones.
 */
import type { Acting } from '#core/identity/actingScope.ts';
import { isStanding } from '../endorsements/endorsement.records.ts';
import { isActiveLink } from '../evidence/catalog.records.ts';
import type { OwnProofs, OwnProofServices } from './lostProofs.records.ts';

/** Null when they cannot be read now. */
export async function readOwnProofs(
  { endorsementService, workerEvidenceService }: OwnProofServices,
  acting: Acting,
): Promise<OwnProofs | null> {
  const catalogOf = (source_scope: 'profile' | 'practical_tests') =>
    workerEvidenceService.manageEvidence({ ...acting, action: 'list', source_scope });
  try {
    const [{ endorsements }, profile, tests] = await Promise.all([
      endorsementService.getData({
        ...acting,
        source_scope: 'connections',
        action: 'list_incoming',
        worker_profile_id: acting.context_id,
      }),
      catalogOf('profile'),
      catalogOf('practical_tests'),
    ]);
    // A skill confirmed by two people keeps its key twice, because `questionBeforeLoss` counts
    // confirmations.
    return {
      confirmed: endorsements.filter(isStanding).map(({ skill_key }) => skill_key),
      links: [...profile.links, ...tests.links].filter(isActiveLink),
      followCorrections: profile.follows_corrections === true,
    };
  } catch {
    return null;
  }
}
