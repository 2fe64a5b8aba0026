/*
 * Shows a fixed page for the window that comes back from Spotify. It reads no result and calls
 * nothing, so it cannot say whether the link succeeded and sends the person back to the app for
 * that.
 */
import { productName } from '#core/release/product.ts';
import { Card } from '#ui/surfaces/Card.tsx';

/** The tab that was opened for the music service has done its work. */
export function SpotifyReturnPage() {
  return (
    <main className="dark grid min-h-dvh place-items-center bg-page p-4 text-text">
      <Card className="flex max-w-sm flex-col gap-3 text-center">
        <p className="text-xs font-semibold tracking-widest text-accent uppercase">{productName}</p>
        <h1 className="text-xl font-bold">Ritorno da Spotify</h1>
        <p className="text-pretty">Chiudi questa finestra con la X per tornare all’app.</p>
        <p className="text-pretty text-muted">
          Lo stato del collegamento viene verificato nell’app. Se necessario, premi «Ricarica
          Spotify» nelle impostazioni Privacy.
        </p>
      </Card>
    </main>
  );
}
