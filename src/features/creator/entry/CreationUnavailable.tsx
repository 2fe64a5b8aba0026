import { pagePath } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { CreatorFullscreenShell } from '../stage/CreatorFullscreenShell.tsx';

/** For whoever may only look. The creators have no bars around them, so it offers the way out. */
export function CreationUnavailable() {
  return (
    <CreatorFullscreenShell>
      <div className="grid h-full place-content-center gap-4 p-6 text-center">
        <p role="status">Creazione non disponibile per questo accesso.</p>
        <Button to={pagePath('Home')} replace>
          Torna alla Home
        </Button>
      </div>
    </CreatorFullscreenShell>
  );
}
