/*
 * Shows the reel creator once the runtime has content, and a notice until then. The key remounts
 * the creator when the runtime's lifetime changes, so no video or text carries over into the next
 * one.
 */
import { hasContent } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { CreationUnavailable } from '../entry/CreationUnavailable.tsx';
import { FlashReelCreator } from './FlashReelCreator.tsx';

export default function FlashReelCreatorPage() {
  const runtime = useEphemeralRuntime();
  if (!hasContent(runtime)) return <CreationUnavailable />;
  return (
    <div
      data-persistent-page-ready="true"
      data-ui-navigation-ready="true"
      className="ql-creator-page"
    >
      <FlashReelCreator key={runtime.lifetimeKey} runtime={runtime} />
    </div>
  );
}
