import type { ScopeBinding } from '#core/identity/scope.ts';
import type { LazyStore } from '#core/page/lazyStore.ts';
import type { MusicActing } from '../adapter/linkReplies.records.ts';
import type { SpotifyActivityService } from '../adapter/services.adapter.ts';
import type { SpotifyLiveService } from './liveService.controller.ts';

/** What the shell hands to whatever shows music. */
export interface SpotifyRuntime extends ScopeBinding {
  authorityKey: string;
  service: SpotifyActivityService;
  spotifyLiveService: LazyStore<SpotifyLiveService> | null;
  foreground: boolean;
  /** Asked by every command. */
  isCurrent(): boolean;
  /** Whether what was on screen may stay while the page is away. */
  canKeepPresentation(): boolean;
}

export const musicActing = ({ accountId, scope }: ScopeBinding): MusicActing => ({
  context_type: scope.context_type!,
  context_id: scope.context_id!,
  expected_account_id: accountId,
});
