/*
 * Gathers from the shell what the live music screens need to act for the current account and
 * context. Without an activity service the result is null, and callers must handle that.
 */
import { isDocumentVisible } from '#core/page/windowEvents.ts';
import { spotifyActingKey } from '#features/music/live/live.records.ts';
import type { SpotifyRuntime } from '#features/music/live/runtime.controller.ts';
import type { Shell } from './useShell.ts';

/** Null in a build that shows no music. `active`: the screen that asks is not parked. */
export function spotifyRuntime(shell: Shell, active = true): SpotifyRuntime | null {
  const { accountId, scope, auth } = shell;
  const { spotifyActivityService: service, spotifyLiveService } = shell.pageServices;
  if (!service) return null;
  return {
    acting: shell.runtime.acting,
    accountId,
    scope,
    actingKey: spotifyActingKey({ accountId, generation: auth.authGeneration, scope }),
    service,
    spotifyLiveService,
    foreground: active && shell.isReady && shell.publicForeground,
    // `foreground` is fixed at render; this is asked again when work finishes, so it also notices
    // a document hidden since then.
    isCurrent: () => active && shell.isInteractive() && isDocumentVisible(),
    canKeepPresentation: shell.runtime.keepSessionView,
  };
}
