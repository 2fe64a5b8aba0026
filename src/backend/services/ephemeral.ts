import type { OperationOf } from '../manifest.ts';
import type { Unbuilt } from '../unbuilt.ts';
import type { Wiring } from './wiring.ts';

interface EphemeralServices {
  /** Whether stories and Flash Reels exist; without them both services are absent, not null. */
  ephemeralEnabled: boolean;
  reelService?: Unbuilt<OperationOf<'reels.core'>>;
  storyService?: Unbuilt<OperationOf<'stories.core'>>;
}

export function ephemeralServices(_wiring: Wiring): EphemeralServices {
  return { ephemeralEnabled: false };
}
