import { createBackendError } from '#core/data/errors.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { ApplicationsService } from '../adapter/applicationCalls.records.ts';
import { offerText } from '../announcement/terms.records.ts';

/**
 * A yes is given to what was on screen. The revision of an application says nothing of its
 * announcement, so that is read once more before the answer leaves.
 */
export async function assertSameOffer(
  service: Pick<ApplicationsService, 'applications'>,
  asked: Acting & { application_id: string },
  shown: string,
): Promise<void> {
  const { items } = await service.applications(asked);
  // One that was answered meanwhile may have been answered by this very command.
  const waits = items.find(({ can_decide }) => can_decide);
  if (waits && offerText(waits.job) !== shown) throw createBackendError(409, 'JOB_CHANGED');
}
