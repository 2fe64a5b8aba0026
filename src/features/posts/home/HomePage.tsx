import type { Services } from '#backend/services.records.ts';
import type { AccountRecord } from '#core/auth.ts';
import type { ProfileTarget } from '#core/paths.ts';
import type { ParkRef, ScreenRuntime } from '#core/screenRuntime.ts';
import type { UserContextValue } from '#core/userContext.ts';
import { UnavailableSection } from '#ui/UnavailableSection.tsx';
import type { PostCallbacks } from '../services/postNavigation.records.ts';

export interface HomePageProps
  extends Pick<ScreenRuntime, 'manualRefreshRef' | 'manualRefreshKey' | 'presentationCache'> {
  user: AccountRecord;
  contexts: UserContextValue;
  services: Services;
  postDraftWorkflow: Services['postWorkflow'];
  postCallbacks: PostCallbacks;
  selfIdentities: readonly ProfileTarget[];
  /** Stories and Flash Reels exist here. */
  ephemeralReady: boolean;
  activityAuthority: string;
  /** False until the subscription to post activity has settled. */
  feedReady: boolean;
  routeActive: boolean;
  /** Home is left, but stays on screen while a conversation opens over it. */
  presentationHeld: boolean;
  canParkRef: ParkRef;
  foreground: boolean;
  isInteractive(): boolean;
}

export default function HomePage(_props: HomePageProps) {
  return <UnavailableSection />;
}
