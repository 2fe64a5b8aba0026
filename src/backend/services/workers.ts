import { getProfileMediaPolicy } from '#features/worker-editor/adapter/workerMedia.records.ts';
import { createProfileImagesAdapter } from '#features/profile/images/profileImages.adapter.ts';
import { exposeCapabilities } from '../boundaries.ts';
import { createTaxProfileFacade } from '../facades/actions.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { workerCapabilities } from '../manifest.ts';
import { planCapabilities, type Wiring } from './wiring.ts';

const taxes = () => import('#features/worker-editor/fiscal/taxProfile.adapter.ts');
const reviews = () => import('#features/profile/reviews/reviews.adapter.ts');

/** A worker's profile, its editor and the career tools: one adapter serves all three. */
export function workerServices({ client, options, live }: Wiring) {
  const worker = lazy(
    () => import('#features/worker-editor/adapter/workerProfile.adapter.ts'),
    (m) => m.createWorkerProfileAdapter(client),
    { ...createProfileImagesAdapter(client, 'worker'), getProfileMediaPolicy },
  );
  const { resolve, given } = planCapabilities(
    {
      'reviews.owner_read': lazy(reviews, (m) => m.createProfileReviewsAdapter(client)),
      'tax.profile': lazy(taxes, (m) => m.createTaxProfileAdapter(client)),
      'worker.analytics': worker,
      'worker.cv': worker,
      'worker.editor': worker,
      'worker.progress': worker,
      'worker.public_profile': worker,
    },
    { 'reviews.owner_read': options.profileReviewsEnabled },
  );
  return {
    /** The whole adapter; composer and comments search people with it. */
    mentionService: exposeCapabilities(worker, ...workerCapabilities),
    profileReviewService: given('reviews.owner_read'),
    taxProfileService: createTaxProfileFacade(resolve('tax.profile')),
    workerAnalyticsService: resolve('worker.analytics'),
    workerCvService: resolve('worker.cv'),
    workerEditorService: Object.freeze({ ...resolve('worker.editor'), ...live }),
    workerProfileService: resolve('worker.public_profile'),
    workerProgressService: resolve('worker.progress'),
  };
}
