import type { Acting } from '#core/identity/actingScope.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import type { LazyStore } from '#core/page/lazyStore.ts';
import type { SpotifyActivityService } from '../adapter/services.adapter.ts';
import type { SpotifyLiveService } from './liveService.controller.ts';

/** What the shell hands to whatever shows music. */
export interface SpotifyRuntime extends ScopeBinding {
  acting: Acting;
  actingKey: string;
  service: SpotifyActivityService;
  spotifyLiveService: LazyStore<SpotifyLiveService> | null;
  foreground: boolean;
  /** Asked by every command. */
  isCurrent(): boolean;
  /** Whether what was on screen may stay while the page is away. */
  canKeepPresentation(): boolean;
}
