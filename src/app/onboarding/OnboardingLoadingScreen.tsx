/*
 * Shows one fixed status message, with no props or state.
 */
import { StatusScreen } from '#ui/states/StatusScreen.tsx';

export function OnboardingLoadingScreen() {
  return <StatusScreen>Verifichiamo il tuo spazio Vesk...</StatusScreen>;
}
