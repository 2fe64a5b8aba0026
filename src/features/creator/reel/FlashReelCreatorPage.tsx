import { hasContent } from '#features/ephemeral/runtime/ephemeralRuntime.controller.ts';
import { useEphemeralRuntime } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { FlashReelCreator } from './FlashReelCreator.tsx';

export default function FlashReelCreatorPage() {
  const runtime = useEphemeralRuntime();
  return (
    <div data-persistent-page-ready="true" data-ui-navigation-ready="true">
      {hasContent(runtime) && runtime.canCreate ? (
        <FlashReelCreator key={runtime.lifetimeKey} runtime={runtime} />
      ) : (
        <p role="status" className="grid min-h-dvh place-items-center p-6 text-center text-muted">
          Creazione non disponibile per questo accesso.
        </p>
      )}
    </div>
  );
}
