import { StatusScreen } from '#ui/StatusScreen.tsx';

/** The tab that was opened for the music service has done its work. */
export function SpotifyReturnPage() {
  return <StatusScreen>Chiudi questa finestra con la X per tornare all’app.</StatusScreen>;
}
