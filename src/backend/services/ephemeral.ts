/*
 * Builds stories and Flash Reels, or leaves them out altogether. Both adapters come from one
 * module, whose import waits until the page has painted.
 */
import { codeError } from '#core/data/errors.ts';
import { afterPaint } from '#core/page/motion.ts';
import type {
  ReelService,
  StoryService,
} from '#features/ephemeral/adapter/ephemeralCalls.records.ts';
import { exposeCapabilities } from '../boundaries.ts';
import { createReelServiceFacade } from '../facades/ephemeral.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import type { Wiring } from './wiring.ts';

interface EphemeralServices {
  /** Whether stories and Flash Reels exist; without them both services are absent, not null. */
  ephemeralEnabled: boolean;
  reelService?: ReelService;
  storyService?: StoryService;
}

/** Home asks for its strips while it draws its posts, which come first. */
async function adapters() {
  await afterPaint();
  return import('#features/ephemeral/adapter/ephemeral.adapter.ts');
}

export function ephemeralServices({ client, options }: Wiring): EphemeralServices {
  // Checked first, so the other two flags do not matter while the feature is off. Only a literal
  // true opens it.
  if (options.ephemeralEnabled !== true) return { ephemeralEnabled: false };
  // Enabled without an accepted contract and covered erasure, this throws while the services are
  // being built, so the whole page gets none rather than a half-ready feature.
  if (options.ephemeralContractAccepted !== true || options.ephemeralErasureCovered !== true) {
    throw codeError('EPHEMERAL_DOMAIN_NOT_ACCEPTED');
  }
  const thumbnailReplacementEnabled =
    options.reelThumbnailReplacementDeployment === 'owner-thumbnail-replacement-reviewed-v1';
  const stories = lazy(adapters, (m) => m.createStoryAdapter(client));
  // The flag is passed as a ready member, so it can be read before the reel adapter has loaded.
  const reels = lazy(adapters, (m) => m.createReelAdapter(client), { thumbnailReplacementEnabled });
  return {
    ephemeralEnabled: true,
    storyService: exposeCapabilities(stories, 'stories.core'),
    reelService: createReelServiceFacade(reels),
  };
}
