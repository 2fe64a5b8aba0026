/*
 * Draws a flag from a store that lives outside React: the snapshot of the binding gives the state,
 * and presses go back to the binding as requests. Nothing is kept here, so the heart changes only
 * when the store publishes a new snapshot.
 */
import { type ReactNode, type SyntheticEvent, useSyncExternalStore } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import type { FlagState } from './FlagSwitch.tsx';
import type { ProfileAction, ProfileInteraction } from './profileInteraction.records.ts';

interface ProfileFlagProps {
  action: ProfileAction;
  binding: ProfileInteraction;
  retryLabel: string;
  children(state: FlagState, feedback: ReactNode): ReactNode;
}

/** Heart or bookmark of a visitor on a profile: the page of the profile decides, this only shows. */
export function ProfileFlag({ action, binding, retryLabel, children }: ProfileFlagProps) {
  // React compares snapshots by identity, so getSnapshot has to return the same object until
  // something changes.
  const snapshot = useSyncExternalStore(binding.subscribe, binding.getSnapshot);
  const { status } = snapshot.actions[action];
  if (snapshot.blocked || status === 'forbidden') return null;
  const isOn = action === 'like' ? snapshot.liked : snapshot.saved;
  // Uncertain and conflict rest as well; the way on from them is the feedback button.
  const isResting = status !== 'idle';
  const say = (label: string, onPress: () => unknown) => (
    <Button
      size="sm"
      variant="outline"
      className="order-1"
      onClick={(event) => {
        event.stopPropagation();
        onPress();
      }}
    >
      {label}
    </Button>
  );
  // False or a button; React draws nothing for false.
  const feedback =
    status === 'uncertain'
      ? say(retryLabel, () => binding.retry(action))
      : status === 'conflict' && say('Aggiorna post', binding.refresh);
  const toggle = (event?: SyntheticEvent) => {
    event?.stopPropagation();
    // Asks for the value wanted, not for a flip, so the request says by itself how it should end.
    if (!isResting) void binding.requestDesired(action, !isOn);
  };
  return children({ isOn, likes: snapshot.likes_count, isResting, toggle }, feedback);
}
